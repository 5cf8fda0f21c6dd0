// The host's tempo and song position, as they were last sent to the player. All times are frames on the player's clock.
#pragma once

#include <cstdint>

struct velmo_sfz_tempo
{
    double beats_per_minute = 120; ///< Quarter notes per minute.
    double denominator = 4;
    /// The song position at `time`, in quarter notes. Later positions are calculated from this position and the tempo.
    double quarter_notes = 0;
    int64_t time = 0;
    /// The number of frames between the rendering of a sound and the moment at which it is heard.
    int64_t latency = 0;
};

double velmo_sfz_tempo_get_quarter_notes(const velmo_sfz_tempo& tempo, int64_t now, double sample_rate);

void velmo_sfz_tempo_change(velmo_sfz_tempo* tempo, double beats_per_minute, int64_t now, double sample_rate);

/// Returns how many seconds a voice has to wait so that it is heard on the right beat: `offset` beats after the next
/// multiple of `grid`, which must be greater than 0. Returns 0 if it is already too late, because the time until this
/// beat is shorter than the latency.
double velmo_sfz_tempo_get_wait(const velmo_sfz_tempo& tempo, double grid, double offset, int64_t now,
                                double sample_rate);
