// Where the host is in its song, and how fast it goes.

#pragma once

#include "QvBackend/Processing/Rendering/PlaybackInfo.h"

#include <array>
#include <limits>
#include <optional>

namespace Sampler
{

/// What a host says of its song at one moment, in the fields of LV2's `time:Position`. It may leave out any.
struct ToldPosition
{
    static constexpr double untold = std::numeric_limits<double>::quiet_NaN();

    /// In seconds from the song's start.
    double time = untold;
    double speed = untold;
    double bar = untold, barBeat = untold, beat = untold;
    double beatsPerBar = untold, beatUnit = untold, beatsPerMinute = untold;
};

/// What a host tells, maybe several times in one block. JUCE's play head has no room for it.
class BlockPlayHead
{
public:
    virtual ~BlockPlayHead() = default;

    /// Audio thread, from the block's start on. `getTold` then answers what the host has said up to this frame.
    /// Answers the frame for which it says more, which lies behind the block when there is none.
    virtual int moveTo(int frame) = 0;
    /// Nothing when the host has said nothing since the last move.
    virtual const std::optional<ToldPosition>& getTold() const = 0;
};

/// Hosts agree on frames, bars and time signatures, but not on what a beat is where the signature doesn't count quarter
/// notes, and some tell a position only when it changes. So the song moves on by itself. What the host tells on the way
/// shows how it counts, and that holds from then on: the first position after a jump shows nothing.
///
/// A bar begins at a multiple of its present length, whatever came before it. Audio thread: no locks, no allocation.
class HostTransport
{
public:
    /// The position at the start of a stretch of this duration, for which the host may have told one.
    PlaybackInfo beginBlock(const std::optional<ToldPosition>& told, double seconds);

private:
    struct Meter
    {
        double beatsPerBar = 4.0, quartersPerBeat = 1.0;

        double getBarLength() const { return beatsPerBar * quartersPerBeat; }
        bool operator==(const Meter&) const = default;
    };

    /// What `barBeat` counts.
    enum Count
    {
        /// Ardour and MuSE: whole beats, and the rest in quarter notes.
        beatsAndQuarters,
        /// As LV2 defines it. Carla and others pass on JACK's transport so.
        beats,
        /// Hosts built with JUCE.
        quarters
    };
    /// In quarter notes, for each count.
    using Readings = std::array<double, 3>;

    void follow(const ToldPosition& told);
    /// True when it has changed.
    bool followMeter(const ToldPosition& told);
    /// Where a host tells the place in the bar down to its ticks.
    void followTicks(const ToldPosition& told, bool runsOn, bool isNewMeter);
    Readings readPosition(const ToldPosition& told, double expectedPosition) const;
    /// Nothing when this position doesn't show it.
    std::optional<Count> findCount(const ToldPosition& told) const;
    void measureTempo(const ToldPosition& told);
    /// Where it tells only whole beats.
    void followBeats(const ToldPosition& told, bool runsOn);
    /// False when the tempo counts something else than thought.
    bool countBeats(const ToldPosition& told);
    /// In quarter notes per minute, as far as that is known.
    double readTempo(const ToldPosition& told) const;
    /// True when the song has moved on as the told tempo says, and not as it was measured before.
    bool keepsToldTempo(const ToldPosition& told, double position) const;

    /// As it is expected to be when the next block begins, and the time since its start.
    PlaybackInfo song;
    double time = 0.0, lastStretch = 0.0;
    Meter meter;
    ToldPosition last;

    // How this host counts. Where a beat is a quarter note, nothing shows it.
    std::optional<Count> count;
    std::optional<bool> tempoCountsBeats;
    bool tellsWholeBeats = false;
    /// For so many beats it has told every block, and none went back.
    double steadyBeats = 0.0;

    /// Where the measurement under way began. Its time is NaN while there is none.
    ToldPosition start;
    double startPosition = 0.0;
    /// 0 before the first measurement since a change. The trend is its difference from the one before.
    double measuredTempo = 0.0, trend = 0.0;
};

} // namespace Sampler
