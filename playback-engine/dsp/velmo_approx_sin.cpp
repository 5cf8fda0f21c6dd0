#include "dsp/velmo_approx_sin.h"

#include <cmath>
#include <mutex>

float velmo_approx_sin_table[velmo_approx_sin_steps + 2];

namespace
{

void fill_table()
{
    constexpr double quarter_turn = 1.570796325;
    for (int index = 0; index < velmo_approx_sin_steps + 2; ++index)
    {
        const int step = std::min(index, velmo_approx_sin_steps - 1);
        velmo_approx_sin_table[index] = static_cast<float>(std::sin(step * quarter_turn / velmo_approx_sin_steps));
    }
}

} // namespace

void velmo_approx_sin_construct_table()
{
    static std::once_flag filled;
    std::call_once(filled, fill_table);
}
