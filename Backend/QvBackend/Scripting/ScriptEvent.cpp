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
    double start, limit, limitOfAnswers;
    double taken = 0, sectionStart = 0;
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

ScriptEvent::ScriptEvent(juce::RelativeTime limit, juce::RelativeTime limitOfAnswers) : isOutermost(!current)
{
    if (isOutermost)
        current = {.start = getNow(),
                   .limit = 1000 * limit.inSeconds(),
                   .limitOfAnswers = 1000 * std::min(limit, limitOfAnswers).inSeconds()};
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

double ScriptEvent::getTakenMilliseconds() const
{
    return current->taken;
}

bool ScriptEvent::hasTimeForAnswers()
{
    return !current || current->sectionEnd || current->taken < current->limitOfAnswers;
}

SectionTime::SectionTime(juce::RelativeTime longest, juce::RelativeTime moment)
    : event(longest), isOutermost(!current->sectionEnd)
{
    if (!isOutermost)
        return;
    const double left = std::max(current->limit - current->taken, 1000 * moment.inSeconds());
    current->sectionStart = getNow();
    current->sectionEnd = current->sectionStart + std::min(left, 1000 * longest.inSeconds());
}

SectionTime::~SectionTime()
{
    if (!isOutermost)
        return;
    current->taken += getNow() - current->sectionStart;
    current->sectionEnd.reset();
}

juce::RelativeTime SectionTime::getLeft() const
{
    return juce::RelativeTime((*current->sectionEnd - getNow()) / 1000);
}

} // namespace Sampler
