// The events that wait for the mixer to carry them out. The caller holds the mixer lock; velmo_music.h lists the
// errors.
#pragma once

#include "velmo.h"

#include <cstdint>
#include <span>

/// Without `require_running`, a stopped mixer takes the event that it is to start with.
[[nodiscard]] velmo_result velmo_mixer_queue_event(velmo_mixer* mixer, const velmo_event* event, bool require_running);
/// Appends valid events, and makes room for the ramps that they may start. False when memory runs out.
[[nodiscard]] bool velmo_mixer_append_events(velmo_mixer* mixer, std::span<const velmo_event> events);

[[nodiscard]] velmo_result velmo_mixer_clear_events(velmo_mixer* mixer);
uint32_t velmo_mixer_get_event_count(const velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_mixer_get_event(velmo_mixer* mixer, uint32_t index, velmo_event* event);

/// One pass over the queue: what can be carried out is, and the rest waits for the next block.
/// Audio thread: no allocation, no files.
void velmo_mixer_process_events(velmo_mixer* mixer, bool starting);
