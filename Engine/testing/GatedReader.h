// Holds up the reading of chosen files, to show what goes on while the disk is slow.

#pragma once

#include "EngineBase.h"

#include <condition_variable>
#include <mutex>
#include <string>

namespace test
{

/// Stands in front of the `open` of a bridge's data reader. One at a time in a process; it outlives the bridge.
class GatedReader
{
public:
    GatedReader();
    ~GatedReader();

    /// Before the bridge is initialised.
    void install(Sampler::EngineBase& engine);

    /// From now on, whoever opens a file whose path ends like this waits.
    void shut(std::string pathEnding);
    void release();
    bool isHoldingSomeone() const;

private:
    static bool openAtTheGate(void* instance, const char* path);

    mutable std::mutex mutex;
    std::condition_variable released;
    std::string gatedEnding;
    int waiting = 0;
    bool (*open)(void*, const char*) = nullptr;
};

} // namespace test
