// What the render path asks of the instance that it plays.

#pragma once

#include "QvBackend/Processing/Rendering/PlaybackInfo.h"

namespace juce
{
class MidiBuffer;
}

namespace Sampler
{

/// Called in this order for each block; all but the first by the thread that renders.
class RenderClient
{
public:
    /// The host's audio thread. Adds what was played on the instance's own keyboards to the host's events.
    virtual void addOwnMidi(juce::MidiBuffer& midi, int frameCount) = 0;
    /// For a bypassed block this is the last call. It comes from the host's audio thread then, maybe while the render
    /// thread is still at work on an earlier block.
    virtual void processTempo(const PlaybackInfo& position, bool bypassing) = 0;
    /// Adds the MIDI that the instance has made itself to the events of the frames that the engine renders next.
    virtual void processNextGeneratedMidiBuffer(juce::MidiBuffer& midi, int start, int count) = 0;
    /// Sends the events of those frames.
    virtual void processBlockMIDI(const juce::MidiBuffer& midi) = 0;
    virtual void versionSpecificPostProcessing() = 0;

protected:
    ~RenderClient() = default;
};

} // namespace Sampler
