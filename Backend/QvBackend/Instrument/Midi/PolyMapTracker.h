// Follows the value that drives a poly map, and prepares a legato transition when it enters another member's zone.

#pragma once

namespace Sampler
{

class QvInstrumentModel;

/// Audio thread, under the MIDI mutex: allocates nothing.
class PolyMapTracker
{
public:
    explicit PolyMapTracker(QvInstrumentModel& trackedInstrument) : instrument(trackedInstrument) {}

    /// Just before a note-on goes to the engine.
    void trackVelocity(int velocity);
    /// For a value of the poly-map controller.
    void processCCPolyMap(int value);

private:
    QvInstrumentModel& instrument;
    int lastVelocity = 0;
    /// Where the controller stood at the last note-on. Controller moves are measured from there.
    int noteOnPerformanceValueMSB = -1;
};

} // namespace Sampler
