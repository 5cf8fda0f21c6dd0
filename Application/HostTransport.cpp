#include "HostTransport.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace Sampler
{
namespace
{

/// In seconds. If the reported time differs from the expected time by more than this, the host has jumped to another
/// place in the song.
constexpr double jump = 1e-6;
/// In quarter notes. Hosts round their positions, so smaller differences mean nothing. MuSE has the coarsest
/// resolution, which is 1/384 of a quarter note.
constexpr double tick = 0.0027;
/// In seconds. The tempo is measured over this time. It is long enough that rounded positions do little harm, and short
/// enough to follow a quick change of tempo.
constexpr double measuringTime = 0.1;
/// In seconds. When Ardour continues, it first steps back by the latency of the plug-ins. So if the host starts this
/// close to the place where it has stopped, this counts as the same place.
constexpr double longestLatency = 0.25;
/// In quarter notes per minute. A measured tempo can be wrong by this much, because hosts round their positions.
constexpr double clearDifference = 60.0 * tick / measuringTime;
/// The largest change between two measurements that counts as a gradual change of tempo. It is a fraction of the tempo.
/// If the tempo changes by more, it has jumped.
constexpr double steepest = 0.1;

bool isClose(double a, double b, double difference)
{
    return std::abs(a - b) < difference;
}

/// Returns true if the host reports its position like Qtractor. Most hosts count `beat` from the beginning of the song.
/// Qtractor counts it from 1 in each bar, and its `barBeat` is the total number of beats in all earlier bars.
bool countsBeatsFromOne(const ReportedPosition& told)
{
    return told.barBeat == std::floor(told.barBeat) && told.beat >= 1.0 &&
           (told.beat < told.barBeat || (told.bar == 0.0 && told.barBeat == 0.0));
}

} // namespace

PlaybackInfo HostTransport::beginBlock(const std::optional<ReportedPosition>& told, double seconds, bool isOffline)
{
    if (told)
        follow(*told);
    if (song.isPlaying)
        song.isExport = isOffline;
    const PlaybackInfo position = song;
    song = advanced(song, seconds);
    time += song.isPlaying ? seconds : 0.0;
    lastSegmentLength = seconds;
    return position;
}

bool HostTransport::runsOn(const std::optional<ReportedPosition>& told) const
{
    return song.isPlaying && (!told || (std::abs(told->speed) > 0.0 && isClose(told->time, time, jump)));
}

void HostTransport::follow(const ReportedPosition& told)
{
    const bool runsOn = song.isPlaying && isClose(told.time, time, jump);
    const bool keepsTempo = runsOn && told.beatsPerMinute == last.beatsPerMinute;
    const bool isNewMeter = followMeter(told);
    const bool wasPlaying = std::exchange(song.isPlaying, std::abs(told.speed) > 0.0);
    if (wasPlaying && !song.isPlaying && !song.isExport)
        stopTime = time;
    if (!wasPlaying && song.isPlaying)
        song.hasContinued = isClose(told.time, stopTime, longestLatency);
    if (!keepsTempo)
        measuredTempo = trend = 0.0;
    if (!keepsTempo || isNewMeter)
        start = {};

    reportsOnlyWholeBeats |= countsBeatsFromOne(told);
    if (reportsOnlyWholeBeats)
        followWholeBeats(told, runsOn);
    else
        followExactPosition(told, runsOn, isNewMeter);
    if (std::isfinite(told.beatsPerMinute))
    {
        const double tempo = readTempo(told);
        // During a gradual change of tempo, assume that the tempo changes by the same amount again until the next
        // measurement.
        const bool isRamp = measuredTempo > 0.0 && !isClose(measuredTempo, tempo, clearDifference);
        song.bpm = isRamp ? measuredTempo + trend : tempo;
    }
    time = told.time;
    last = told;
}

bool HostTransport::followMeter(const ReportedPosition& told)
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

void HostTransport::followExactPosition(const ReportedPosition& told, bool runsOn, bool isNewMeter)
{
    constexpr double anywhere = std::numeric_limits<double>::infinity();
    const Readings readings = readPosition(told, runsOn ? song.ppqPosition : anywhere);
    const double step = (told.bar - last.bar) * meter.beatsPerBar + told.barBeat - last.barBeat;
    const bool isSteady = runsOn && !isNewMeter && step >= 0.0 && told.time - last.time < lastSegmentLength + jump;
    steadyBeats = isSteady ? steadyBeats + step : 0.0;
    if (!count && runsOn && !isNewMeter)
        count = findCount(told);

    double position = readings[count.value_or(beatsAndQuarters)];
    if (!count && runsOn)
        position = *std::ranges::min_element(readings, {},
                                             [&](double reading) { return std::abs(reading - song.ppqPosition); });
    // If the song has moved at the reported tempo, and not at the measured one, a gradual change of tempo has just
    // ended. So the measurement is outdated.
    if (runsOn && movesAtReportedTempo(told, position))
    {
        measuredTempo = trend = 0.0;
        start = {};
    }
    if (std::isfinite(position))
    {
        song.ppqPosition = position;
        song.hasPosition = true;
    }

    if (count || isClose(readings[beatsAndQuarters], readings[beats], tick))
        measureTempo(told);
    else
        start = {};
}

HostTransport::Readings HostTransport::readPosition(const ReportedPosition& told, double expectedPosition) const
{
    const double quartersPerBeat = meter.quartersPerBeat;
    if (std::isnan(told.bar))
        return {told.beat, told.beat * quartersPerBeat, told.beat};

    const double barStart = told.bar * meter.getBarLength();
    double wholeBeats = std::floor(told.barBeat);
    // Ardour 7 reports the number of completed beats in the bar, plus the elapsed part of the current beat in quarter
    // notes. If a beat is longer than a quarter note, the same sum can stand for several positions. Choose the one that
    // is closest to the expected position.
    if (const double surplus = quartersPerBeat - 1.0; surplus > 0.0)
    {
        const double expectedBeats = std::round((expectedPosition - barStart - told.barBeat) / surplus);
        wholeBeats = std::min(wholeBeats, std::max(wholeBeats - surplus, expectedBeats));
    }
    return {barStart + wholeBeats * quartersPerBeat + told.barBeat - wholeBeats,
            barStart + told.barBeat * quartersPerBeat, barStart + told.barBeat};
}

std::optional<HostTransport::Count> HostTransport::findCount(const ReportedPosition& told) const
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
    // Most hosts count `beat` from the beginning of the song. Carla counts it from the beginning of the bar, as a whole
    // number.
    const bool tellsSongsBeat = std::isfinite(told.beat) && told.beat != wholeBeats;
    if (tellsSongsBeat && told.bar > 0.0 && !isClose(told.beat - told.barBeat, told.bar * meter.beatsPerBar, tick))
        return quarters;
    if (quartersPerBeat < 1.0 && rest > quartersPerBeat + tick)
        return tellsSongsBeat && told.barBeat < meter.getBarLength() ? std::nullopt : std::optional(beats);
    // In 3/2, a bar has 3 beats or 6 quarter notes. If the host counts quarter notes, the sum of `bar * beatsPerBar`
    // and `barBeat` falls from 6 to 3 when the second bar begins. With `beatsAndQuarters`, the sum falls whenever a
    // beat begins. So if the sum has increased steadily since the previous bar, the host counts `beats`.
    if (quartersPerBeat > 1.0 && steadyBeats - told.barBeat > quartersPerBeat - 1.0 + tick)
        return beats;
    if (told.bar != last.bar)
        return std::nullopt;
    // With `beatsAndQuarters`, `barBeat` is the number of completed beats, plus the elapsed part of the current beat in
    // quarter notes. So when the second beat begins, `barBeat` jumps to 1: from 0.5 if a beat is an eighth note, and
    // from 2 if a beat is a half note.
    const double skipped = 1.0 - quartersPerBeat;
    if (quartersPerBeat > 1.0 ? told.barBeat < last.barBeat
                              : told.barBeat - last.barBeat > skipped && moved < quartersPerBeat * skipped)
        return beatsAndQuarters;
    return std::nullopt;
}

