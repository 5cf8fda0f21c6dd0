// What a patch remembers while it is played: controllers, held notes, round robin, its voices and its output level.
// The patch record embeds it, and it outlives an override. Guarded by the mixer lock. Times are frames of the player's
// clock.
#pragma once

#include "sfz/velmo_sfz_controllers.h"
#include "sfz/velmo_sfz_line.h"
#include "sfz/velmo_sfz_patch_output.h"
#include "sfz/velmo_sfz_sequence.h"
#include "velmo_sfz_player.h"

#include <array>
#include <bitset>
#include <cstdint>
#include <optional>

struct velmo_sfz_patch;
struct velmo_sfz_player;
struct velmo_sfz_voice;

/// The last note-on of one key. Its release regions are chosen by the same values as its attack regions were, because
/// by then the switches and controllers may stand ready for the next note.
struct velmo_sfz_note : velmo_sfz_press
{
    uint32_t draw = 0;
    uint8_t previous_velocity = 0;
    std::optional<uint8_t> previous_key;
    std::optional<uint8_t> last_switch;
    velmo_sfz_zone zone{}; ///< The patch's, when the note was sent.
    float zone_level = 0;  ///< What it leaves of this velocity; 0 for a note outside, which is heard but plays nothing.
    bool owes_key_up = false; ///< The key has come up, and its `release_key` regions have yet to play.
    velmo_sfz_sequence sequence{};
    std::array<uint8_t, 128> controllers{}; ///< As they stood at its beginning.
};

/// The notes that share one step of the round robin: a chord, or a syllable.
struct velmo_sfz_round
{
    int64_t time = -velmo_sfz_never; ///< Of its first note.
    std::bitset<128> keys;
    velmo_sfz_sequence sequence{};
};

struct velmo_sfz_patch_state
{
    // The voices, oldest first. The player's pool owns them.
    velmo_sfz_voice* first_voice = nullptr;
    velmo_sfz_voice* last_voice = nullptr;
    uint32_t voice_count = 0;

    // Patches that have voices form a list, so that silent ones cost a render nothing.
    bool is_listed = false;
    velmo_sfz_patch* next_listed = nullptr;
    int64_t rendered_until = 0;
    velmo_sfz_patch_output output{};

    // Unlike the rest, these two change when an event is sent.
    /// Whether the next note-on takes the held note elsewhere, as far as the caller has said so. Else the line knows.
    std::optional<bool> leads_away;
    /// For each key, one bit for each channel whose note-on was sent here and whose note-off wasn't yet.
    std::array<uint16_t, 128> awaited_note_offs{};

    bool has_new_input = true;  ///< It has yet to take over the input's controllers.
    uint16_t lost_channels = 0; ///< One bit for each channel whose note-offs it may have missed.

    // The settings as the patch last acted on them.
    uint32_t followed_state = 0;
    double followed_tune = 0;

    velmo_sfz_controllers controllers{};
    /// The value of the variation controller that was sent to this patch alone.
    std::optional<uint8_t> own_variation;

    /// The counters as the next step will find them.
    velmo_sfz_sequence sequence{};
    velmo_sfz_round last_round;
    /// The `seq_position` that the last note has played; 0 when it played nothing, or the steps are renumbered.
    uint8_t played_position = 0;

    std::optional<uint8_t> last_key;        ///< Of the last note-on, anywhere on the keyboard.
    std::optional<uint8_t> last_played_key; ///< Of the last note-on within the patch's regions.
    std::optional<uint8_t> last_switch;
    std::bitset<128> held;           ///< Keys that are down, or that a pedal or auto sustain holds.
    std::bitset<128> sostenuto;      ///< Keys that were down when the sostenuto pedal was pressed.
    bool is_auto_sustaining = false; ///< From a note on, if the settings want it.
    std::array<velmo_sfz_note, 128> notes;

    velmo_sfz_line own_line;
    velmo_sfz_line* line = &own_line; ///< In which it plays: its own, or another patch's that they share.
};

/// For a new patch record. Needs no lock and allocates nothing; there is nothing to destroy.
void velmo_sfz_patch_state_initialize(velmo_sfz_patch_state* state);

/// Call before a patch leaves `player->patches`: ends its voices and takes it out of the pending events. Adding and
/// overriding need no hook. The caller holds the mixer lock.
void velmo_sfz_player_hook_patch_removal(velmo_sfz_player* player, velmo_sfz_patch* patch);

/// Ends every voice of the patch at once. The caller holds the mixer lock.
void velmo_sfz_player_close_patch_voices(velmo_sfz_player* player, velmo_sfz_patch* patch);
