#include "sfz/velmo_sfz_tempo.h"

#include <algorithm>
#include <cmath>

namespace
{

// Hosts round the time of a note and the song position. So if a note is this close to a beat, it counts as on the beat.
constexpr double on_the_beat_seconds = 0.001;

} // namespace

double velmo_sfz_tempo_get_quarter_notes(const velmo_sfz_tempo& tempo, int64_t now, double sample_rate)
{
    return tempo.quarter_notes + static_cast<double>(now - tempo.time) / sample_rate * tempo.beats_per_minute / 60;
}

void velmo_sfz_tempo_change(velmo_sfz_tempo* tempo, double beats_per_minute, int64_t now, double sample_rate)
{
    tempo->quarter_notes = velmo_sfz_tempo_get_quarter_notes(*tempo, now, sample_rate);
    tempo->time = now;
    tempo->beats_per_minute = beats_per_minute;
}

double velmo_sfz_tempo_get_wait(const velmo_sfz_tempo& tempo, double grid, double offset, int64_t now,
                                double sample_rate)
{
    const double beats_per_quarter = tempo.denominator / 4;
    const double beats_per_second = tempo.beats_per_minute / 60 * beats_per_quarter;
    const double beat = velmo_sfz_tempo_get_quarter_notes(tempo, now, sample_rate) * beats_per_quarter;
    const double next = std::ceil((beat - on_the_beat_seconds * beats_per_second) / grid) * grid;
    const double wait = (next + offset - beat) / beats_per_second - static_cast<double>(tempo.latency) / sample_rate;
    return wait > on_the_beat_seconds ? wait : 0;
}
