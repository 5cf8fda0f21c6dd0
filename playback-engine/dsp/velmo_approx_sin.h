// A fast approximation of the sine function. It uses a table with a quarter of a sine wave, which all mixers of the
// process share.
#pragma once

#include <algorithm>

constexpr int velmo_approx_sin_steps = 2000;

/// A quarter of a sine wave. To read from this table, call velmo_approx_sin().
extern float velmo_approx_sin_table[velmo_approx_sin_steps + 2];

/// Thread-safe. Only the first call fills the table.
void velmo_approx_sin_construct_table();

/// Returns approximately sin(x * pi / 2) for an `x` from 0 to 1.
inline float velmo_approx_sin(double x)
{
    return velmo_approx_sin_table[std::clamp(static_cast<int>(velmo_approx_sin_steps * x), 0, velmo_approx_sin_steps)];
}
