#include "music/velmo_event_queue.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_event.h"
#include "music/velmo_theme_events.h"

#include <algorithm>

namespace
{

/// Returns true if the event was carried out. Sets `hold` to true if the theme is about to change. Later events must
/// not overtake this change. The only exceptions are ramps, which change an effect parameter or a send volume.
bool try_to_carry_out(velmo_mixer* mixer, const velmo_event& event, bool is_eligible, bool starting, bool* hold)
{
    if (velmo_event_is_ramp(event))
    {
        // The effect or send that the event changes still exists: this was checked when the event was queued, and
        // neither can be removed while the mixer runs. If the effect refuses the new value, the event is dropped
        // without an error.
        if (is_eligible)
            velmo_event_start_ramp(mixer, event, false);
        return is_eligible;
    }

    *hold |= mixer->outgoing_theme >= 0;
    if (*hold || !is_eligible)
        return false;
    if (event.type == velmo_event_type_stinger)
        return velmo_mixer_carry_out_stinger_event(mixer, event);
    const velmo_theme_event_outcome outcome = velmo_mixer_carry_out_theme_event(mixer, event, starting);
    *hold = outcome == velmo_theme_event_outcome::blocks_the_queue;
    return outcome == velmo_theme_event_outcome::done;
}

} // namespace

velmo_result velmo_mixer_queue_event(velmo_mixer* mixer, const velmo_event* event, bool require_running)
{
    if (!event)
        return velmo_error_invalidinput;
    const bool is_stopped = !velmo_mixer_is_running(mixer);
    if (is_stopped && require_running)
        return velmo_error_notrunning;
    if (is_stopped && !velmo_event_sets_theme(*event))
        return velmo_error_invalidinput;

    int32_t theme = mixer->current_theme;
    for (const velmo_event& earlier : mixer->pending_events)
        theme = velmo_event_get_theme_after(earlier, theme);
    if (const velmo_result result = velmo_event_validate(mixer, &theme, {event, 1}, true))
        return result;

    velmo_event queued = *event;
    if (is_stopped)
        queued.bar = std::max<uint16_t>(queued.bar, 1);
    return velmo_mixer_append_events(mixer, {&queued, 1}) ? velmo_success : velmo_error_invalidinput;
}

bool velmo_mixer_append_events(velmo_mixer* mixer, std::span<const velmo_event> events)
{
    const auto count = static_cast<uint32_t>(events.size());
    return velmo_vector_grow(&mixer->tweeners, uint64_t{mixer->tweeners.size} + mixer->pending_events.size + count) &&
           velmo_vector_append_range(&mixer->pending_events, events.data(), count);
}

velmo_result velmo_mixer_clear_events(velmo_mixer* mixer)
{
    if (!velmo_mixer_is_running(mixer))
        return velmo_error_notrunning;
    velmo_vector_clear(&mixer->pending_events);
    return velmo_success;
}

uint32_t velmo_mixer_get_event_count(const velmo_mixer* mixer)
{
    return mixer->pending_events.size;
}

velmo_result velmo_mixer_get_event(velmo_mixer* mixer, uint32_t index, velmo_event* event)
{
    if (!velmo_mixer_is_running(mixer))
        return velmo_error_notrunning;
    if (!event || index >= mixer->pending_events.size)
        return velmo_error_invalidinput;
    *event = mixer->pending_events[index];
    return velmo_success;
}

void velmo_mixer_process_events(velmo_mixer* mixer, bool starting)
{
    bool hold = false;
    for (uint32_t index = 0; index < mixer->pending_events.size;)
    {
        const velmo_event event = mixer->pending_events[index];
        const bool is_eligible = index == 0 || (event.flags & velmo_event_flag_overtake);
        if (try_to_carry_out(mixer, event, is_eligible, starting, &hold))
            velmo_vector_erase(&mixer->pending_events, index);
        else if (event.flags & velmo_event_flag_immediate)
            return;
        else
            ++index;
    }
}
