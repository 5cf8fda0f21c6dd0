// The state of a MIDI channel after a number of events: the notes that are still on, the controllers and the pitch
// bend. Can be used on the audio thread.
#pragma once

#include "midi/velmo_midi_file.h"
#include "sfz/velmo_sfz_controllers.h"

struct velmo_midi_channel_state
{
    velmo_midi_values notes; ///< The velocities of the notes that are on.
    velmo_midi_values controllers;
    uint16_t bend;
};

constexpr velmo_midi_channel_state velmo_midi_channel_state_make()
{
    velmo_midi_values none;
    none.fill(velmo_midi_no_value);
    return {none, none, velmo_midi_centre_bend};
}

/// Updates the state with an event. Ignores the channel of the event.
inline void velmo_midi_channel_state_apply(velmo_midi_channel_state* state, const velmo_midi_event& event)
{
    switch (event.type)
    {
    case velmo_midi_note_off: state->notes[event.data1] = velmo_midi_no_value; break;
    case velmo_midi_note_on: state->notes[event.data1] = event.data2 > 0 ? event.data2 : velmo_midi_no_value; break;
    case velmo_midi_control_change: state->controllers[event.data1] = event.data2; break;
    case velmo_midi_pitch_bend: state->bend = static_cast<uint16_t>(event.data2 << 7 | event.data1);
    }
}
