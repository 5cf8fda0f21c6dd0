// An event refers to themes, tracks, buses and other elements by their indices, which start at 0. These functions check
// whether an event refers to a certain element, and correct the indices when an element is removed. The caller must
// hold the mixer lock.
//
// An event that selects a theme can also play a stinger, which is a track of the old theme. So the functions for tracks
// need to know the old theme: set `theme_in_effect` to its index, or to -1 if it's unknown. The functions change
// `theme_in_effect` to the theme that plays after the event.
#pragma once

#include "velmo_music.h"

#include <cstdint>

bool velmo_event_references_transition_preset(const velmo_event& event, uint32_t index);
/// If an event changes the bus of a track, it also refers to this track and to its theme.
bool velmo_event_references_theme(const velmo_mixer* mixer, const velmo_event& event, uint32_t index);
bool velmo_event_references_track(const velmo_mixer* mixer, const velmo_event& event, uint32_t theme_index,
                                  uint32_t track_index, int32_t* theme_in_effect);
bool velmo_event_references_user_bus(const velmo_event& event, uint32_t index);
bool velmo_event_references_bus_slot(const velmo_event& event, uint32_t bus_index, uint8_t slot);
bool velmo_event_references_track_group(const velmo_event& event, uint32_t index);
bool velmo_event_references_generator(const velmo_mixer* mixer, const velmo_event& event, uint32_t index);

// If an element is removed, the indices of all later elements change. Before you remove an element, call one of these
// functions for each event, to correct the indices that the event contains. The event must not refer to the removed
// element itself.
//
// The function for user buses works for all buses, including those of tracks and generators.

void velmo_event_update_before_transition_preset_removal(velmo_event* event, uint32_t index);
void velmo_event_update_before_theme_removal(velmo_event* event, uint32_t index);
void velmo_event_update_before_track_removal(velmo_event* event, uint32_t theme_index, uint32_t track_index,
                                             int32_t* theme_in_effect);
void velmo_event_update_before_user_bus_removal(velmo_event* event, uint32_t index);
void velmo_event_update_before_track_group_removal(velmo_event* event, uint32_t index);
