// Public functions that send events to an SFZ player. They choose the patches that receive an event, and add the event
// to a queue. The events in the queue are played when the next buffer is rendered.
#include "sfz/velmo_sfz_access.h"
#include "sfz/velmo_sfz_dispatch.h"
#include "sfz/velmo_sfz_player_record.h"
#include "sfz/velmo_sfz_render.h"

#include <cmath>
#include <utility>

namespace
{

constexpr uint8_t filter_accepts_all = 3;

/// Returns false if the message is invalid. Turns a note-on with velocity 0 into a note-off, as the MIDI standard
/// demands.
bool normalise(velmo_midi_message* message)
{
    message->data1 &= 0x7F;
    message->data2 &= 0x7F;
    if (message->type == velmo_midi_note_on && message->data2 == 0)
        message->type = velmo_midi_note_off;
    return message->channel >= 1 && message->channel <= 16 && message->type >= velmo_midi_note_off &&
           message->type <= velmo_midi_pitch_bend;
}

velmo_result add_event(velmo_sfz_player* player, const velmo_sfz_event& event, uint32_t receiver_count,
                       velmo_sfz_event** added)
{
    if (event.frame >= player->mixer->current_frames_per_buffer)
        return velmo_error_invalidinput;
    if (!velmo_sfz_event_queue_make_room(&player->queue, receiver_count))
        return velmo_error_outofmemory;
    *added = velmo_sfz_event_queue_add(&player->queue, event);
    return velmo_success;
}

/// Returns true if the patch must receive the message. Most patches are inactive, because the user has chosen another
/// articulation. An inactive patch plays no new notes. It only needs a note-on if this may end a legato note or an
/// auto-sustained note. It only needs a note-off if it has voices, or has received the note-on.
bool needs_message(const velmo_sfz_patch& patch, const velmo_midi_message& message)
{
    const velmo_sfz_patch_state& state = patch.runtime;
    if (!(patch.settings.state & velmo_sfz_patch_inactive))
        return true;
    if (message.type == velmo_midi_note_off)
        return state.voice_count > 0 ||
               (state.awaited_note_offs[message.data1] & velmo_midi_channel_bit(message.channel));
    return message.type != velmo_midi_note_on ||
           state.continues_in_other_patch.value_or(state.voice_count > 0 && patch.content.regions.has_transitions) ||
           ((patch.settings.state & velmo_sfz_patch_auto_sustain) != 0);
}

void add_receiver(velmo_sfz_event* event, velmo_sfz_patch* patch)
{
    const bool is_active = !(patch->settings.state & velmo_sfz_patch_inactive);
    velmo_sfz_event_queue_add_receiver(
        &patch->player->queue, event,
        {patch, is_active, patch->runtime.continues_in_other_patch.value_or(false), patch->settings.zone});

    const velmo_midi_message& message = event->message;
    if (message.type == velmo_midi_note_on)
    {
        patch->runtime.continues_in_other_patch.reset();
        patch->runtime.awaited_note_offs[message.data1] |= velmo_midi_channel_bit(message.channel);
    }
    else if (message.type == velmo_midi_note_off)
        patch->runtime.awaited_note_offs[message.data1] &=
            static_cast<uint16_t>(~velmo_midi_channel_bit(message.channel));
}

const char* get_generator_name(const velmo_sfz_player* player)
{
    for (const velmo_generator& generator : player->mixer->generators)
        if (generator.player == player)
            return generator.name;
    return "";
}

void add_receivers(velmo_sfz_player* player, velmo_sfz_event* event)
{
    const velmo_midi_message message = event->message;
    const char* generator = get_generator_name(player);
    uint8_t answer = player->filter ? 0 : filter_accepts_all;
    for (uint32_t index = 0; index < player->patches.size; ++index)
    {
        if (!velmo_sfz_listener_accepts(player->listeners[index], message))
            continue;
        velmo_sfz_patch* patch = player->patches[index];
        if (!needs_message(*patch, message))
            continue;
        if (answer != filter_accepts_all)
            answer = player->filter(generator, event->frame, message.port, message.channel, message.type, message.data1,
                                    message.data2, index, player->filter_user_data);
        if (answer != 0)
            add_receiver(event, patch);
    }
}

velmo_result send_to_patch(velmo_sfz_patch* patch, uint16_t frame_offset, velmo_midi_message message)
{
    if (!normalise(&message))
        return velmo_error_invalidinput;
    velmo_sfz_event* event = nullptr;
    const velmo_result result =
        add_event(patch->player, {frame_offset, velmo_sfz_event_kind::to_patch, message}, 1, &event);
    if (result == velmo_success && needs_message(*patch, message))
        add_receiver(event, patch);
    return result;
}

/// Calls `operation(velmo_sfz_player*)` with the player of this generator. But if a buffer is being rendered, returns
/// velmo_error_forbidden.
template <typename Operation>
velmo_result send(velmo_mixer* mixer, const char* generator, Operation operation)
{
    if (velmo_mixer_is_busy_rendering(mixer))
        return velmo_error_forbidden;
    return velmo_sfz_with_player(mixer, generator, operation);
}

velmo_result send_value(velmo_mixer* mixer, const char* generator, uint16_t frame_offset, velmo_sfz_event_kind kind,
                        double value, bool is_valid)
{
    const auto queue = [&](velmo_sfz_player* player)
    {
        velmo_sfz_event* event = nullptr;
        if (!is_valid || !std::isfinite(value))
            return velmo_error_invalidinput;
        return add_event(player, {.frame = frame_offset, .kind = kind, .value = value}, 0, &event);
    };
    return send(mixer, generator, queue);
}

} // namespace

