// What the sections share that run for one event.

#pragma once

#include "Backend/Model/Cause.h"

#include <juce_core/juce_core.h>

namespace Sampler
{

/// The sections that run on a thread while one exists share the time of one section: those that follow each other for
/// an event, and those that they set off inside themselves. Only what they take themselves counts, not what they wait
/// for another thread's. One inside another changes nothing.
class ScriptEvent
{
public:
    static constexpr double sectionSeconds = 5.0;

    explicit ScriptEvent(juce::RelativeTime limit = juce::RelativeTime(sectionSeconds),
                         juce::RelativeTime limitOfAnswers = juce::RelativeTime(sectionSeconds));
    ~ScriptEvent();
    ScriptEvent(const ScriptEvent&) = delete;
    ScriptEvent& operator=(const ScriptEvent&) = delete;

    /// As getMillisecondCounterHiRes() counts them.
    double getStartMilliseconds() const;
    /// That of this thread's work, or a new one when the event comes from outside the scripts.
    Cause getCause() const;

    double getTakenMilliseconds() const;

    /// Whether there is time left for the sections of notes that sections have sent. There always is inside a section.
    static bool hasTimeForAnswers();

private:
    const bool isOutermost;
};

/// The time of one section. What it sets off inside itself has no other.
class SectionTime
{
public:
    /// It may take the longest time as far as its event has that left. A moment it gets even where others have used up
    /// everything, because they may be the only ones at fault.
    SectionTime(juce::RelativeTime longest, juce::RelativeTime moment);
    ~SectionTime();
    SectionTime(const SectionTime&) = delete;
    SectionTime& operator=(const SectionTime&) = delete;

    juce::RelativeTime getLeft() const;

private:
    const ScriptEvent event;
    const bool isOutermost;
};

} // namespace Sampler
