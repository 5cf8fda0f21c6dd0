// Finds the sections that keep the message thread busy by what they change themselves.

#pragma once

#include "QvBackend/Scripting/ScriptEvent.h"

namespace Sampler
{

/// One run of a section on the message thread. What the section changes carries the cause of its event, and so do the
/// sections that run because of that.
class WatchedRun
{
public:
    /// The name tells those of one script apart.
    using Section = std::pair<const void*, juce::String>;

    explicit WatchedRun(Section ranSection);
    ~WatchedRun();
    WatchedRun(const WatchedRun&) = delete;
    WatchedRun& operator=(const WatchedRun&) = delete;

    /// Whether sections have set each other off for 5 s and taken more than half of the thread's time, this one the
    /// most of it.
    bool isRunaway() const;

private:
    const Section section;
    const bool isSetOffBySection;
    const ScriptEvent event;
    const ScopedCause cause;
    const WatchedRun* const outerRun;
};

} // namespace Sampler
