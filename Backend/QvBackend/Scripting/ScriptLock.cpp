#include "QvBackend/Scripting/ScriptLock.h"

#include <juce_core/juce_core.h>

#include <mutex>

namespace Sampler
{
namespace
{

/// The longest time that a thread waits for another thread's script. Scripts are stopped after about 5 seconds. So
/// after twice this time, the two threads must be waiting for each other.
constexpr std::chrono::seconds longestWait{10};
constexpr std::chrono::milliseconds shortestWait{20};

} // namespace

ScriptLock::Run::Run(ScriptLock& instanceLock) : scriptLock(instanceLock)
{
    if (!scriptLock.mutex.try_lock_for(longestWait))
        throw juce::String("Another script is still running.");
}

bool ScriptLock::isFree()
{
    return std::unique_lock(mutex, shortestWait).owns_lock();
}

} // namespace Sampler
