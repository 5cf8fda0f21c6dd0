// A timed, linear change of one effect parameter or send volume. All functions are fit for the audio thread.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

/// The `parameter` of a tweener that moves its slot's send volume.
constexpr int16_t velmo_tweener_send_volume = -1;

struct velmo_tweener
{
    uint32_t bus_index;
    uint8_t slot;
    int16_t parameter;
    velmo_effect_parameter start_value;
    velmo_effect_parameter target_value;
    int32_t delay; ///< Frames until the ramp starts.
    uint32_t total_frames;
    uint32_t remaining_frames;
};

/// Exactly the target once the ramp is complete. A truth value keeps its start value until then.
velmo_effect_parameter velmo_tweener_get_current_setting(const velmo_tweener* tweener);

/// Takes the frames from the delay first, the rest from the ramp.
void velmo_tweener_advance(velmo_tweener* tweener, uint32_t frames);

bool velmo_tweener_complete(const velmo_tweener* tweener);
