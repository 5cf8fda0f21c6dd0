// Tells program changes or controller values that come as a group from those that come alone.

#pragma once

#include <cstdint>
#include <optional>

namespace Sampler
{

/// It counts in samples, so that an offline bounce switches as playback does.
class SwitchTimer
{
public:
    /// Records a switch. True when it comes at most 200 ms after the last one, and so adds to what that selected.
    bool followsClosely(std::int64_t frame, std::int64_t sampleRate)
    {
        const bool isClose = lastFrame && frame >= *lastFrame && (frame - *lastFrame) * 1000 <= windowMs * sampleRate;
        lastFrame = frame;
        return isClose;
    }

private:
    static constexpr int windowMs = 200;

    std::optional<std::int64_t> lastFrame;
};

} // namespace Sampler
