// Detects program changes or controller values that closely follow each other. In POLY mode, they activate several
// articulations together.

#pragma once

#include <cstdint>
#include <optional>

namespace Sampler
{

/// Counts samples instead of measuring time, so that exports switch articulations in exactly the same way as live
/// playing.
class SwitchTimer
{
public:
    /// Call this for each event that switches articulations. Returns true if the event comes at most 200 ms after the
    /// last one. In this case, it has to activate an additional articulation instead of replacing the active ones.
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
