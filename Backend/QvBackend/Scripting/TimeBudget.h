// How much longer sections may hold up what waits for them.

#pragma once

#include <juce_core/juce_core.h>

namespace Sampler
{

/// For the window, and for the audio of each instance. All times are in milliseconds.
class TimeBudget
{
public:
    /// What a section may take. With those that can't wait behind it, and on a busy machine, it's 5 seconds.
    static constexpr double full = 4500;

    double getLeft()
    {
        const double now = juce::Time::getMillisecondCounterHiRes();
        left = std::min(full, left + returnedShare * (now - std::exchange(countedAt, now)));
        return left;
    }

    void take(double milliseconds)
    {
        left = std::max(0.0, left - milliseconds);
        countedAt = juce::Time::getMillisecondCounterHiRes();
    }

private:
    /// Of the time that passes.
    static constexpr double returnedShare = 0.1;

    double left = full, countedAt = 0;
};

} // namespace Sampler
