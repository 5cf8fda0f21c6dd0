// Processes the blocks of the host. A block is either rendered directly on the host's audio thread, or ahead of time on
// the render thread, or bypassed because nothing is playing.

#pragma once

#include "QvBackend/Processing/Rendering/BlockRenderer.h"
#include "QvBackend/Processing/Rendering/ModeLock.h"
#include "QvBackend/Processing/Rendering/RenderFailures.h"
#include "QvBackend/Processing/Rendering/RenderThread.h"

namespace Sampler
{

/// A block can't be rendered if it has no frames, while the renderer is being changed, or if an error occurs. Its
/// events aren't lost. They are sent at the beginning of the next block that can be rendered.
class RenderPath
{
public:
    RenderPath(ExtendedEngine& instanceEngine, RenderClient& renderClient, RenderStatistics& renderStatistics);

    /// Called on the audio thread. Doesn't allocate memory.
    void processBlock(const AudioSpan& output, juce::MidiBuffer& hostMidi, const PlaybackInfo& position);

    /// Starts the render thread, which works `latencyBufferCount` buffers ahead of the host. If this number or
    /// `bufferFrameCount` is 0, blocks are rendered directly on the host's audio thread instead.
    void start(std::uint32_t latencyBufferCount, std::uint32_t bufferFrameCount, std::uint32_t sampleRate);
    /// Stops the render thread. From now on, blocks are rendered directly.
    void stop();
    /// Does the same as stop(), but also drops all notes and controller events that the engine hasn't received yet.
    /// Don't call processBlock() at the same time.
    void forget();
    void shutDown() noexcept;
    void resetStatistics();

    /// While another thread holds this lock, processBlock() returns silence. start() and stop() lock it themselves.
    ModeLock modeLock;

    // The following functions are thread-safe.

    void setNonRealtime(bool nonRealtime) { blockRenderer.nonRealtime = thread.hasNoTimeout = nonRealtime; }
    bool isNonRealtime() const { return blockRenderer.nonRealtime; }
    bool isBypassing() const { return bypassing; }
    /// Makes sure that the next block is rendered, even if it has no events.
    void wakeUp() { isWoken = true; }

private:
    void collectMidi(juce::MidiBuffer& hostMidi, int frameCount);
    bool isSilent() const;
    void bypass(const AudioSpan& output, const PlaybackInfo& position);
    void skip(const AudioSpan& output);
    void render(const AudioSpan& output, PlaybackInfo position, bool startsSound);
    bool renderOrSilence(const AudioSpan& output, const juce::MidiBuffer& midi, const PlaybackInfo& position);

    ExtendedEngine& engine;
    RenderClient& client;
    RenderStatistics& statistics;
    std::atomic<bool> bypassing{true};
    std::atomic<bool> isWoken{false};
    /// The number of frames that weren't rendered since the last rendered block. The next rendered block passes it to
    /// the engine, so that the engine's clock stays correct.
    std::atomic<std::uint64_t> skippedFrameCount{0};

    /// Only used on the audio thread: the events of the current block, and the host's events from earlier blocks that
    /// couldn't be rendered.
    ReservedMidiBuffer blockMidi, missedMidi;
    /// Events that hadn't reached the engine when the renderer was stopped or failed. Protected by `modeLock`.
    ReservedMidiBuffer unsentMidi;
    std::int64_t graceFrameCount = 0;
    /// Only used without a render thread: how many more frames are rendered before the renderer is bypassed. Starts at
    /// `graceFrameCount` after each audible block.
    std::int64_t directGraceFrameCount = 0;

    BlockRenderer blockRenderer;
    RenderFailures failures;
    RenderThread thread;
};

} // namespace Sampler
