/*
 * Accepts events while the mixer is stopped and keeps them until they are processed. Processing
 * makes a theme current, and from then on the mixer counts as running. Events are checked when
 * they are queued, and processing uses their theme index without another check.
 */
#include "mixer/velmo_event_queue.h"

#include "velmo_internal.h"

#include <algorithm>

velmo_result velmo_event_validate(const velmo_mixer* mixer, const velmo_event* event)
{
    if (event->type != velmo_event_type_theme)
        return velmo_error_invalidinput;
    // A negative index turns into one beyond every list.
    if (static_cast<uint32_t>(event->preset) >= mixer->transition_presets.size)
        return velmo_error_transitionpresetnotfound;
    if (static_cast<uint32_t>(event->theme) >= mixer->themes.size)
        return velmo_error_themenotfound;
    if (event->level < 0)
        return velmo_error_invalidinput;
    // Themes have no tracks, so there is neither a group nor a stinger to name.
    if (event->tracks >= 0)
        return velmo_error_trackgroupnotfound;
    // Bar 0 is accepted too: in a theme with 8 bars, 0 to 8 pass and 9 fails. The theme index has
    // to be checked before this access.
    if (event->bar > mixer->themes[event->theme].bars)
        return velmo_error_invalidinput;
    return event->stinger >= 0 ? velmo_error_tracknotfound : velmo_success;
}

velmo_result velmo_mixer_queue_event(velmo_mixer* mixer, const velmo_event* event)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (!event)
        return velmo_error_invalidinput;
    if (const velmo_result result = velmo_event_validate(mixer, event))
        return result;

    velmo_event* queued = velmo_vector_push_back(&mixer->pending_events, event);
    if (!queued)
        return velmo_error_outofmemory;
    // Bar 0 means bar 1. The change is made in the queue, because the caller's event is const.
    queued->bar = std::max<uint16_t>(queued->bar, 1);
    return velmo_success;
}

void velmo_mixer_process_events(velmo_mixer* mixer)
{
    // If several events wait, each one moves its theme to a bar, but the last one decides which
    // theme is current.
    for (const velmo_event& event : mixer->pending_events)
    {
        mixer->current_theme = event.theme;
        velmo_theme_move_to_bar(&mixer->themes[event.theme], event.bar);
    }
    velmo_vector_clear(&mixer->pending_events);
}
