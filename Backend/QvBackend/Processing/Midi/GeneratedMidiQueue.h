// Stores the MIDI events that scripts and the chord arranger generate, until the next audio block is rendered.

#pragma once

#include "QvBackend/Processing/Midi/MidiBuffers.h"
#include "QvBackend/Processing/Midi/NoteSenders.h"

#include <cstdint>

namespace Sampler
{

/// Thread-safe. The time stamps of the events aren't sample positions. They only define the order of the events and
/// their relative distances.
class GeneratedMidiQueue
{
public:
    /// Adds events at the end of the queue. Events with a negative time stamp are ignored. `senders` are the scripts
    /// that have sent the events. If `senders.maySend()` returns false, nothing is added.
    void inject(const juce::MidiBuffer& midi, const NoteSenders& senders = {});

    /// Moves all queued events into the block, and spreads them over `count` samples from `start`. Doesn't allocate
    /// memory if the block has enough room.
    void drainInto(juce::MidiBuffer& block, int start, int count);

private:
    juce::CriticalSection lock;
    ReservedMidiBuffer events;
    /// The time stamp for the next event. It is stored here because finding the last event in a full queue would take a
    /// long time.
    std::int64_t endTime = 0;
};

} // namespace Sampler
