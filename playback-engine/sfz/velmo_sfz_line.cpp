#include "sfz/velmo_sfz_line.h"

#include "mixer/velmo_mixer.h"
#include "sfz/velmo_sfz_dispatch.h"
#include "sfz/velmo_sfz_notes.h"
#include "sfz/velmo_sfz_patch.h"
#include "sfz/velmo_sfz_player_record.h"
#include "sfz/velmo_sfz_strike.h"

#include <bit>

namespace
{

bool can_play(const velmo_sfz_patch& patch, const velmo_sfz_note& note)
{
    const velmo_sfz_note& own = patch.runtime.notes[note.key];
    const bool still_sounds = own.channels_down != 0 && own.started_voices && !own.was_led_on;
    // A patch of another instrument on the channel may not have heard the key, and wouldn't hear it come up.
    const bool hears_key = own.channels_down != 0 || patch.runtime.line_return.is_successor;
    return hears_key && !still_sounds && patch.content.regions.has_transitions &&
           velmo_sfz_region_table_has_key(&patch.content.regions, note.key) &&
           (patch.settings.channel == 0 || patch.settings.channel == note.channel);
}

/// For a patch whose line goes on in another zone.
velmo_sfz_legato_mark leave_zone(const velmo_sfz_patch& patch, const velmo_sfz_note& last)
{
    const int8_t controller = last.zone.controller;
    const uint8_t value = controller < 0 ? last.velocity : last.controllers[controller];
    return {patch.runtime.legato_mark.line, velmo_sfz_legato_role::source, controller, static_cast<int8_t>(value)};
}

/// A patch's part in a line's way back to `note`. The marks are those of an articulation that has changed meanwhile.
velmo_sfz_receiver make_receiver(velmo_sfz_patch* patch, const velmo_sfz_note& note)
{
    const uint32_t line = patch->runtime.legato_mark.line;
    const velmo_sfz_zone& zone = patch->settings.zone;
    const velmo_sfz_note* waiting = velmo_sfz_patch_get_waiting_note(*patch);
    const bool holds_line = waiting && waiting->started_voices;
    const bool is_in_zone = velmo_sfz_zone_get_level(zone, note.velocity, patch->runtime.controllers) > 0;
    const bool is_active = !(patch->settings.state & velmo_sfz_patch_inactive) && is_in_zone && can_play(*patch, note);
    if (holds_line == is_active)
        return {patch, {.line = line}, is_active, zone};
    if (is_active)
        return {patch, {line, velmo_sfz_legato_role::destination}, true, zone};
    return {patch,
            is_in_zone ? velmo_sfz_legato_mark{line, velmo_sfz_legato_role::source} : leave_zone(*patch, *waiting),
            false, zone};
}

template <typename Operation>
void for_each_patch_in_return(velmo_sfz_player* player, uint64_t event_number, Operation operation)
{
    for (velmo_sfz_patch* patch : player->patches)
        if (patch->runtime.line_return.event_number == event_number)
            operation(patch);
}

void play_return(velmo_sfz_player* player, uint64_t event_number, const velmo_sfz_note& note, int64_t now)
{
    // Behind those of the queued events.
    velmo_vector<velmo_sfz_receiver>& receivers = player->queue.receivers;
    const uint32_t first = receivers.size;
    bool is_played = false;
    const auto add = [&](velmo_sfz_patch* patch)
    {
        const velmo_sfz_receiver receiver = make_receiver(patch, note);
        if (receiver.is_active)
            patch->runtime.awaited_note_offs[note.key] |= note.channels_down;
        if (receiver.is_active || receiver.mark.role == velmo_sfz_legato_role::source)
            is_played |= velmo_vector_append(&receivers, receiver) && receiver.is_active;
    };
    for_each_patch_in_return(player, event_number, add);

    const velmo_midi_message message{0, note.channel, velmo_midi_note_on, note.key, note.velocity};
    const uint32_t draw = velmo_prng_read(&player->random);
    if (is_played)
        velmo_sfz_player_dispatch_note_on({receivers.data + first, receivers.size - first},
                                          {.message = message, .now = now, .draw = draw, .is_return = true});
    receivers.size = first;
}

/// The patches that have heard one event decide together.
void lead_line_back(velmo_sfz_player* player, uint64_t event_number, int64_t now)
{
    velmo_sfz_note newest;
    const auto look = [&](velmo_sfz_patch* patch)
    {
        velmo_sfz_patch_advance(patch, now);
        const velmo_sfz_note* left = velmo_sfz_patch_find_left_note(*patch);
        if (left && left->time > newest.time && velmo_sfz_patch_get_waiting_note(*patch))
            newest = *left;
    };
    for_each_patch_in_return(player, event_number, look);

    // The key may have come up on the channel that struck it last, and be down on another.
    if (newest.channels_down != 0 && !(newest.channels_down & velmo_midi_channel_bit(newest.channel)))
        newest.channel = static_cast<uint8_t>(std::countr_zero(newest.channels_down) + 1);

    ++player->event_number;
    if (newest.channels_down != 0)
        play_return(player, event_number, newest, now);
    for_each_patch_in_return(player, event_number,
                             [&](velmo_sfz_patch* patch) { velmo_sfz_patch_end_waiting_note(patch, now); });
}

} // namespace

