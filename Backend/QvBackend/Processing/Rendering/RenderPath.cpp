#include "QvBackend/Processing/Rendering/RenderPath.h"

#include "Backend/Model/AsyncTriggering.h"
#include "ExtendedEngine.h"

namespace Sampler
{
namespace
{

/// After the last audible frame, blocks are still rendered for this long. Then the renderer is bypassed until the next
/// event.
constexpr std::int64_t graceSeconds = 3;

/// Removes notes and controllers. Tempo events and the player's own commands are kept.
void dropChannelEvents(ReservedMidiBuffer& midi)
{
    constexpr std::uint8_t firstSystemStatus = 0xf0;
    ReservedMidiBuffer rest;
    for (const auto event : midi)
        if (event.data[0] >= firstSystemStatus)
            rest.addEvent(event.data, event.numBytes, event.samplePosition);
    midi.swapWith(rest);
}

} // namespace

RenderPath::RenderPath(ExtendedEngine& instanceEngine, RenderClient& renderClient, RenderStatistics& renderStatistics)
    : engine(instanceEngine),
      client(renderClient),
      statistics(renderStatistics),
      blockRenderer(instanceEngine, renderClient, renderStatistics),
      thread(std::bind_front(&RenderPath::renderOrSilence, this))
{
}

void RenderPath::processBlock(const AudioSpan& output, juce::MidiBuffer& hostMidi, const PlaybackInfo& position)
{
    const ScopedAsyncTriggering asyncTriggering;
    const std::unique_lock mode(modeLock, std::try_to_lock);
    if (!mode || output.getFrameCount() == 0)
    {
        carryOver(hostMidi, missedMidi);
        skip(output);
        return;
    }

    collectMidi(hostMidi, output.getFrameCount());
    const bool startsSound = isWoken.exchange(false) || client.mustRender(position) || !blockMidi.isEmpty();
    bypassing = !startsSound && isSilent();
    if (bypassing)
        bypass(output, position);
    else
        render(output, position, startsSound);
}

void RenderPath::collectMidi(juce::MidiBuffer& hostMidi, int frameCount)
{
    blockMidi.clear();
    blockMidi.swapWith(missedMidi);
    moveEvents(hostMidi, blockMidi);
    client.addOwnMidi(blockMidi, frameCount);

    // The events in `unsentMidi` come first, because they are the oldest. They are added only now, because addOwnMidi()
    // has already processed them once.
    if (!unsentMidi.isEmpty())
    {
        moveEvents(blockMidi, unsentMidi);
        blockMidi.swapWith(unsentMidi);
    }
}

bool RenderPath::isSilent() const
{
    const bool isDrained = thread.isRunning() ? thread.isQuietFor(graceFrameCount)
                                              : directGraceFrameCount <= 0 && !blockRenderer.hasWorkLeft();
    return isDrained && statistics.activeVoiceCount == 0;
}

void RenderPath::bypass(const AudioSpan& output, const PlaybackInfo& position)
{
    client.processTempo(position, true);
    skip(output);
    // Set the loads to zero instead of measuring this block, because the render thread may still be measuring an
    // earlier block.
    statistics.cpuLoad = 0;
    statistics.diskLoad = 0;
    statistics.memoryUsage = engine.getAllocatedMemory();
}

void RenderPath::skip(const AudioSpan& output)
{
    output.clear();
    skippedFrameCount += output.getFrameCount();
    statistics.processedFrameCount += output.getFrameCount();
}

void RenderPath::render(const AudioSpan& output, PlaybackInfo position, bool startsSound)
{
    position.skippedFrameCount = skippedFrameCount.exchange(0);
    if (!thread.isRunning())
    {
        const bool isAudible = blockRenderer.process(output, blockMidi, position);
        directGraceFrameCount = isAudible ? graceFrameCount : directGraceFrameCount - output.getFrameCount();
        return;
    }
    // exchange() normally empties `blockMidi`. If it throws an exception, keep the remaining events for the next block.
    const juce::ScopeGuard passOn{[this] { carryOver(blockMidi, unsentMidi); }};
    thread.exchange(output, blockMidi, position, startsSound);
}

bool RenderPath::renderOrSilence(const AudioSpan& output, const juce::MidiBuffer& midi, const PlaybackInfo& position)
{
    try
    {
        return blockRenderer.process(output, midi, position);
    }
    catch (...)
    {
        failures.recordCurrentException();
        output.clear();
        // Return true, as for an audible block, so that the next blocks are rendered too. The engine may have received
        // some events before the failure, and still has to play them.
        return true;
    }
}

void RenderPath::start(std::uint32_t latencyBufferCount, std::uint32_t bufferFrameCount, std::uint32_t sampleRate)
{
    const std::lock_guard mode(modeLock);
    stop();
    graceFrameCount = graceSeconds * sampleRate;
    if (latencyBufferCount > 0 && bufferFrameCount > 0)
        thread.start(static_cast<int>(latencyBufferCount), static_cast<int>(bufferFrameCount));
}

void RenderPath::stop()
{
    const std::lock_guard mode(modeLock);
    ReservedMidiBuffer requested;
    skippedFrameCount += thread.stop(requested);
    blockRenderer.reset(unsentMidi);
    carryOver(requested, unsentMidi);
}

void RenderPath::forget()
{
    const std::lock_guard mode(modeLock);
    stop();
    dropChannelEvents(unsentMidi);
    dropChannelEvents(missedMidi);
}

void RenderPath::resetStatistics()
{
    // If voices are playing, make sure that the next block is rendered. The reset sets the number of voices to 0.
    // Without this call, the next blocks would be bypassed, and the voices would be silent until the next event.
    if (statistics.activeVoiceCount != 0)
        wakeUp();
    statistics.reset();
    bypassing = true;
}

void RenderPath::shutDown() noexcept
{
    const std::lock_guard mode(modeLock);
    engine.abandonRenders();
    thread.shutDown();
}

} // namespace Sampler
