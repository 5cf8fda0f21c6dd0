#include "QvBackend/Scripting/ScriptLock.h"

#include <juce_core/juce_core.h>

namespace Sampler
{
namespace
{

/// Twice the limit of a section.
constexpr std::chrono::seconds longestWait{10};

} // namespace

ScriptLock::Run::Run(ScriptLock& instanceLock) : scriptLock(instanceLock)
{
    if (!scriptLock.mutex.try_lock_for(longestWait))
        throw juce::String("Another script has not ended.");
}

} // namespace Sampler
