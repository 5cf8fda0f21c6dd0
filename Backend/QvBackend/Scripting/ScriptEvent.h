// What the sections share that run for one event.

#pragma once

#include "Backend/Model/Cause.h"

#include <juce_core/juce_core.h>

namespace Sampler
{

/// Everything that runs on a thread while one exists shares the time of one section: the sections that follow each
/// other for an event, and those that they set off inside themselves. One inside another changes nothing.
class ScriptEvent
{
public:
    static constexpr double sectionSeconds = 5.0;

    explicit ScriptEvent(juce::RelativeTime limit = juce::RelativeTime(sectionSeconds));
    ~ScriptEvent();
    ScriptEvent(const ScriptEvent&) = delete;
    ScriptEvent& operator=(const ScriptEvent&) = delete;

    /// As getMillisecondCounterHiRes() counts them.
    double getStartMilliseconds() const;
    juce::RelativeTime getTimeLeft() const;
    /// That of this thread's work, or a new one when the event comes from outside the scripts.
    Cause getCause() const;

    /// Whether the sections of this thread's event have used up their time.
    static bool isOver();

private:
    const bool isOutermost;
};

} // namespace Sampler
