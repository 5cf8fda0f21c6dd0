// Works out the host's position in the song and its tempo from the values that the host reports.

#pragma once

#include "QvBackend/Processing/Rendering/PlaybackInfo.h"

#include <array>
#include <limits>
#include <optional>

namespace Sampler
{

/// The position that a host reports at one moment. The fields are those of LV2's `time:Position`. Fields that the host
/// leaves out are `untold`.
struct ReportedPosition
{
    static constexpr double untold = std::numeric_limits<double>::quiet_NaN();

    /// In seconds from the beginning of the song.
    double time = untold;
    double speed = untold;
    double bar = untold, barBeat = untold, beat = untold;
    double beatsPerBar = untold, beatUnit = untold, beatsPerMinute = untold;
};

/// Provides the positions that the host has reported for the current block. JUCE's own play head can only provide one
/// position for each block.
class BlockPlayHead
{
public:
    virtual ~BlockPlayHead() = default;

    /// Reads the reports of the host up to this frame of the block. getReportedPosition() then returns the last one.
    /// Returns the frame of the next report. If there is none, returns a frame after the end of the block. Called on
    /// the audio thread, first with frame 0.
    virtual int moveTo(int frame) = 0;
    /// Returns nothing if the last moveTo() hasn't found a new report.
    virtual const std::optional<ReportedPosition>& getReportedPosition() const = 0;
};

/// Provides the song position, the tempo and the time signature for each block. Some hosts report a position only when
/// something changes, so this class calculates the positions in between. If a beat isn't a quarter note, as in 6/8,
/// some hosts count beats, and others count quarter notes. To find out how this host counts, the class watches how the
/// reported positions change while the song is playing.
///
/// The position of a bar is calculated as if all earlier bars were as long as the current one.
///
/// Called on the audio thread. Doesn't lock or allocate.
class HostTransport
{
public:
    /// Returns the position at the beginning of a block, or of a part of it. `told` is what the host has reported for
    /// this moment, if anything. `seconds` is the duration of the block or part. `isOffline` is true during an export.
    PlaybackInfo beginBlock(const std::optional<ReportedPosition>& told, double seconds, bool isOffline = false);
    /// Returns true if the host was playing in the last block.
    bool isPlaying() const { return song.isPlaying; }
    /// Call this before beginBlock(), with the same report. Returns true if the host was playing in the last block, and
    /// now continues without a stop or a jump.
    bool runsOn(const std::optional<ReportedPosition>& told) const;

private:
    struct Meter
    {
        double beatsPerBar = 4.0, quartersPerBeat = 1.0;

        double getBarLength() const { return beatsPerBar * quartersPerBeat; }
        bool operator==(const Meter&) const = default;
    };

    /// The different meanings that `barBeat` has in different hosts.
    enum Count
    {
        /// The number of completed beats in the bar, plus the elapsed part of the current beat in quarter notes. Used
        /// by Ardour and MuSE.
        beatsAndQuarters,
        /// The number of beats since the beginning of the bar, with fractions, as the LV2 standard defines `barBeat`.
        /// Used by Carla and other hosts that pass on the transport position of the JACK server.
        beats,
        /// The number of quarter notes since the beginning of the bar, with fractions. Used by hosts that are built
        /// with JUCE.
        quarters
    };
    /// The song position in quarter notes for each of the three meanings of `barBeat`. The index is a Count.
    using Readings = std::array<double, 3>;

    void follow(const ReportedPosition& told);
    /// Returns true if the time signature has changed.
    bool followMeter(const ReportedPosition& told);
    /// Updates `song` if the host reports exact positions, with fractions of a beat.
    void followExactPosition(const ReportedPosition& told, bool runsOn, bool isNewMeter);
    Readings readPosition(const ReportedPosition& told, double expectedPosition) const;
    /// Finds out which meaning `barBeat` has in this host. Returns nothing if the reported position doesn't show it.
    std::optional<Count> findCount(const ReportedPosition& told) const;
    void measureTempo(const ReportedPosition& told);
    /// Updates `song` if the host reports only whole beats.
    void followWholeBeats(const ReportedPosition& told, bool runsOn);
    /// Finds out whether the host's tempo is in beats or in quarter notes per minute. Returns false if this shows that
    /// `song.bpm` is wrong.
    bool countBeats(const ReportedPosition& told);
    /// Returns the reported tempo in quarter notes per minute. This is a guess until countBeats() or measureTempo() has
    /// found out whether the host's tempo is in beats or in quarter notes per minute.
    double readTempo(const ReportedPosition& told) const;
    /// Returns true if the song has moved at the tempo that the host reports, and not at the tempo that was measured
    /// before.
    bool movesAtReportedTempo(const ReportedPosition& told, double position) const;

    /// The expected position at the beginning of the next block. `time` is the same position in seconds, and
    /// `lastSegmentLength` is the duration of the last block.
    PlaybackInfo song;
    double time = 0.0, lastSegmentLength = 0.0;
    /// In seconds: the place where the host has stopped last. Doesn't change at the end of an export.
    double stopTime = ReportedPosition::untold;
    Meter meter;
    ReportedPosition last;

    // `count` is the meaning of `barBeat` in this host. `tempoCountsBeats` is true if the host's tempo is in beats per
    // minute, and false if it is in quarter notes per minute. Usually, this can only be found out in time signatures
    // such as 6/8, where a beat isn't a quarter note. Until then, the two members have no value.
    std::optional<Count> count;
    std::optional<bool> tempoCountsBeats;
    bool reportsOnlyWholeBeats = false;
    /// The number of beats by which the reported position has increased without a break. A break is a decrease, or a
    /// block without a report.
    double steadyBeats = 0.0;

    /// The report at which the current measurement of the tempo began. If no measurement is running, its `time` is NaN.
    ReportedPosition start;
    double startPosition = 0.0;
    /// The last measured tempo, or 0 if nothing was measured since the tempo changed. `trend` is the difference between
    /// the last two measurements.
    double measuredTempo = 0.0, trend = 0.0;
};

} // namespace Sampler
