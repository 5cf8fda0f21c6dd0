// The level of a region that fades in and out over keys, velocities or a controller.
#pragma once

#include "sfz/velmo_sfz_ramp.h"
#include "sfz/velmo_sfz_region.h"

#include <cmath>
#include <cstdint>

struct velmo_sfz_crossfade_curve
{
    float exponent;   ///< 1 keeps the sum of two opposite fades constant, 0.5 the sum of their squares.
    float smoothness; ///< 0 to 1: how far the corners are rounded.
};

inline constexpr velmo_sfz_crossfade_curve velmo_sfz_equal_power = {0.5f, 0};

/// Silent up to `in.low`, full from `in.high` to `out.low`, silent from `out.high` on.
inline float velmo_sfz_crossfade_gain(uint8_t value, velmo_sfz_range<uint8_t> in, velmo_sfz_range<uint8_t> out,
                                      velmo_sfz_crossfade_curve curve)
{
    const auto rise = [&](int at, int silent, int full)
    {
        if (at >= full)
            return 1.0f;
        if (at <= silent)
            return 0.0f;
        const float way = static_cast<float>(at - silent) / static_cast<float>(full - silent);
        // The rounding is symmetric, so that opposite fades still add up.
        const float rounded = way * way * (3 - 2 * way);
        return velmo_sfz_curve(std::lerp(way, rounded, curve.smoothness), curve.exponent);
    };
    return rise(value, in.low, in.high) * rise(-value, -out.high, -out.low);
}
