// Renders blocks of any length, although the engine can only render 8 to 32768 frames at a time.

#pragma once

#include "QvBackend/Processing/Midi/MidiBuffers.h"
#include "QvBackend/Processing/Rendering/AudioQueue.h"
#include "QvBackend/Processing/Rendering/RenderClient.h"
#include "QvBackend/Processing/Rendering/RenderStatistics.h"

namespace Sampler
{

class ExtendedEngine;

/// Divides each block into slices that the engine can render. If the last slice has fewer than 8 frames, the engine
/// renders 8 frames, and the surplus frames become the beginning of the next block. So the events of the next block
/// sound a few frames later. Events that no longer fit into that block are moved to the one after it.
///
/// Not thread-safe, except for `nonRealtime`.
class BlockRenderer
{
public:
    BlockRenderer(ExtendedEngine& instanceEngine, RenderClient& renderClient, RenderStatistics& renderStatistics);

    /// Sends the events to the client, fills the output, and updates the statistics. Doesn't allocate memory. Returns
    /// false if the block is silent and no sound can follow without new events.
    ///
    /// Passes on exceptions of the client and the engine. The output is then undefined, and events that the client
    /// hasn't received are sent with the next block.
    bool process(const AudioSpan& output, const juce::MidiBuffer& midi, const PlaybackInfo& position);

    /// Returns true if frames or events are waiting for the next block. That block must be rendered even if it has no
    /// events of its own.
    bool hasWorkLeft() const { return leftover.getNumReady() > 0 || !carriedMidi.isEmpty() || wasInterrupted; }

    /// Drops the frames that are waiting for the next block, and moves the waiting events to `unsentMidi`.
    void reset(juce::MidiBuffer& unsentMidi);

    /// True during an offline render. Thread-safe. A change takes effect with the next block.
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
    /// The events of the frames that are being rendered. Empty between blocks.
    ReservedMidiBuffer sliceMidi;
    /// True if the last block has failed. The engine may have received events that it still has to play.
    bool wasInterrupted = false;
};

} // namespace Sampler
