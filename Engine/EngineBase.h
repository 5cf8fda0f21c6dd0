// The engine bridge is the set of classes through which the program uses the playback engine. It converts error codes
// to exceptions, and lets several threads use the engine. EngineBase is its first layer, which owns the engine and the
// locks.
//
// Unless a comment says otherwise, each function of the bridge can be called on any thread, locks the bridge mutex
// while it runs, and throws an EngineError if it fails. Until `initialize` has created the playback engine, call only
// functions that don't need it, such as lock() and getSampleRate().
//
// Take the locks in this order: `writerPriorityLock`, the bridge mutex, the engine's mixer lock.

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
    ~EngineBase();
    EngineBase(const EngineBase&) = delete;
    EngineBase& operator=(const EngineBase&) = delete;

    /// Creates a stopped engine with our own file reader, allocator and decoders. Replaces the previous engine if there
    /// is one.
    void initialize(std::uint32_t newSampleRate, std::uint32_t channelCount);
    /// Changes the sample rate, and keeps everything that is loaded. The engine must be stopped.
    void reinitialize(std::uint32_t newSampleRate);

    /// Call this before `initialize`. The listener receives errors that no function can return, for example if a sample
    /// can't be read while it's playing.
    ///
    /// The listener can be called on any thread, even on the audio thread, and while the engine's locks are held. It
    /// must not throw.
    void setDiagnosticsListener(std::function<void(velmo_result code, const char* message)> listener);

    bool isInitialized() const;
    std::uint32_t getSampleRate() const;
    std::uint8_t getChannels() const;

    /// Returns how many bytes the permanently preloaded samples need. This number is only updated by
    /// refreshPermanentMemoryUsage(). Doesn't lock.
    std::uint64_t getAllocatedMemory() const { return memoryManager.getAllocatedMemory(); }
    /// Updates the number that getAllocatedMemory() returns, and returns it too. Locks only the mixer lock.
    std::uint64_t refreshPermanentMemoryUsage();

    /// Returns an error code, and never throws.
    [[nodiscard]] velmo_result getDecoderByName(const std::string& name, velmo_decoder* decoder) const;

    PerformanceStatistics* getPerformanceStatistics() { return &performanceStatistics; }
    MemoryManager* getMemoryManager() { return &memoryManager; }
    SamplerDataReaderProvider* getDataReaderProvider() { return &dataReaderProvider; }
    /// Returns null before `initialize` is called.
    velmo_mixer* getMixer() const { return mixer; }

    /// Returns the lock that prevents patches and audio files from being removed while you look them up. To look them
    /// up, hold a shared lock. To remove them, hold an exclusive lock. The functions of the engine don't do this for
    /// you. If you also need lock(), call it afterwards.
    threading::WriterPrioritySharedLock& getWriterPriorityLock() { return writerPriorityLock; }

    /// These functions use the bridge mutex, `engineMutex`, which is recursive. If you call several functions of the
    /// engine, and it must not render a block in between, hold the mutex with `std::lock_guard lock(engine)`.
    void lock() const { engineMutex.lock(); }
    bool try_lock() const { return engineMutex.try_lock(); }
    void unlock() const { engineMutex.unlock(); }
    bool isHeldByThisThread() const { return engineMutex.isHeldByThisThread(); }

    /// These functions use only the engine's mixer lock, not the bridge mutex.
    void lockEngineInternalMutex() const;
    bool tryLockEngineInternalMutex() const;
    void unlockEngineInternalMutex() const;

protected:
    /// Holds the bridge mutex and the mixer lock while it exists.
    class Access
    {
    public:
        explicit Access(const EngineBase& engine) : engine(engine), bridge(engine) { engine.lockEngineInternalMutex(); }
        ~Access() { engine.unlockEngineInternalMutex(); }

    private:
        const EngineBase& engine;
        const std::lock_guard<const EngineBase> bridge;
    };

    /// Calls `function(mixer, arguments...)` while both locks are held, and returns its result.
    template <typename Function, typename... Arguments>
    auto invoke(Function function, const Arguments&... arguments) const
    {
        const Access access(*this);
        return function(mixer, toEngine(arguments)...);
    }

    /// Like invoke(), but for functions that return an error code. Throws an exception if the call fails.
    template <typename Function, typename... Arguments>
    void call(const FailureMessage& message, Function function, const Arguments&... arguments) const
    {
        throwEngineErrorOnFailure(invoke(function, arguments...), message);
    }

    /// Like call(), but for functions that write a value to their last argument. Returns this value.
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
