// What one event refers to, and how it follows the removal of something else. Indices count from 0. The caller holds
// the mixer lock.
//
// Whose track a `stinger` is depends on the events before: `theme_in_effect` is -1 while that isn't known, and is moved
// past the event.
#pragma once

#include "velmo_music.h"

#include <cstdint>

bool velmo_event_references_transition_preset(const velmo_event& event, uint32_t index);
/// Both also through the bus of a track.
bool velmo_event_references_theme(const velmo_mixer* mixer, const velmo_event& event, uint32_t index);
bool velmo_event_references_track(const velmo_mixer* mixer, const velmo_event& event, uint32_t theme_index,
                                  uint32_t track_index, int32_t* theme_in_effect);
bool velmo_event_references_user_bus(const velmo_event& event, uint32_t index);
bool velmo_event_references_bus_slot(const velmo_event& event, uint32_t bus_index, uint8_t slot);
bool velmo_event_references_track_group(const velmo_event& event, uint32_t index);
bool velmo_event_references_generator(const velmo_mixer* mixer, const velmo_event& event, uint32_t index);

// For an event that doesn't refer to the element. The bus of a track or a generator goes as a user bus does.

void velmo_event_update_before_transition_preset_removal(velmo_event* event, uint32_t index);
void velmo_event_update_before_theme_removal(velmo_event* event, uint32_t index);
void velmo_event_update_before_track_removal(velmo_event* event, uint32_t theme_index, uint32_t track_index,
                                             int32_t* theme_in_effect);
void velmo_event_update_before_user_bus_removal(velmo_event* event, uint32_t index);
void velmo_event_update_before_track_group_removal(velmo_event* event, uint32_t index);
