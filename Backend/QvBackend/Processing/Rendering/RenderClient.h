// RenderPath calls these functions for each block. They add the MIDI events that the player has generated, and send all
// events of the block to the engine.

#pragma once

#include "QvBackend/Processing/Rendering/PlaybackInfo.h"

namespace juce
{
class MidiBuffer;
}

namespace Sampler
{

/// For each block, the functions are called in this order. The first two are called on the host's audio thread, and the
/// others on the thread that renders.
class RenderClient
{
public:
    /// Adds the notes that the user has played on the keyboards in the player's window.
    virtual void addOwnMidi(juce::MidiBuffer& midi, int frameCount) = 0;
    /// Returns true if the block at this position must be rendered even if nothing is sounding.
    virtual bool mustRender(const PlaybackInfo& position) const = 0;
    /// Receives the host's position, tempo and time signature. If `bypassing` is true, the block isn't rendered, and no
    /// further function is called for it. In this case, this function is called on the host's audio thread, and the
    /// render thread may still be rendering an earlier block.
    virtual void processTempo(const PlaybackInfo& position, bool bypassing) = 0;
    /// Adds the events that scripts and the chord arranger have generated. Spreads them over the `count` frames from
    /// `start`, which are rendered next.
    virtual void processNextGeneratedMidiBuffer(juce::MidiBuffer& midi, int start, int count) = 0;
    /// Sends the events in `midi` to the engine.
    virtual void processBlockMIDI(const juce::MidiBuffer& midi) = 0;
    virtual void versionSpecificPostProcessing() = 0;

protected:
    ~RenderClient() = default;
};

} // namespace Sampler
