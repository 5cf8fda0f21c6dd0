// What the render path asks of the instance that it plays.

#pragma once

#include "QvBackend/Processing/Rendering/PlaybackInfo.h"

namespace juce
{
class MidiBuffer;
}

namespace Sampler
{

/// Called in this order, by the thread that renders.
class RenderClient
{
public:
    /// For a bypassed block this is the only call. It comes from the host's audio thread then, maybe while the render
    /// thread is still at work on an earlier block.
    virtual void processTempo(const PlaybackInfo& position, bool bypassing) = 0;
    /// Sends the events of the frames that the engine renders next.
    virtual void processMIDI(const juce::MidiBuffer& midi, const PlaybackInfo& position) = 0;
    virtual void versionSpecificPostProcessing() = 0;

protected:
    ~RenderClient() = default;
};

} // namespace Sampler
