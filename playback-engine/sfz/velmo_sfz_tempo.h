// The host's tempo and song position as the player last heard of them. Times are frames of the player's clock.
#pragma once

#include <cstdint>

struct velmo_sfz_tempo
{
    double beats_per_minute = 120; ///< Quarter notes.
    double denominator = 4;
    /// The song stood at `quarter_notes` at `time`, and has moved on at the tempo since.
    double quarter_notes = 0;
    int64_t time = 0;
    /// How much later than it is rendered the player is heard.
    int64_t latency = 0;
};

double velmo_sfz_tempo_get_quarter_notes(const velmo_sfz_tempo& tempo, int64_t now, double sample_rate);

void velmo_sfz_tempo_change(velmo_sfz_tempo* tempo, double beats_per_minute, int64_t now, double sample_rate);

/// The seconds until what starts is heard `offset` beats after the next beat that is a multiple of `grid`, which is
/// above 0. None when that is too late, as for a note that comes less than one latency before its beat.
double velmo_sfz_tempo_get_wait(const velmo_sfz_tempo& tempo, double grid, double offset, int64_t now,
                                double sample_rate);
