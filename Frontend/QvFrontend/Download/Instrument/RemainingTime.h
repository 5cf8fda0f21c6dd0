// Estimates how much longer a download will take.

#pragma once

#include <array>
#include <chrono>
#include <optional>
#include <string>

namespace Sampler
{

/// The estimate is based on the progress in the last 15 seconds or so.
class RemainingTime
{
public:
    using Clock = std::chrono::steady_clock;

    /// Call this about once a second with the current progress in per cent. Returns a text such as "1:02:05 remaining",
    /// or "---" if there is no estimate yet.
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

    /// Returns the speed in per cent per second.
    float getRate() const;

    std::optional<Sample> lastSample;
    /// The last 15 steps of the download, oldest first. A step is the increase in progress between two calls of
    /// estimate(), and the time between these calls.
    std::array<Step, 15> progressWindow;
};

} // namespace Sampler
