/*
 * Divides the progress that is left by the average speed over a sliding window. estimate()
 * maintains the window, getRate() sums it up, and describe() formats the result.
 */
#include "QvFrontend/Download/Instrument/RemainingTime.h"

#include <algorithm>
#include <limits>

namespace Sampler
{
namespace
{

constexpr auto unknown = "---";

std::string withTwoDigits(int number)
{
    return (number < 10 ? "0" : "") + std::to_string(number);
}

std::string describe(float remainingSeconds)
{
    // The negated comparison also rejects NaN, and keeps the cast below within the range of int.
    if (!(remainingSeconds < static_cast<float>(std::numeric_limits<int>::max())))
        return unknown;

    const int seconds = std::max(0, static_cast<int>(remainingSeconds));
    const auto hours = seconds >= 3600 ? std::to_string(seconds / 3600) + ":" : "";
    return hours + withTwoDigits(seconds / 60 % 60) + ":" + withTwoDigits(seconds % 60) + " remaining";
}

} // namespace

std::string RemainingTime::estimate(float progress, Clock::time_point now)
{
    if (!lastSample)
    {
        lastSample = {progress, now};
        return unknown;
    }
    if (progress < lastSample->progress)
    {
        *this = {};
        return unknown;
    }

    std::shift_left(progressWindow.begin(), progressWindow.end(), 1);
    progressWindow.back() = {progress - lastSample->progress,
                             std::chrono::duration<float>(now - lastSample->time).count()};

    // Don't update `lastSample` while there is no progress, so that an interruption counts as part of the download
    // time.
    const float rate = getRate();
    if (rate == 0)
        return unknown;

    lastSample = {progress, now};
    // After 8, 10 and 10 per cent at intervals of one second, the steps are {2, 1} and {0, 1}. The
    // rate is 1, so 90 seconds remain.
    return describe((100 - progress) / rate);
}

float RemainingTime::getRate() const
{
    Step sum;
    for (const auto& step : progressWindow)
        sum = {sum.progress + step.progress, sum.seconds + step.seconds};
    return sum.seconds > 0 ? sum.progress / sum.seconds : 0;
}

} // namespace Sampler
