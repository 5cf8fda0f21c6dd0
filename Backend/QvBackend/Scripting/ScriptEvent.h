// What the sections share that run for one event.

#pragma once

#include "Backend/Model/Cause.h"
#include "QvBackend/Scripting/TimeBudget.h"

namespace Sampler
{

/// The sections that run on a thread while one exists share what their budget has left: those that follow each other
/// for an event, and those that they set off inside themselves. Only what they take themselves counts, not what they
/// wait for another thread's. One inside another changes nothing. All times are in milliseconds.
class ScriptEvent
{
public:
    /// In the window. One budget serves all of the thread's pages, and only a section that runs out of time takes from
    /// it: the others just make the next ones wait.
    ScriptEvent();
    /// In an instance's audio. An export waits for its sections, and has no budget.
    explicit ScriptEvent(TimeBudget* audioBudget);
    ~ScriptEvent();
    ScriptEvent(const ScriptEvent&) = delete;
    ScriptEvent& operator=(const ScriptEvent&) = delete;

    /// As getMillisecondCounterHiRes() counts them.
    double getStart() const;
    double getLeft() const;
    /// That of this thread's work, or a new one when the event comes from outside the scripts.
    Cause getCause() const;

    /// The notes are sent for this cause.
    Cause countSentNotes(int count) const;
    /// Whether the notes that sections have sent still run sections. They always do inside a section. One that ends a
    /// held note does for longer, because the section may have to end others.
    static bool maySentNoteRunSection(bool endsHeldNote);

    /// Whether the window has had as much time for itself as sections have taken from it, or nearly a second. What can
    /// wait does until then.
    static bool hasWindowRested();

private:
    const bool isOutermost;
};

/// The time of one section. What it sets off inside itself has no other.
class SectionTime
{
public:
    explicit SectionTime(double longest);
    ~SectionTime();
    SectionTime(const SectionTime&) = delete;
    SectionTime& operator=(const SectionTime&) = delete;

    double getLeft() const;

private:
    const ScriptEvent event;
    const bool isOutermost;
};

} // namespace Sampler
