// A tweener changes an effect parameter or the volume of a send gradually. The value moves in a straight line from the
// start to the target. All functions can be called on the audio thread.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

/// Use this as `parameter` to change the volume of a send.
constexpr int16_t velmo_tweener_send_volume = -1;

struct velmo_tweener
{
    uint32_t bus_index;
    uint8_t slot;
    int16_t parameter;
    velmo_effect_parameter start_value;
    velmo_effect_parameter target_value;
    int32_t delay; ///< The number of frames until the value begins to change.
    uint32_t total_frames;
    uint32_t remaining_frames;
};

/// Returns the current value. At the end, this is exactly the target value. A boolean only changes at the end.
velmo_effect_parameter velmo_tweener_get_current_setting(const velmo_tweener* tweener);

void velmo_tweener_advance(velmo_tweener* tweener, uint32_t frames);

bool velmo_tweener_complete(const velmo_tweener* tweener);
