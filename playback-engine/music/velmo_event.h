// Functions for a single event: what kind of event it is, which theme it selects, and whether the elements that it
// refers to exist. The caller must hold the mixer lock.
#pragma once

#include "velmo.h"

#include <cstdint>
#include <span>

/// Returns true if the event selects a theme. This theme plays after the event.
inline bool velmo_event_sets_theme(const velmo_event& event)
{
    return event.type == velmo_event_type_theme || event.type == velmo_event_type_track;
}

/// Returns true if the event changes an effect parameter or a send volume. Such a change is called a ramp, because it
/// can be gradual.
inline bool velmo_event_is_ramp(const velmo_event& event)
{
    return event.type == velmo_event_type_effect_parameter || event.type == velmo_event_type_send_volume;
}

/// Returns the index of the theme that plays after the event. `theme_before` is the theme that plays before it. -1
/// stands for an unknown theme.
inline int32_t velmo_event_get_theme_after(const velmo_event& event, int32_t theme_before)
{
    return velmo_event_sets_theme(event) ? event.theme : theme_before;
}

/// Returns the index of the theme that contains the event's stinger track. This is the theme that plays before the
/// event if it's known, otherwise the theme that the event selects.
inline int32_t velmo_event_get_stinger_theme(const velmo_event& event, int32_t theme_before)
{
    return theme_before >= 0 ? theme_before : event.theme;
}

/// Checks the events in their order. Before the call, set `theme_in_effect` to the theme that plays before the first
/// event, or to -1 if it isn't known. The function changes it to the theme that plays after the last event. If
/// `check_stinger_names` is false, an event may name a stinger track that doesn't exist. The errors are those of
/// `velmo_queue_event` in velmo_music.h.
[[nodiscard]] velmo_result velmo_event_validate(velmo_mixer* mixer, int32_t* theme_in_effect,
                                                std::span<const velmo_event> events, bool check_stinger_names);

/// Starts to change the effect parameter or the send volume that the event selects. If `validate_only` is true, only
/// checks whether this is possible. Negative times count as 0.
velmo_result velmo_event_start_ramp(velmo_mixer* mixer, const velmo_event& event, bool validate_only);

/// Returns the event's `wait` time in frames.
uint32_t velmo_event_get_delay(const velmo_mixer* mixer, const velmo_event& event);