velmo_result velmo_sfz_player_buffer_midi_channel_event(velmo_sfz_player* player, uint16_t frame_offset, uint16_t port,
                                                        uint8_t channel, uint8_t type, uint8_t data1, uint8_t data2)
{
    velmo_midi_message message{port, channel, type, data1, data2};
    if (!normalise(&message))
        return velmo_error_invalidinput;
    velmo_sfz_event* event = nullptr;
    const velmo_result result =
        add_event(player, {frame_offset, velmo_sfz_event_kind::to_channel, message}, player->patches.size, &event);
    if (result == velmo_success)
        add_receivers(player, event);
    return result;
}

velmo_result velmo_mixer_sfz_player_generator_send_midi_channel_event(velmo_mixer* mixer, const char* generator,
                                                                      uint16_t frame_offset, uint16_t port,
                                                                      uint8_t channel, uint8_t type, uint8_t data1,
                                                                      uint8_t data2)
{
    const auto queue = [&](velmo_sfz_player* player)
    { return velmo_sfz_player_buffer_midi_channel_event(player, frame_offset, port, channel, type, data1, data2); };
    return send(mixer, generator, queue);
}

velmo_result velmo_mixer_sfz_player_generator_send_midi_channel_event_to_single_patch(
    velmo_mixer* mixer, const char* generator, uint32_t patch, uint16_t frame_offset, uint16_t port, uint8_t channel,
    uint8_t type, uint8_t data1, uint8_t data2)
{
    const auto queue = [&](velmo_sfz_player* player)
    {
        velmo_sfz_patch* receiver = velmo_sfz_player_get_patch(player, patch);
        return receiver ? send_to_patch(receiver, frame_offset, {port, channel, type, data1, data2})
                        : velmo_error_invalidinput;
    };
    return send(mixer, generator, queue);
}

velmo_result velmo_mixer_sfz_player_generator_send_tempo_change_event(velmo_mixer* mixer, const char* generator,
                                                                      uint16_t frame_offset, double beats_per_minute)
{
    return send_value(mixer, generator, frame_offset, velmo_sfz_event_kind::tempo, beats_per_minute,
                      beats_per_minute > 0);
}

velmo_result velmo_mixer_sfz_player_generator_send_timesig_change_event(velmo_mixer* mixer, const char* generator,
                                                                        uint16_t frame_offset, uint16_t numerator,
                                                                        uint16_t denominator)
{
    return send_value(mixer, generator, frame_offset, velmo_sfz_event_kind::time_signature, denominator,
                      numerator > 0 && denominator > 0);
}

velmo_result velmo_mixer_sfz_player_generator_send_absolute_quarter_note_event(velmo_mixer* mixer,
                                                                               const char* generator,
                                                                               uint16_t frame_offset,
                                                                               double quarter_notes)
{
    return send_value(mixer, generator, frame_offset, velmo_sfz_event_kind::song_position, quarter_notes,
                      quarter_notes >= 0);
}

velmo_result velmo_mixer_sfz_player_generator_skip_frames(velmo_mixer* mixer, const char* generator,
                                                          uint64_t frame_count)
{
    const auto skip = [&](velmo_sfz_player* player)
    {
        if (player->voices.in_use == 0)
            player->clock += static_cast<int64_t>(frame_count);
        return velmo_success;
    };
    return send(mixer, generator, skip);
}

velmo_result velmo_mixer_sfz_player_generator_set_latency(velmo_mixer* mixer, const char* generator,
                                                          uint32_t frame_count)
{
    const auto set = [&](velmo_sfz_player* player)
    {
        player->tempo.latency = frame_count;
        return velmo_success;
    };
    return velmo_sfz_with_locked_player(mixer, generator, set);
}

velmo_result velmo_sfz_player_generator_set_midi_event_filter_callback(velmo_mixer* mixer, const char* generator,
                                                                       velmo_sfz_midi_event_filter filter,
                                                                       void* user_data)
{
    const auto install = [&](velmo_sfz_player* player)
    {
        player->filter = filter;
        player->filter_user_data = user_data;
        return velmo_success;
    };
    return velmo_sfz_with_locked_player(mixer, generator, install);
}
