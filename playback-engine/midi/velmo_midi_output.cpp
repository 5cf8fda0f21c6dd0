#include "midi/velmo_midi_output.h"

#include "runtime/velmo_utilities.h"
#include "sfz/velmo_sfz_player_record.h"
#include "sfz/velmo_sfz_render.h"
#include "velmo_internal.h"

#include <algorithm>
#include <array>
#include <bitset>

namespace
{

constexpr uint8_t channel_count = 16;
constexpr uint8_t data_values = 128;
constexpr uint8_t release_velocity = 64;
constexpr uint8_t centre_bend_msb = 64;

/// What some events leave behind on one channel.
struct channel_state
{
    std::bitset<data_values> notes;
    std::bitset<data_values> moved_controllers;
    std::array<uint8_t, data_values> controllers;
    const velmo_midi_event* bend; ///< Null at the centre.
};

using channel_states = std::array<channel_state, channel_count>;

/// An output that puts every event on one channel has just the first state.
channel_states find_states(const velmo_midi_output& output, std::span<const velmo_midi_event> events)
{
    channel_states states{};
    for (const velmo_midi_event& event : events)
    {
        channel_state& state = states[output.channel == 0 ? event.channel : 0];
        switch (event.type)
        {
        case velmo_midi_note_off: state.notes[event.data1] = false; break;
        case velmo_midi_note_on: state.notes[event.data1] = event.data2 > 0; break;
        case velmo_midi_control_change:
            state.controllers[event.data1] = event.data2;
            state.moved_controllers[event.data1] = event.data2 != velmo_get_default_midi_controller_value(event.data1);
            break;
        case velmo_midi_pitch_bend: state.bend = event.data1 == 0 && event.data2 == centre_bend_msb ? nullptr : &event;
        }
    }
    return states;
}

/// Sends an event of that type for each number in the set, with `value_of(number)`.
template <typename Value>
void send_each(const velmo_midi_output& output, uint32_t frame_offset, uint8_t channel, uint8_t type,
               const std::bitset<data_values>& numbers, Value value_of)
{
    for (uint8_t number = 0; number < data_values; ++number)
        if (numbers[number])
            velmo_midi_output_send(output, frame_offset, {0, channel, type, number, value_of(number)});
}

} // namespace

void velmo_midi_output_send(const velmo_midi_output& output, uint32_t frame_offset, const velmo_midi_event& event)
{
    const uint32_t last_frame = output.player->mixer->current_frames_per_buffer - 1u;
    const auto frame = static_cast<uint16_t>(std::min(frame_offset, last_frame));
    const auto channel = static_cast<uint8_t>(output.channel == 0 ? event.channel + 1 : output.channel);
    // Only memory can be missing, in a flood beyond the player's reserve: nobody is there to tell.
    static_cast<void>(velmo_sfz_player_buffer_midi_channel_event(output.player, frame, output.port, channel, event.type,
                                                                 event.data1, event.data2));
}

void velmo_midi_output_send_initial_events(const velmo_midi_output& output, uint32_t frame_offset,
                                           std::span<const velmo_midi_event> skipped)
{
    const channel_states states = find_states(output, skipped);
    for (uint8_t channel = 0; channel < channel_count; ++channel)
    {
        const channel_state& state = states[channel];
        send_each(output, frame_offset, channel, velmo_midi_control_change, state.moved_controllers,
                  [&](uint8_t controller) { return state.controllers[controller]; });
        if (state.bend)
            velmo_midi_output_send(output, frame_offset, *state.bend);
    }
}

void velmo_midi_output_send_final_events(const velmo_midi_output& output, uint32_t frame_offset,
                                         std::span<const velmo_midi_event> played)
{
    const channel_states states = find_states(output, played);
    for (uint8_t channel = 0; channel < channel_count; ++channel)
    {
        const channel_state& state = states[channel];
        send_each(output, frame_offset, channel, velmo_midi_note_off, state.notes,
                  [](uint8_t) { return release_velocity; });
        send_each(output, frame_offset, channel, velmo_midi_control_change, state.moved_controllers,
                  velmo_get_default_midi_controller_value);
        if (state.bend)
            velmo_midi_output_send(output, frame_offset, {0, channel, velmo_midi_pitch_bend, 0, centre_bend_msb});
    }
}
