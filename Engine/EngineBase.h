// The first layer of the engine bridge: it owns the playback engine, the tables that the engine calls back into, and
// the locks around it.
//
// Lock order: `writerPriorityLock`, the bridge mutex, the engine's mixer lock. Unless it says otherwise,
// every operation of the bridge may be called from any thread, holds the bridge mutex while it runs, and throws the
// typed EngineError of a failure. Only `initialize`, the locks and the plain getters work before `initialize`.

#pragma once

#include "EngineError.h"
#include "InheritingMutex.h"
#include "MemoryManager.h"
#include "PerformanceStatistics.h"
#include "SamplerDataReader.h"
#include "WriterPrioritySharedLock.h"
#include "velmo_tables.h"

#include <cstdint>
#include <functional>
#include <mutex>
#include <string>

namespace Sampler
{

class EngineBase
{
public:
    static constexpr std::uint16_t minFramesPerBuffer = 8;
    static constexpr std::uint16_t maxFramesPerBuffer = 32768;
    static bool canPlayAt(double sampleRate);

    EngineBase() = default;
    /// No other thread may be using the bridge any more.
    ~EngineBase();
    EngineBase(const EngineBase&) = delete;
    EngineBase& operator=(const EngineBase&) = delete;

    /// Creates a stopped engine with the program's reader, allocator and decoders, in place of any earlier one.
    void initialize(std::uint32_t newSampleRate, std::uint32_t channelCount);
    /// Changes the rate of the stopped engine.
    void reinitialize(std::uint32_t newSampleRate);

    /// Before `initialize`. The listener hears of what the engine could not do where it has no caller to tell, such as
    /// reading a sample. It runs on any thread, the audio thread too, maybe under the engine's locks, and must not
    /// throw.
    void setDiagnosticsListener(std::function<void(velmo_result code, const char* message)> listener);

    bool isInitialized() const;
    std::uint32_t getSampleRate() const;
    std::uint8_t getChannels() const;

    /// The bytes of permanently preloaded samples at the last refresh. Takes no lock.
    std::uint64_t getAllocatedMemory() const { return memoryManager.getAllocatedMemory(); }
    /// Counts them again. Takes the mixer lock only.
    std::uint64_t refreshPermanentMemoryUsage();

    /// Never throws.
    [[nodiscard]] velmo_result getDecoderByName(const std::string& name, velmo_decoder* decoder) const;

    PerformanceStatistics* getPerformanceStatistics() { return &performanceStatistics; }
    MemoryManager* getMemoryManager() { return &memoryManager; }
    SamplerDataReaderProvider* getDataReaderProvider() { return &dataReaderProvider; }
    /// Null before `initialize`.
    velmo_mixer* getMixer() const { return mixer; }

    /// Keeps patches and audio files from being removed while a preload looks them up. The bridge never takes it
    /// itself, and nobody may take it while holding the bridge.
    threading::WriterPrioritySharedLock& getWriterPriorityLock() { return writerPriorityLock; }

    /// The bridge mutex, which is recursive: `std::lock_guard lock(engine)` keeps a render from coming between calls.
    void lock() const { engineMutex.lock(); }
    bool try_lock() const { return engineMutex.try_lock(); }
    void unlock() const { engineMutex.unlock(); }
    bool isHeldByThisThread() const { return engineMutex.isHeldByThisThread(); }

    /// The engine's mixer lock alone.
    void lockEngineInternalMutex() const;
    bool tryLockEngineInternalMutex() const;
    void unlockEngineInternalMutex() const;

protected:
    /// Holds the bridge mutex and the mixer lock.
    class Access
    {
    public:
        explicit Access(const EngineBase& engine) : engine(engine), bridge(engine) { engine.lockEngineInternalMutex(); }
        ~Access() { engine.unlockEngineInternalMutex(); }

    private:
        const EngineBase& engine;
        const std::lock_guard<const EngineBase> bridge;
    };

    /// Calls `function(mixer, arguments...)` under both locks and returns what it returns.
    template <typename Function, typename... Arguments>
    auto invoke(Function function, const Arguments&... arguments) const
    {
        const Access access(*this);
        return function(mixer, toEngine(arguments)...);
    }

    /// Invokes a function that returns a result code, and throws its failure.
    template <typename Function, typename... Arguments>
    void call(const FailureMessage& message, Function function, const Arguments&... arguments) const
    {
        throwEngineErrorOnFailure(invoke(function, arguments...), message);
    }

    /// Calls a function whose last parameter receives a value.
    template <typename Value, typename Function, typename... Arguments>
    Value get(const FailureMessage& message, Function function, const Arguments&... arguments) const
    {
        Value value{};
        call(message, function, arguments..., &value);
        return value;
    }

private:
    static const char* toEngine(const std::string& text) { return text.c_str(); }
    template <typename Argument>
    static const Argument& toEngine(const Argument& argument)
    {
        return argument;
    }

    threading::WriterPrioritySharedLock writerPriorityLock;
    std::uint32_t sampleRate = 0;
    std::uint8_t channels = 0;
    velmo_mixer* mixer = nullptr;
    mutable threading::InheritingMutex engineMutex;
    bool initialized = false;
    MemoryManager memoryManager;
    PerformanceStatistics performanceStatistics;
    SamplerDataReaderProvider dataReaderProvider;
    std::function<void(velmo_result, const char*)> diagnosticsListener;
};

} // namespace Sampler
