// The queue of events that the mixer hasn't carried out yet. The caller must hold the mixer lock. velmo_music.h lists
// the errors.
#pragma once

#include "velmo.h"

#include <cstdint>
#include <span>

/// If `require_running` is false, a stopped mixer also accepts an event: the one that it will start with.
[[nodiscard]] velmo_result velmo_mixer_queue_event(velmo_mixer* mixer, const velmo_event* event, bool require_running);
/// Adds events that have already been checked, and reserves memory for the ramps that they may start. Returns false if
/// there isn't enough memory.
[[nodiscard]] bool velmo_mixer_append_events(velmo_mixer* mixer, std::span<const velmo_event> events);

[[nodiscard]] velmo_result velmo_mixer_clear_events(velmo_mixer* mixer);
uint32_t velmo_mixer_get_event_count(const velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_mixer_get_event(velmo_mixer* mixer, uint32_t index, velmo_event* event);

/// Carries out all events that are possible now. The others stay in the queue for the next block. `starting` is true if
/// the mixer is being started.
///
/// Called on the audio thread. Doesn't allocate memory or access files.
void velmo_mixer_process_events(velmo_mixer* mixer, bool starting);
