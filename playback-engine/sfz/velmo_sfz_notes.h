// What keys and pedals mean to one patch: which notes are held, which are legato, and where the round robin stands.
// The patch has been rendered up to `now` before any of these is called. Audio thread.
#pragma once

#include "sfz/velmo_sfz_patch_state.h"

#include <cstdint>
#include <optional>

/// A note-on as all its receivers see it.
struct velmo_sfz_note_on
{
    velmo_midi_message message;
    int64_t now;
    uint32_t draw;                   ///< One for all patches, so that the microphones of an articulation choose alike.
    bool is_in_articulation = false; ///< Some microphone of the patch's articulation has a region on the key.

    // Of a legato transition between patches.
    std::optional<velmo_sfz_note> handed_over; ///< The note that the old patches hold.
    bool has_transition = false;               ///< They have played the way from it to this note.
};

/// The old patch's part of a legato transition, active or not: it plays its transition to the new note, lets its held
/// note be cut off as in a legato line of its own, and notes both in `event` for the new patches.
void velmo_sfz_patch_hand_over_note(velmo_sfz_patch* patch, velmo_sfz_note_on* event, velmo_sfz_legato_mark mark);

void velmo_sfz_patch_note_on(velmo_sfz_patch* patch, const velmo_sfz_note_on& event, velmo_sfz_legato_mark mark);
void velmo_sfz_patch_note_off(velmo_sfz_patch* patch, const velmo_midi_message& message, int64_t now,
                              velmo_sfz_legato_mark mark);

/// The sostenuto pedal has gone down, and takes the keys that are down, or has come up.
void velmo_sfz_patch_set_sostenuto(velmo_sfz_patch* patch, bool is_down);

/// The note-offs of these channels won't come any more.
void velmo_sfz_patch_lose_channels(velmo_sfz_patch* patch, uint16_t channels, int64_t now);

/// Ends the notes that nothing holds any more.
void velmo_sfz_patch_end_loose_notes(velmo_sfz_patch* patch, int64_t now, velmo_sfz_legato_mark mark);

/// Lets go of what auto sustain holds, at a note-on or when the music stops. It holds nothing again until the patch has
/// played another note, because a host may send the last note-offs afterwards.
void velmo_sfz_patch_end_auto_sustain(velmo_sfz_patch* patch, int64_t now, velmo_sfz_legato_mark mark);

/// The counters as a step at `now` would find them.
velmo_sfz_sequence velmo_sfz_patch_get_sequence(const velmo_sfz_patch& patch, int64_t now);
