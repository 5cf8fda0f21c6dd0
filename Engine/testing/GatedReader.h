// Makes threads wait when they open certain files, to test what happens while a disk is slow.

#pragma once

#include "EngineBase.h"

#include <condition_variable>
#include <mutex>
#include <string>

namespace test
{

/// Replaces the `open` function of an engine's data reader. Only one GatedReader can exist at a time. It must outlive
/// the engine.
class GatedReader
{
public:
    GatedReader();
    ~GatedReader();

    /// Call this before the engine is initialised.
    void install(Sampler::EngineBase& engine);

    /// From now on, threads that open a file whose path has this ending have to wait until `release` is called.
    void shut(std::string pathEnding);
    void release();
    bool isBlockingThread() const;

private:
    static bool openWhenReleased(void* instance, const char* path);

    mutable std::mutex mutex;
    std::condition_variable released;
    std::string blockedEnding;
    int waiting = 0;
    bool (*open)(void*, const char*) = nullptr;
};

} // namespace test
