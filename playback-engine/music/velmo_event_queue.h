// The queue of events that the mixer hasn't carried out yet. The caller must hold the mixer lock. velmo_music.h lists
// the errors.
#pragma once

#include "velmo.h"

#include <cstdint>
#include <span>

/// Adds an event to the queue. If the mixer is stopped, this is only possible if `require_running` is false. The event
/// must then select the theme with which the mixer will start.
[[nodiscard]] velmo_result velmo_mixer_queue_event(velmo_mixer* mixer, const velmo_event* event, bool require_running);
/// Adds events that have already been checked, and reserves memory for the ramps that they may start. Returns false if
/// there isn't enough memory.
[[nodiscard]] bool velmo_mixer_append_events(velmo_mixer* mixer, std::span<const velmo_event> events);

[[nodiscard]] velmo_result velmo_mixer_clear_events(velmo_mixer* mixer);
uint32_t velmo_mixer_get_event_count(const velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_mixer_get_event(velmo_mixer* mixer, uint32_t index, velmo_event* event);

/// Carries out the events in the queue. Events that have to wait, for example until the theme has changed, stay in the
/// queue for the next block. `starting` is true if the mixer is being started.
///
/// Called on the audio thread. Doesn't allocate memory or access files.
void velmo_mixer_process_events(velmo_mixer* mixer, bool starting);
