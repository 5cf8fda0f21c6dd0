/*
 * Calculates the current value of a ramp from two counters. Advancing uses up the delay first and
 * then the remaining frames. Reading changes nothing, so it can be repeated at any point of the
 * ramp.
 */
#include "dsp/velmo_tweener.h"

#include <algorithm>

namespace
{

double value_between(double start, double target, const velmo_tweener* tweener)
{
    // Not reached with a ramp of zero length, because the caller returns before `total_frames`
    // could be a divisor of zero.
    const double fraction =
        static_cast<double>(tweener->total_frames - tweener->remaining_frames) / tweener->total_frames;
    return start + fraction * (target - start);
}

} // namespace

velmo_effect_parameter velmo_tweener_get_current_setting(const velmo_tweener* tweener)
{
    if (velmo_tweener_complete(tweener))
        return tweener->target_value;
    if (tweener->delay > 0 || tweener->remaining_frames == tweener->total_frames)
        return tweener->start_value;

    const velmo_parameter_value start = tweener->start_value.value;
    const velmo_parameter_value target = tweener->target_value.value;
    // If the types are different, there are no values in between. So keep the start value until the end of the ramp.
    // The effect will then refuse the target value.
    if (tweener->start_value.type != tweener->target_value.type)
        return tweener->start_value;
    switch (tweener->start_value.type)
    {
    case velmo_parameter_type_double:
        return velmo_double_parameter(value_between(start.as_double, target.as_double, tweener));
    case velmo_parameter_type_int32:
        // The cast cuts off the fraction, so -1.5 becomes -1.
        return velmo_int32_parameter(static_cast<int32_t>(value_between(start.as_int32, target.as_int32, tweener)));
    default: return tweener->start_value;
    }
}

void velmo_tweener_advance(velmo_tweener* tweener, uint32_t frames)
{
    // Without the limit, a negative delay would become a huge unsigned number.
    const auto delay = static_cast<uint32_t>(std::max(tweener->delay, 0));
    const uint32_t waited = std::min(delay, frames);
    tweener->delay = static_cast<int32_t>(delay - waited);
    // Only frames left over from the delay shorten the ramp. The minimum keeps the unsigned
    // counter from wrapping below zero.
    tweener->remaining_frames -= std::min(tweener->remaining_frames, frames - waited);
}

bool velmo_tweener_complete(const velmo_tweener* tweener)
{
    return tweener->delay <= 0 && tweener->remaining_frames == 0;
}
