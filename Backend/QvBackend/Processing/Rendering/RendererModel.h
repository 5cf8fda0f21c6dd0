// Starts the engine of one instance, keeps its settings, and turns the host's audio callbacks into renders.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"
#include "Backend/Model/Undoable.h"
#include "QvBackend/Processing/Midi/SamplerMidiKeyboardState.h"
#include "QvBackend/Processing/Rendering/RenderClient.h"
#include "QvBackend/Processing/Rendering/RenderStatistics.h"

#include <mutex>
#include <string>
#include <vector>

namespace Sampler
{

class ExtendedEngine;
class FXBase;
class RenderPath;

/// `processBlock` belongs to the host's audio thread, and the getters to any. Everything else is for the message
/// thread, or the thread on which the host prepares, and may be called while audio runs; but what stops the render
/// thread must not be called with the MIDI mutex or the bridge held, for which that thread may be waiting.
class RendererModel : public Model, public Undoable, public RenderClient
{
public:
    using Setting = Property<std::uint32_t>;

    static constexpr std::uint32_t maxLatencyBufferCount = 1000;

    RendererModel(juce::UndoManager& instanceUndoManager, ExtendedEngine& instanceEngine, bool standalone);
    ~RendererModel() override;

    // Settings. One that is refused goes back to its last value and notifies; the error reaches the caller.

    /// How many blocks the render thread works ahead of the host. With 0 the host's audio thread renders.
    Setting latencyBufferCount{1, [this](std::uint32_t count) { setLatencyBufferCountExt(count); }};
    Setting prefetchPageCount{256, [this](std::uint32_t count) { setPrefetchPageCountExt(count); }};
    Setting readerCachePageCount{1024, [this](std::uint32_t count) { setReaderCachePageCountExt(count); }};
    /// In bytes. A change reloads every patch.
    Setting readerCachePageSize{4096, [this](std::uint32_t bytes) { setReaderCachePageSizeExt(bytes); }};
    Setting sampleCachePageCount{32768, [this](std::uint32_t count) { setSampleCachePageCountExt(count); }};

    /// `getLatencyFrameCount()` may have changed.
    ListenerCollectionTrigger<> latencyFrameCountChanged;

    /// These store and apply, also an unchanged value, and don't notify the setting.
    void setLatencyBufferCountExt(std::uint32_t count);
    void setPrefetchPageCountExt(std::uint32_t count);
    void setReaderCachePageCountExt(std::uint32_t count);
    void setReaderCachePageSizeExt(std::uint32_t bytes);
    void setSampleCachePageCountExt(std::uint32_t count);

    /// Restores the settings' defaults.
    virtual void reset();

    // Life cycle

    /// Builds the engine and starts it. Until the first `start()`, blocks are rendered directly.
    void initialization(std::uint32_t initialSampleRate, const std::string& engineProject = {});

    /// Takes over the host's rate and block length, then starts. A failure is thrown nested in a BackendError, and
    /// leaves the render thread stopped and the engine running.
    void prepareToPlay(double hostSampleRate, int maximumBlockLength);

    /// Starts the render thread anew, with as much silence ahead of it as the host was told.
    void start();
    /// Blocks are rendered directly from now on; the MIDI that the thread had not got to joins the next one. Throws a
    /// BackendError when the thread doesn't end within 5 s.
    void stop();
    /// As `start()`, but it does nothing before the first of these.
    void resume();
    /// As `stop()`, for destructors: it waits as long as it takes. Call it before anything that the client's functions
    /// use is destroyed.
    void shutDown() noexcept;

    /// Ends every sounding voice, and lets go of all keys, pedals and wheels.
    void panic();
    /// The same, and nothing that was played before is heard any more, rendered or not. No block runs meanwhile.
    void beginAnew();

    // Rendering

    /// Any thread. While the host isn't bound to real time, a render waits for every sample and drops no note.
    void setNonRealtime(bool nonRealtime);
    bool isNonRealtime() const;

    /// Fills every frame of the output and empties `midi`; allocates nothing. Throws what a direct render throws, and a
    /// BackendError when the render thread doesn't deliver or the block is longer than the latency.
    void processBlock(const AudioSpan& output, juce::MidiBuffer& midi, const PlaybackInfo& position);

    SamplerMidiKeyboardState& getMidiKeyboardState() { return keyboardState; }
    ExtendedEngine& getEngine() const { return engine; }

    std::uint32_t getSampleRate() const { return sampleRate; }
    std::uint32_t getChannelCount() const { return outputChannelCount; }
    std::uint32_t getBusCount() const { return outputChannelCount / 2; }
    /// The host's longest block, rounded up to a power of two.
    std::uint32_t getBufferFrameCount() const { return bufferFrameCount; }
    std::uint32_t getLatencyFrameCount() const { return bufferFrameCount * latencyBufferCount.get(); }
    bool isDirectProcessing() const { return latencyBufferCount.equals(0u); }

    // Statistics

    std::uint32_t getCPULoad() const { return statistics.cpuLoad; }
    std::uint32_t getDiskLoad() const { return statistics.diskLoad; }
    std::uint32_t getActiveVoiceCount() const { return statistics.activeVoiceCount; }
    std::uint64_t getMemoryUsage() const { return statistics.memoryUsage; }
    /// Nothing sounds, and the engine is left alone. The levels keep their last values meanwhile.
    bool isBypassing() const;
    /// In decibels, -90 for silence. Throws std::out_of_range for an unknown channel.
    float getVolumeLevelForChannel(int channel) const { return statistics.levels.at(channel); }
    /// The frames of all blocks before the one in hand, bypassed ones included.
    std::int64_t getProcessedFrameCount() const { return statistics.processedFrameCount; }

    // The effect chain, which owns nothing: an effect removes itself before it ends.

    /// Inserts and prepares the effect. An index outside the chain appends.
    void attachFX(FXBase* effect, int index);
    void removeFX(int index);
    void removeFX(const FXBase* effect);

protected:
    /// The last step before the engine first starts.
    virtual void versionSpecificInitialization() = 0;
    /// Runs a change that the engine accepts only while it knows no audio file.
    virtual void runWithoutAudioFiles(const std::function<void()>& change) { change(); }

    /// The engine has ended every note and reset its controllers. The bridge isn't held.
    virtual void onEngineRestarted() { keyboardState.followRestart(); }

    /// Any thread. Events went to the engine outside a block, so the next one must not be bypassed.
    void wakeUp();

private:
    /// The last values that were accepted.
    struct AppliedSettings
    {
        std::atomic<std::uint32_t> latencyBufferCount, readerCachePageCount, readerCachePageSize, sampleCachePageCount;
    };

    void addOwnMidi(juce::MidiBuffer& midi, int frameCount) final;

    void configureStreaming();
    void setEngineSampleRate(std::uint32_t rate);
    void reconfigure(double hostSampleRate);
    void prepareEffect(FXBase& effect, double rate) const;

    ExtendedEngine& engine;
    const bool runAsStandalone;
    AppliedSettings applied;
    std::atomic<std::uint32_t> sampleRate{44100};
    std::atomic<std::uint32_t> bufferFrameCount{512};
    std::atomic<bool> hasStarted{false};

    RenderStatistics statistics;
    SamplerMidiKeyboardState keyboardState;
    std::mutex effectsMutex;
    std::vector<FXBase*> effects;
    const std::unique_ptr<RenderPath> path;
};

} // namespace Sampler
