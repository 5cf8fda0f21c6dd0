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
    uint32_t draw; ///< One for all patches, so that the microphones of an articulation choose alike.

    // Of the patch that is to play.
    velmo_sfz_zone zone{};
    bool is_in_articulation = false; ///< Some microphone of the patch's articulation has a region on the key.

    bool is_return = false; ///< A legato line goes back to the key, which is down already.

    // Of a legato transition between patches.
    const velmo_sfz_patch* old_patch = nullptr; ///< From which the line comes, with the keys to which it can go back.
    std::optional<velmo_sfz_note> handed_over;  ///< The note that the old patches hold.
    bool has_transition = false;                ///< They have played the way from it to this note.
};

/// What a patch with this zone leaves of such a note; 0 when the note lies outside. A controller only decides whether
/// it begins, since the voices follow it.
float velmo_sfz_zone_get_level(const velmo_sfz_zone& zone, uint8_t velocity, const velmo_sfz_controllers& controllers);

/// The old patch's part of a legato transition, active or not: it plays its transition to the new note, lets its held
/// note be cut off as in a legato line of its own, and notes both in `event` for the new patches. Unless the line
/// `goes_on`, because these have transitions as well, it sounds on here.
void velmo_sfz_patch_hand_over_note(velmo_sfz_patch* patch, velmo_sfz_note_on* event, bool goes_on,
                                    velmo_sfz_legato_mark mark);

void velmo_sfz_patch_note_on(velmo_sfz_patch* patch, const velmo_sfz_note_on& event, velmo_sfz_legato_mark mark);
void velmo_sfz_patch_note_off(velmo_sfz_patch* patch, const velmo_midi_message& message, int64_t now);

/// The note from which a legato line would go on; null for none.
const velmo_sfz_note* velmo_sfz_patch_get_held_note(const velmo_sfz_patch& patch);
/// The newest note that a legato line has left while its key is still down; null for none.
const velmo_sfz_note* velmo_sfz_patch_find_left_note(const velmo_sfz_patch& patch);
/// The note that waits to learn whether its line goes back; null if there is none, or if a pedal has caught it.
const velmo_sfz_note* velmo_sfz_patch_get_waiting_note(const velmo_sfz_patch& patch);
/// Ends it. The line has gone on without it, or the phrase is over.
void velmo_sfz_patch_end_waiting_note(velmo_sfz_patch* patch, int64_t now);

/// The sostenuto pedal has gone down, and takes the keys that are down, or has come up.
void velmo_sfz_patch_set_sostenuto(velmo_sfz_patch* patch, bool is_down);

/// The note-offs of these channels won't come any more.
void velmo_sfz_patch_lose_channels(velmo_sfz_patch* patch, uint16_t channels, int64_t now);

/// Ends the notes that nothing holds any more.
void velmo_sfz_patch_end_loose_notes(velmo_sfz_patch* patch, int64_t now);

/// Lets go of what auto sustain holds, at a note-on or when the music stops. It holds nothing again until the patch has
/// played another note, because a host may send the last note-offs afterwards.
void velmo_sfz_patch_end_auto_sustain(velmo_sfz_patch* patch, int64_t now);

/// Fades what the channel plays, without a release. Its keys count as up.
void velmo_sfz_patch_end_all_sound(velmo_sfz_patch* patch, uint8_t channel);

/// The counters as a step at `now` would find them.
velmo_sfz_sequence velmo_sfz_patch_get_sequence(const velmo_sfz_patch& patch, int64_t now);
