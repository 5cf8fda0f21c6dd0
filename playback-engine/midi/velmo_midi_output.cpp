#include "midi/velmo_midi_output.h"

#include "midi/velmo_midi_channel_state.h"
#include "mixer/velmo_mixer.h"
#include "runtime/velmo_utilities.h"
#include "sfz/velmo_sfz_player_record.h"
#include "sfz/velmo_sfz_render.h"

#include <algorithm>
#include <array>

namespace
{

constexpr uint8_t channel_count = 16;
constexpr uint8_t release_velocity = 64;

using channel_states = std::array<velmo_midi_channel_state, channel_count>;

/// Returns the state of each channel after `events`. If the output sends all events on one channel, only the first
/// state is used.
channel_states find_states(const velmo_midi_output& output, std::span<const velmo_midi_event> events)
{
    channel_states states;
    states.fill(velmo_midi_channel_state_make());
    for (const velmo_midi_event& event : events)
        velmo_midi_channel_state_apply(&states[output.channel == 0 ? event.channel : 0], event);
    return states;
}

/// Sends the controllers and the pitch bend that differ from their default values. If `reset` is true, sends the
/// default values for them, instead of the current values.
void send_controls(const velmo_midi_output& output, uint32_t frame_offset, uint8_t channel,
                   const velmo_midi_channel_state& state, bool reset)
{
    for (uint8_t number = 0; number < state.controllers.size(); ++number)
    {
        const uint8_t value = state.controllers[number];
        const uint8_t usual = velmo_get_default_midi_controller_value(number);
        if (value != velmo_midi_no_value && value != usual)
            velmo_midi_output_send(output, frame_offset,
                                   {0, channel, velmo_midi_control_change, number, reset ? usual : value});
    }
    if (state.bend == velmo_midi_centre_bend)
        return;
    const uint16_t bend = reset ? velmo_midi_centre_bend : state.bend;
    velmo_midi_output_send(
        output, frame_offset,
        {0, channel, velmo_midi_pitch_bend, static_cast<uint8_t>(bend & 0x7F), static_cast<uint8_t>(bend >> 7)});
}

} // namespace

void velmo_midi_output_send(const velmo_midi_output& output, uint32_t frame_offset, const velmo_midi_event& event)
{
    const uint32_t last_frame = output.player->mixer->current_frames_per_buffer - 1u;
    const auto frame = static_cast<uint16_t>(std::min(frame_offset, last_frame));
    const auto channel = static_cast<uint8_t>(output.channel == 0 ? event.channel + 1 : output.channel);
    // This only fails if there are extremely many events, and memory runs out. The audio thread can't report this error
    // to anyone.
    static_cast<void>(velmo_sfz_player_buffer_midi_channel_event(output.player, frame, output.port, channel, event.type,
                                                                 event.data1, event.data2));
}

void velmo_midi_output_send_initial_events(const velmo_midi_output& output, uint32_t frame_offset,
                                           std::span<const velmo_midi_event> skipped)
{
    const channel_states states = find_states(output, skipped);
    for (uint8_t channel = 0; channel < channel_count; ++channel)
        send_controls(output, frame_offset, channel, states[channel], false);
}

void velmo_midi_output_send_final_events(const velmo_midi_output& output, uint32_t frame_offset,
                                         std::span<const velmo_midi_event> played)
{
    const channel_states states = find_states(output, played);
    for (uint8_t channel = 0; channel < channel_count; ++channel)
    {
        const velmo_midi_channel_state& state = states[channel];
        for (uint8_t note = 0; note < state.notes.size(); ++note)
            if (state.notes[note] != velmo_midi_no_value)
                velmo_midi_output_send(output, frame_offset, {0, channel, velmo_midi_note_off, note, release_velocity});
        send_controls(output, frame_offset, channel, state, true);
    }
}
