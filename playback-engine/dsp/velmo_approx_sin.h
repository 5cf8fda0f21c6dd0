// A quarter of a sine wave as a table, shared by all mixers of the process.
#pragma once

#include <algorithm>

constexpr int velmo_approx_sin_steps = 2000;

/// The last two entries repeat the one before them.
extern float velmo_approx_sin_table[velmo_approx_sin_steps + 2];

/// Any thread; only the first call does the work.
void velmo_approx_sin_construct_table();

/// About sin(x * pi / 2), for `x` from 0 to 1.
inline float velmo_approx_sin(double x)
{
    return velmo_approx_sin_table[std::clamp(static_cast<int>(velmo_approx_sin_steps * x), 0, velmo_approx_sin_steps)];
}
