// The way of one host block: bypassed, rendered on the host's thread, or exchanged with the render thread.

#pragma once

#include "QvBackend/Processing/Rendering/BlockRenderer.h"
#include "QvBackend/Processing/Rendering/ModeLock.h"
#include "QvBackend/Processing/Rendering/RenderFailures.h"
#include "QvBackend/Processing/Rendering/RenderThread.h"

namespace Sampler
{

/// No event is lost on the way: those of a block that can't be rendered, because it has no frames, meets a change of
/// mode or fails, begin the next block that can.
class RenderPath
{
public:
    RenderPath(ExtendedEngine& instanceEngine, RenderClient& renderClient, RenderStatistics& renderStatistics);

    /// Audio thread: allocates nothing.
    void processBlock(const AudioSpan& output, juce::MidiBuffer& hostMidi, const PlaybackInfo& position);

    /// Renders ahead from now on, or directly when the latency comes to no frames.
    void start(std::uint32_t latencyBufferCount, std::uint32_t bufferFrameCount, std::uint32_t sampleRate);
    /// Renders directly from now on.
    void stop();
    /// As `stop()`, but what was played and has not been rendered is lost. No block runs meanwhile.
    void forget();
    void shutDown() noexcept;
    /// Shows silence until the next block, which finds out whether voices still sound.
    void resetStatistics();

    /// Blocks are silent while somebody holds it. `start` and `stop` take it themselves.
    ModeLock modeLock;

    // Any thread

    void setNonRealtime(bool nonRealtime) { blockRenderer.nonRealtime = thread.isPatient = nonRealtime; }
    bool isNonRealtime() const { return blockRenderer.nonRealtime; }
    bool isBypassing() const { return bypassing; }
    /// The next block is rendered even if it has no events.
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
    /// What the engine's clock has missed. The next block that is rendered takes it along.
    std::atomic<std::uint64_t> skippedFrameCount{0};

    /// The audio thread's own: the events of the block in hand, and the host's from blocks that weren't rendered.
    ReservedMidiBuffer blockMidi, missedMidi;
    /// Under the mode lock: events that were on their way to the engine at a stop or a failure.
    ReservedMidiBuffer unsentMidi;
    std::int64_t graceFrameCount = 0;
    /// What is left of it while blocks are rendered directly.
    std::int64_t directGraceFrameCount = 0;

    BlockRenderer blockRenderer;
    RenderFailures failures;
    RenderThread thread;
};

} // namespace Sampler