void velmo_sfz_player_join_line_return(const velmo_sfz_player& player, std::span<const velmo_sfz_receiver> receivers)
{
    const auto has_waiting_note = [&](const velmo_sfz_receiver& receiver)
    {
        return receiver.patch && receiver.patch->runtime.line_return.key &&
               receiver.patch->runtime.line_return.event_number == player.event_number;
    };
    const auto first = std::ranges::find_if(receivers, has_waiting_note);
    if (first == receivers.end())
        return;
    for (const velmo_sfz_receiver& receiver : receivers)
    {
        const velmo_sfz_legato_mark mark = receiver.mark;
        const auto leads_here = [&](const velmo_sfz_receiver& other)
        { return other.mark.line == mark.line && has_waiting_note(other); };
        if (receiver.patch && !receiver.patch->runtime.line_return.key)
            receiver.patch->runtime.line_return = {.time = first->patch->runtime.line_return.time,
                                                   .event_number = player.event_number,
                                                   .is_successor = mark.role == velmo_sfz_legato_role::destination &&
                                                                   std::ranges::any_of(receivers, leads_here)};
    }
}

void velmo_sfz_follow_returned_lines(std::span<velmo_sfz_receiver> receivers, const velmo_midi_message& note_on)
{
    for (velmo_sfz_receiver& from : receivers)
    {
        if (from.mark.line == 0 || !from.patch || !from.patch->runtime.has_line_back ||
            velmo_sfz_receiver_plays(from, note_on))
            continue;
        const velmo_sfz_note* held = velmo_sfz_patch_get_held_note(*from.patch);
        if (!held)
            continue;
        from.mark = leave_zone(*from.patch, *held);
        for (velmo_sfz_receiver& to : receivers)
            if (to.mark.line == from.mark.line && velmo_sfz_receiver_plays(to, note_on))
                to.mark = {.line = from.mark.line, .role = velmo_sfz_legato_role::destination};
    }
}

void velmo_sfz_player_lead_lines_back(velmo_sfz_player* player, int64_t until)
{
    while (player->next_line_return <= until)
    {
        const int64_t now = std::max(player->next_line_return, player->clock);
        for (const velmo_sfz_patch* patch : player->patches)
            if (const velmo_sfz_line_return& due = patch->runtime.line_return; due.time <= now)
                lead_line_back(player, due.event_number, now);
        player->next_line_return = velmo_sfz_never;
        for (const velmo_sfz_patch* patch : player->patches)
            player->next_line_return = std::min(player->next_line_return, patch->runtime.line_return.time);
    }
}
