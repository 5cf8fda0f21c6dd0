// A value that moves in a straight line to its target, and the curve that bends such a line.
//
// Like all that modulates a voice, a ramp is a function of time in frames rather than something that is stepped:
// asking it more or less often, as block sizes do, can't change the sound.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

/// A time that never comes. Adding a duration to it doesn't overflow.
inline constexpr int64_t velmo_sfz_never = std::numeric_limits<int64_t>::max() / 4;

inline int64_t velmo_sfz_frames_from_seconds(double seconds, double sample_rate)
{
    constexpr double longest = 1e12;
    return std::llround(std::clamp(seconds * sample_rate, 0.0, longest));
}

struct velmo_sfz_ramp
{
    int64_t start;
    int64_t end;
    float from;
    float to;
};

constexpr velmo_sfz_ramp velmo_sfz_ramp_resting_at(float value)
{
    return {0, 0, value, value};
}

inline float velmo_sfz_ramp_value(const velmo_sfz_ramp& ramp, int64_t time)
{
    if (time >= ramp.end)
        return ramp.to;
    const float way = static_cast<float>(time - ramp.start) / static_cast<float>(ramp.end - ramp.start);
    return ramp.from + (ramp.to - ramp.from) * way;
}

/// Sets out from where the ramp is at `now`. A ramp that is on its way to `target` already goes on as it was.
inline void velmo_sfz_ramp_move(velmo_sfz_ramp* ramp, int64_t now, float target, int64_t frames)
{
    if (target != ramp->to)
        *ramp = {now, now + frames, velmo_sfz_ramp_value(*ramp, now), target};
}

/// The e for which x^e is `slope` half-way. A slope that isn't set (below 0) gives a straight line.
inline float velmo_sfz_exponent_from_slope(double slope)
{
    return slope < 0 ? 1.0f : static_cast<float>(-std::log2(std::clamp(slope, 0.01, 0.99)));
}

/// `way`, kept within 0 and 1, to the power of `exponent`.
inline float velmo_sfz_curve(float way, float exponent)
{
    way = std::clamp(way, 0.0f, 1.0f);
    return exponent == 1.0f ? way : std::pow(way, exponent);
}

/// A step of a voice while its pitch or filter moves, or a ramp or an LFO moves its gain.
inline constexpr int64_t velmo_sfz_control_frames = 64;

/// The longest straight line that stands in for a piece of a slow curve.
inline constexpr int64_t velmo_sfz_longest_line_frames = 512;

/// How long a step from `time` on may be for something that moves from `start` to `end`, in steps of `step_frames`,
/// and rests otherwise. It may jump at both ends, so each of them is a step by itself.
inline int64_t velmo_sfz_step_frames(int64_t time, int64_t start, int64_t end, int64_t step_frames)
{
    if (time < start)
        return start - time;
    if (time > end)
        return velmo_sfz_never;
    return time == start || time == end ? 1 : std::min(end - time, step_frames);
}

/// The same for a curve, which gets the finer steps the shorter it is.
inline int64_t velmo_sfz_curve_step_frames(int64_t time, int64_t start, int64_t end, int64_t longest)
{
    constexpr int64_t steps = 64;
    constexpr int64_t shortest = 8;
    return velmo_sfz_step_frames(time, start, end, std::clamp((end - start) / steps, shortest, longest));
}
