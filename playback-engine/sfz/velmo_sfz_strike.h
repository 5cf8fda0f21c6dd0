// A strike is one occasion on which a patch looks for regions to play: a key going down, or a note ending.
#pragma once

#include "sfz/velmo_sfz_patch_state.h"

#include <cstdint>
#include <optional>

enum class velmo_sfz_strike_kind : uint8_t
{
    note_on,
    key_up,  ///< For `release_key`.
    note_end ///< For `release`: the key is up and no pedal holds the note.
};

/// What a note-on plays. Regions with `last_note_interval` are the transitions. All others still cut off what they
/// would have cut off.
enum class velmo_sfz_strike_scope : uint8_t
{
    everything,
    without_transitions,
    transitions_only,
    nothing
};

struct velmo_sfz_strike
{
    velmo_sfz_strike_kind kind;
    velmo_sfz_strike_scope scope;
    int64_t now;
    const velmo_sfz_note* note;
    uint8_t velocity;
    /// The key minus the previous one, for a legato note-on.
    std::optional<int> interval;
    /// Of the note that ends, or of all that are held when one begins; nothing when none is.
    std::optional<float> heard_level;
    // Seconds; infinite when there was none.
    double since_last_note;
    double since_same_note;
};

/// What a note's random number decides. Each purpose gets a number of its own, the same in every patch.
enum class velmo_sfz_chance : uint32_t
{
    region,
    sequence,
    delay,
    offset,
    pitch,
    level,
    cutoff
};

/// At least 0 and below 1.
inline float velmo_sfz_get_chance(uint32_t draw, velmo_sfz_chance purpose)
{
    uint32_t bits = draw + 0x9E3779B9u * static_cast<uint32_t>(purpose);
    bits = (bits ^ (bits >> 16)) * 0x85EBCA6Bu;
    bits = (bits ^ (bits >> 13)) * 0xC2B2AE35u;
    return static_cast<float>(bits >> 8) * 0x1p-24f;
}

/// Starts a voice for each region that answers the strike, after cutting off what they replace. The patch has been
/// rendered up to the strike. True when it started any. Audio thread.
bool velmo_sfz_patch_strike(velmo_sfz_patch* patch, const velmo_sfz_strike& strike);
