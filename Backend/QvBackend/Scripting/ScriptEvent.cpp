#include "QvBackend/Scripting/ScriptEvent.h"

#include <algorithm>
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
    std::optional<double> sectionEnd{};
    /// Made when it is first asked for.
    Cause cause = outsideCause;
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
        current = {.start = getNow(), .end = getNow() + 1000 * limit.inSeconds()};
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

Cause ScriptEvent::getCause() const
{
    if (current->cause == outsideCause)
        current->cause = currentCause == outsideCause ? makeCause() : currentCause;
    return current->cause;
}

bool ScriptEvent::hasLasted(juce::RelativeTime time)
{
    return current && !current->sectionEnd &&
           getNow() >= std::min(current->end, current->start + 1000 * time.inSeconds());
}

SectionTime::SectionTime(juce::RelativeTime longest, juce::RelativeTime moment)
    : event(longest), isOutermost(!current->sectionEnd)
{
    const double now = getNow();
    if (isOutermost)
        current->sectionEnd =
            std::min(now + 1000 * longest.inSeconds(), std::max(current->end, now + 1000 * moment.inSeconds()));
}

SectionTime::~SectionTime()
{
    if (isOutermost)
        current->sectionEnd.reset();
}

juce::RelativeTime SectionTime::getLeft() const
{
    return juce::RelativeTime((*current->sectionEnd - getNow()) / 1000);
}

} // namespace Sampler
