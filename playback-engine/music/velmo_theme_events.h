// Carries out the events that change the music: those that select a theme or a level, or play a stinger.
//
// Called on the audio thread with the mixer lock held. Doesn't allocate memory or access files.
#pragma once

#include "velmo.h"

enum class velmo_theme_event_outcome
{
    done,
    waits, ///< A track can't change yet, so the event has to wait.
    /// Used for a change of theme or a jump to a bar. Like `waits`, but all later events except ramps must wait too.
    blocks_the_queue
};

/// The type of the event must be `velmo_event_type_theme` or `velmo_event_type_track`. `starting` is true if the mixer
/// is being started.
velmo_theme_event_outcome velmo_mixer_carry_out_theme_event(velmo_mixer* mixer, const velmo_event& event,
                                                            bool starting);

/// Returns false if the event has to wait because too many stingers are playing.
bool velmo_mixer_carry_out_stinger_event(velmo_mixer* mixer, const velmo_event& event);
