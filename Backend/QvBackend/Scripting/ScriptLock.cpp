#include "QvBackend/Scripting/ScriptLock.h"

namespace Sampler
{
namespace
{

/// Twice the limit of a section.
constexpr std::chrono::seconds longestWait{10};

} // namespace

ScriptLock::Run::Run(ScriptLock& instanceLock, juce::RelativeTime timeLimit) : scriptLock(instanceLock)
{
    if (!scriptLock.mutex.try_lock_for(longestWait))
        throw juce::String("Another script has not ended.");

    isOutermost = !scriptLock.deadline;
    if (isOutermost)
        scriptLock.deadline = juce::Time::getCurrentTime() + timeLimit;
}

ScriptLock::Run::~Run()
{
    if (isOutermost)
        scriptLock.deadline.reset();
    scriptLock.unlock();
}

} // namespace Sampler