void HostTransport::measureTempo(const ReportedPosition& told)
{
    const double minutes = (told.time - start.time) / 60.0;
    const double moved = song.ppqPosition - startPosition;
    const double toldBeats = told.beatsPerMinute * minutes, toldQuarters = toldBeats * meter.quartersPerBeat;
    // The reported tempo is in beats or in quarter notes per minute. Find out which of the two matches the distance
    // that the song has moved. During a gradual change of tempo, the wrong one could match by chance.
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

void HostTransport::followWholeBeats(const ReportedPosition& told, bool runsOn)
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
        // The host reports a beat in the first block after the beat has begun. So the beat began less than one block
        // ago.
        const double latest = lastSegmentLength * song.bpm / 60.0;
        const double beatStart =
            told.bar != last.bar ? 0.0 : std::round((place - latest / 2) / quartersPerBeat) * quartersPerBeat;
        place = std::clamp(place, beatStart, beatStart + latest);
    }
    song.ppqPosition = barStart + place;
    song.hasPosition = true;
}

bool HostTransport::countBeats(const ReportedPosition& told)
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

bool HostTransport::movesAtReportedTempo(const ReportedPosition& told, double position) const
{
    const double ahead = position - song.ppqPosition;
    const double expected = (readTempo(told) - song.bpm) * (told.time - last.time) / 60.0;
    return std::abs(ahead) > tick && isClose(ahead, expected, tick);
}

double HostTransport::readTempo(const ReportedPosition& told) const
{
    const double inBeats = told.beatsPerMinute * meter.quartersPerBeat;
    // As long as it is unknown whether the host's tempo counts beats or quarter notes, choose the meaning that keeps
    // the current tempo.
    const bool countsBeats = tempoCountsBeats.value_or(isClose(inBeats, song.bpm, clearDifference));
    return countsBeats ? inBeats : told.beatsPerMinute;
}

} // namespace Sampler
