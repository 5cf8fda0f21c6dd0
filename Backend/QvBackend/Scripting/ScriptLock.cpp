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
    const auto endOfWait = std::chrono::steady_clock::now() + longestWait;
    while (!scriptLock.mutex.try_lock())
    {
        if (std::chrono::steady_clock::now() > endOfWait)
            throw juce::String("Another script has not ended.");
        std::this_thread::sleep_for(std::chrono::microseconds(10));
    }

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
