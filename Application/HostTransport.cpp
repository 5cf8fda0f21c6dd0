#include "HostTransport.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Sampler
{
namespace
{

/// In seconds, less than a frame.
constexpr double jump = 1e-6;
/// In quarter notes, a little more than the longest in which a host counts: MuSE's are 1/384.
constexpr double tick = 0.0027;
/// In seconds: long enough for those ticks, short enough for a steep ramp.
constexpr double measuringTime = 0.1;
/// In quarter notes per minute: more than one tick makes of a measurement.
constexpr double clearDifference = 60.0 * tick / measuringTime;
/// What changes by a larger part from one measurement to the next is no ramp.
constexpr double steepest = 0.1;

bool isClose(double a, double b, double difference)
{
    return std::abs(a - b) < difference;
}

/// Qtractor counts the beats of a bar from 1, as `beat`, and those before the bar as `barBeat`.
bool countsBeatsFromOne(const ToldPosition& told)
{
    return told.barBeat == std::floor(told.barBeat) && told.beat >= 1.0 &&
           (told.beat < told.barBeat || (told.bar == 0.0 && told.barBeat == 0.0));
}

} // namespace

PlaybackInfo HostTransport::beginBlock(const std::optional<ToldPosition>& told, double seconds)
{
    if (told)
        follow(*told);
    const PlaybackInfo position = song;
    song = advanced(song, seconds);
    time += song.isPlaying ? seconds : 0.0;
    lastStretch = seconds;
    return position;
}

void HostTransport::follow(const ToldPosition& told)
{
    const bool runsOn = song.isPlaying && isClose(told.time, time, jump);
    const bool keepsTempo = runsOn && told.beatsPerMinute == last.beatsPerMinute;
    const bool isNewMeter = followMeter(told);
    song.isPlaying = std::abs(told.speed) > 0.0;
    if (!keepsTempo)
        measuredTempo = trend = 0.0;
    if (!keepsTempo || isNewMeter)
        start = {};

    tellsWholeBeats |= countsBeatsFromOne(told);
    if (tellsWholeBeats)
        followBeats(told, runsOn);
    else
        followTicks(told, runsOn, isNewMeter);
    if (std::isfinite(told.beatsPerMinute))
    {
        const double tempo = readTempo(told);
        // Until the next measurement is done, it goes on as it has slowed down or sped up.
        const bool isRamp = measuredTempo > 0.0 && !isClose(measuredTempo, tempo, clearDifference);
        song.bpm = isRamp ? measuredTempo + trend : tempo;
    }
    time = told.time;
    last = told;
}

bool HostTransport::followMeter(const ToldPosition& told)
{
    const Meter newMeter{told.beatsPerBar, 4.0 / told.beatUnit};
    const double barLength = newMeter.getBarLength();
    if (!std::isfinite(barLength) || barLength <= 0.0)
        return false;
    song.timeSigNumerator = static_cast<int>(told.beatsPerBar);
    song.timeSigDenominator = static_cast<int>(told.beatUnit);
    if (newMeter == meter)
        return false;
    if (std::isfinite(told.bar))
        song.ppqPosition += told.bar * (barLength - meter.getBarLength());
    meter = newMeter;
    return true;
}

void HostTransport::followTicks(const ToldPosition& told, bool runsOn, bool isNewMeter)
{
    constexpr double anywhere = std::numeric_limits<double>::infinity();
    const Readings readings = readPosition(told, runsOn ? song.ppqPosition : anywhere);
    const double step = (told.bar - last.bar) * meter.beatsPerBar + told.barBeat - last.barBeat;
    const bool isSteady = runsOn && !isNewMeter && step >= 0.0 && told.time - last.time < lastStretch + jump;
    steadyBeats = isSteady ? steadyBeats + step : 0.0;
    if (!count && runsOn && !isNewMeter)
        count = findCount(told);

    double position = readings[count.value_or(beatsAndQuarters)];
    if (!count && runsOn)
        position = *std::ranges::min_element(readings, {},
                                             [&](double reading) { return std::abs(reading - song.ppqPosition); });
    // A ramp has ended in the tempo that it began with.
    if (runsOn && keepsToldTempo(told, position))
    {
        measuredTempo = trend = 0.0;
        start = {};
    }
    if (std::isfinite(position))
    {
        song.ppqPosition = position;
        song.isTold = true;
    }

    if (count || isClose(readings[beatsAndQuarters], readings[beats], tick))
        measureTempo(told);
    else
        start = {};
}

HostTransport::Readings HostTransport::readPosition(const ToldPosition& told, double expectedPosition) const
{
    const double quartersPerBeat = meter.quartersPerBeat;
    if (std::isnan(told.bar))
        return {told.beat, told.beat * quartersPerBeat, told.beat};

    const double barStart = told.bar * meter.getBarLength();
    double wholeBeats = std::floor(told.barBeat);
    // The rest of a half note can be more than 1, and Ardour 7 carries that over, even into the next bar. Of the places
    // that this may mean, the one next to the expected counts.
    if (const double surplus = quartersPerBeat - 1.0; surplus > 0.0)
    {
        const double expectedBeats = std::round((expectedPosition - barStart - told.barBeat) / surplus);
        wholeBeats = std::min(wholeBeats, std::max(wholeBeats - surplus, expectedBeats));
    }
    return {barStart + wholeBeats * quartersPerBeat + told.barBeat - wholeBeats,
            barStart + told.barBeat * quartersPerBeat, barStart + told.barBeat};
}

std::optional<HostTransport::Count> HostTransport::findCount(const ToldPosition& told) const
{
    const double quartersPerBeat = meter.quartersPerBeat;
    const double moved = (told.time - last.time) / 60.0 * song.bpm;
    if (std::isnan(told.bar))
    {
        const bool countsBeats = isClose((told.beat - last.beat) * quartersPerBeat, moved, tick);
        const bool countsQuarters = isClose(told.beat - last.beat, moved, tick);
        return countsBeats == countsQuarters ? std::nullopt : std::optional(countsBeats ? beats : quarters);
    }
    const double wholeBeats = std::floor(told.barBeat), rest = told.barBeat - wholeBeats;
    // Carla's `beat` is a whole one of the bar.
    const bool tellsSongsBeat = std::isfinite(told.beat) && told.beat != wholeBeats;
    if (tellsSongsBeat && told.bar > 0.0 && !isClose(told.beat - told.barBeat, told.bar * meter.beatsPerBar, tick))
        return quarters;
    if (quartersPerBeat < 1.0 && rest > quartersPerBeat + tick)
        return tellsSongsBeat && told.barBeat < meter.getBarLength() ? std::nullopt : std::optional(beats);
    // Quarter notes go back where a bar of longer beats ends, and a rest in them where a beat ends. Ardour 7 carries
    // that into the next bar earlier, but from no further back than this.
    if (quartersPerBeat > 1.0 && steadyBeats - told.barBeat > quartersPerBeat - 1.0 + tick)
        return beats;
    if (told.bar != last.bar)
        return std::nullopt;
    // A rest in quarter notes skips the rest of the numbers where a shorter beat ends, and goes back where a longer one
    // ends.
    const double skipped = 1.0 - quartersPerBeat;
    if (quartersPerBeat > 1.0 ? told.barBeat < last.barBeat
                              : told.barBeat - last.barBeat > skipped && moved < quartersPerBeat * skipped)
        return beatsAndQuarters;
    return std::nullopt;
}

void HostTransport::measureTempo(const ToldPosition& told)
{
    const double minutes = (told.time - start.time) / 60.0;
    const double moved = song.ppqPosition - startPosition;
    const double toldBeats = told.beatsPerMinute * minutes, toldQuarters = toldBeats * meter.quartersPerBeat;
    // In a ramp they may meet by chance.
    const bool isRamp = song.bpm != told.beatsPerMinute && song.bpm != told.beatsPerMinute * meter.quartersPerBeat;
    if (!isRamp && isClose(moved, toldBeats, tick) != isClose(moved, toldQuarters, tick))
        tempoCountsBeats = isClose(moved, toldQuarters, tick);
    if (minutes * 60.0 < measuringTime)
        return;

    if (const double tempo = moved / minutes; std::isfinite(tempo))
    {
        trend = isClose(tempo, measuredTempo, steepest * tempo) ? tempo - measuredTempo : 0.0;
        measuredTempo = tempo;
    }
    start = told;
    startPosition = song.ppqPosition;
}

void HostTransport::followBeats(const ToldPosition& told, bool runsOn)
{
    const double quartersPerBeat = meter.quartersPerBeat, barLength = meter.getBarLength();
    const double barStart = told.bar * barLength;
    const bool beginsBeat = told.barBeat + told.beat != last.barBeat + last.beat;

    double place = song.ppqPosition - barStart;
    if (!runsOn || (beginsBeat && !countBeats(told)))
    {
        place = (told.beat - 1.0) * quartersPerBeat;
        place = place >= 0.0 && place < barLength ? place : 0.0;
    }
    else if (beginsBeat)
    {
        // It is told with the first block that begins in the beat.
        const double latest = lastStretch * song.bpm / 60.0;
        const double beatStart =
            told.bar != last.bar ? 0.0 : std::round((place - latest / 2) / quartersPerBeat) * quartersPerBeat;
        place = std::clamp(place, beatStart, beatStart + latest);
    }
    song.ppqPosition = barStart + place;
    song.isTold = true;
}

bool HostTransport::countBeats(const ToldPosition& told)
{
    const double counted = told.barBeat + told.beat - start.barBeat - start.beat;
    const double toldBeats = (told.time - start.time) / 60.0 * told.beatsPerMinute;
    start = told;
    if (meter.quartersPerBeat == 1.0)
        return true;
    for (const bool countsBeats : {false, true})
    {
        const double unit = countsBeats ? 1.0 : meter.quartersPerBeat;
        if (isClose(counted * unit / toldBeats, 1.0, 0.3))
        {
            tempoCountsBeats = countsBeats;
            return isClose(song.bpm, told.beatsPerMinute * meter.quartersPerBeat / unit, clearDifference);
        }
    }
    return true;
}

bool HostTransport::keepsToldTempo(const ToldPosition& told, double position) const
{
    const double ahead = position - song.ppqPosition;
    const double expected = (readTempo(told) - song.bpm) * (told.time - last.time) / 60.0;
    return std::abs(ahead) > tick && isClose(ahead, expected, tick);
}

double HostTransport::readTempo(const ToldPosition& told) const
{
    const double inBeats = told.beatsPerMinute * meter.quartersPerBeat;
    // Until it is known what the tempo counts, the song goes on as fast as before.
    const bool countsBeats = tempoCountsBeats.value_or(isClose(inBeats, song.bpm, clearDifference));
    return countsBeats ? inBeats : told.beatsPerMinute;
}

} // namespace Sampler
