// Renders blocks of any length with an engine that takes only 8 to 32768 frames at a time.

#pragma once

#include "QvBackend/Processing/Midi/MidiBuffers.h"
#include "QvBackend/Processing/Rendering/AudioQueue.h"
#include "QvBackend/Processing/Rendering/RenderClient.h"
#include "QvBackend/Processing/Rendering/RenderStatistics.h"

namespace Sampler
{

class ExtendedEngine;

/// Where a block ends in fewer than 8 frames, the engine renders 8 and the leftover begins the next block. That
/// block's events sound as much later, and those that no longer fit are carried to the block after it.
///
/// It belongs to the thread that renders, and allocates nothing.
class BlockRenderer
{
public:
    BlockRenderer(ExtendedEngine& instanceEngine, RenderClient& renderClient, RenderStatistics& renderStatistics);

    /// Sends the events, fills the output and publishes the statistics. False when the block is silent and nothing is
    /// on its way to sounding. What the client or the engine throws passes, and leaves the output undefined;
    /// the events that the client hasn't had then begin the next block.
    bool process(const AudioSpan& output, const juce::MidiBuffer& midi, const PlaybackInfo& position);

    /// Whether frames or events wait for the next block, which therefore can't be bypassed.
    bool hasWorkLeft() const { return leftover.getNumReady() > 0 || !carriedMidi.isEmpty() || wasInterrupted; }

    /// Drops the leftover frames and hands the carried events over.
    void reset(juce::MidiBuffer& unsentMidi);

    /// Any thread. It reaches the engine with the next block.
    std::atomic<bool> nonRealtime{false};

private:
    void renderShortRest(const AudioSpan& rest, const PlaybackInfo& position);
    void renderSlice(const AudioSpan& target, const PlaybackInfo& position);
    void prepareEngine(int frameCount);
    void collectStatistics();

    ExtendedEngine& engine;
    RenderClient& client;
    RenderStatistics& statistics;

    juce::AudioBuffer<float> scratch;
    AudioQueue leftover;
    ReservedMidiBuffer carriedMidi;
    /// Empty between blocks.
    ReservedMidiBuffer sliceMidi;
    /// The last block failed, maybe with events in the engine that it has yet to play.
    bool wasInterrupted = false;
};

} // namespace Sampler
