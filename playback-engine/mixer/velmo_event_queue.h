// The events that wait for the mixer to carry them out. The one that is known is the event that starts the mixer.
// The caller holds the mixer lock.
#pragma once

#include "velmo.h"

/// A named set of rules for musical transitions, which events refer to by index. The first is "default".
struct velmo_transition_preset
{
    char name[velmo_name_capacity];
};

/// Errors: invalidinput, transitionpresetnotfound, themenotfound, trackgroupnotfound, tracknotfound.
[[nodiscard]] velmo_result velmo_event_validate(const velmo_mixer* mixer, const velmo_event* event);

/// Errors: running, invalidinput, those of `velmo_event_validate`, outofmemory.
[[nodiscard]] velmo_result velmo_mixer_queue_event(velmo_mixer* mixer, const velmo_event* event);

/// Carries out the queued events in their order and empties the queue.
void velmo_mixer_process_events(velmo_mixer* mixer);
