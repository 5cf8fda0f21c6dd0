#include "QvBackend/Scripting/ScriptEvent.h"

#include <atomic>
#include <optional>

namespace Sampler
{
namespace
{

struct Shares
{
    /// In milliseconds.
    double start, end;
    Cause cause;
};

thread_local std::optional<Shares> current;

double getNow()
{
    return juce::Time::getMillisecondCounterHiRes();
}

Cause makeCause()
{
    static std::atomic<Cause> last = outsideCause;
    return ++last;
}

} // namespace

ScriptEvent::ScriptEvent(juce::RelativeTime limit) : isOutermost(!current)
{
    if (isOutermost)
        current = {getNow(), getNow() + 1000 * limit.inSeconds(),
                   currentCause == outsideCause ? makeCause() : currentCause};
}

ScriptEvent::~ScriptEvent()
{
    if (isOutermost)
        current.reset();
}

double ScriptEvent::getStartMilliseconds() const
{
    return current->start;
}

juce::RelativeTime ScriptEvent::getTimeLeft() const
{
    return juce::RelativeTime((current->end - getNow()) / 1000);
}

Cause ScriptEvent::getCause() const
{
    return current->cause;
}

bool ScriptEvent::isOver()
{
    // The interpreter counts whole milliseconds, and may end a section a little early.
    return current && getNow() + 2 >= current->end;
}

} // namespace Sampler
