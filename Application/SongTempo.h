// How fast a song really moves.

#pragma once

namespace Sampler
{

/// In a ramp Ardour tells the tempo of its beginning all along, and a tempo may be told in eighths. The positions are
/// right all the same. So where they move at clearly another speed, theirs counts.
///
/// Audio thread: no locks, no allocation.
class SongTempo
{
public:
    /// For the start of each block, whose length is the last argument: the tempo from there on, in quarter notes per
    /// minute. What the host says of its time is in seconds from the song's start.
    double follow(double time, double quarterNotes, double toldTempo, double blockLength);

private:
    void restart(double time, double quarterNotes);

    double expectedTime = 0.0, lastToldTempo = 0.0;
    /// Where the measurement under way began.
    double startTime = 0.0, startPosition = 0.0;
    /// 0 before the first measurement since the last jump.
    double measured = 0.0, trend = 0.0;
};

} // namespace Sampler
