// Carrying out the events that change what the tracks play. Audio thread, under the mixer lock: no allocation, no
// files.
#pragma once

#include "velmo.h"

enum class velmo_theme_event_outcome
{
    done,
    waits,          ///< A track can't change yet.
    holds_the_queue ///< The same for a change of theme or a jump to a bar, which nothing musical may overtake.
};

/// For an event that sets the theme.
velmo_theme_event_outcome velmo_mixer_carry_out_theme_event(velmo_mixer* mixer, const velmo_event& event,
                                                            bool starting);

/// False when the event has to wait for a blender.
bool velmo_mixer_carry_out_stinger_event(velmo_mixer* mixer, const velmo_event& event);
