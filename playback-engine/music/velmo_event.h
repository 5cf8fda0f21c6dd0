// What kind an event is, and whether what it names exists. The caller holds the mixer lock.
#pragma once

#include "velmo.h"

#include <cstdint>
#include <span>

/// It names the theme that plays after it.
inline bool velmo_event_sets_theme(const velmo_event& event)
{
    return event.type == velmo_event_type_theme || event.type == velmo_event_type_track;
}

/// It names a slot of a bus.
inline bool velmo_event_is_ramp(const velmo_event& event)
{
    return event.type == velmo_event_type_effect_parameter || event.type == velmo_event_type_send_volume;
}

/// The theme that plays after the event, given the one before it. Either is -1 while it isn't known.
inline int32_t velmo_event_get_theme_after(const velmo_event& event, int32_t theme_before)
{
    return velmo_event_sets_theme(event) ? event.theme : theme_before;
}

/// The theme whose track the event's `stinger` is.
inline int32_t velmo_event_get_stinger_theme(const velmo_event& event, int32_t theme_before)
{
    return theme_before >= 0 ? theme_before : event.theme;
}

/// Checks the events in their order and moves `theme_in_effect` past them. Without `check_stinger_names` a stinger
/// event may name a track that isn't there. Errors: velmo_music.h lists them for `velmo_queue_event`.
[[nodiscard]] velmo_result velmo_event_validate(velmo_mixer* mixer, int32_t* theme_in_effect,
                                                std::span<const velmo_event> events, bool check_stinger_names);

/// Starts the ramp of an event for a slot, or only checks that it could. Negative times count as 0.
velmo_result velmo_event_start_ramp(velmo_mixer* mixer, const velmo_event& event, bool validate_only);

/// The event's `wait` in frames.
uint32_t velmo_event_get_delay(const velmo_mixer* mixer, const velmo_event& event);
