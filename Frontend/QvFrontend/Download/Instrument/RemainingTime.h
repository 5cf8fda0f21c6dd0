// The estimate that a download row shows.

#pragma once

#include <array>
#include <chrono>
#include <optional>
#include <string>

namespace Sampler
{

/// Rests on the last 15 steps of the progress.
class RemainingTime
{
public:
    using Clock = std::chrono::steady_clock;

    /// Takes the progress in percent, about once a second. "1:02:05 remaining", or "---" while there is no telling.
    std::string estimate(float progress, Clock::time_point now);

private:
    struct Sample
    {
        float progress;
        Clock::time_point time;
    };

    struct Step
    {
        float progress = 0;
        float seconds = 0;
    };

    /// In percent a second.
    float getRate() const;

    std::optional<Sample> lastSample;
    /// Oldest first.
    std::array<Step, 15> progressWindow;
};

} // namespace Sampler
