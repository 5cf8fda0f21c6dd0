#include "QvBackend/Scripting/ScriptEvent.h"

#include <algorithm>
#include <atomic>
#include <optional>

namespace Sampler
{
namespace
{

/// For the notes that sections send in one block of live audio. They may multiply from one to the next.
constexpr double longestAnswers = 100;
constexpr int mostAnswers = 100;
/// Every key of every channel can end.
constexpr int mostEnds = 16 * 128;

constexpr double longestRest = 1000;
/// Less than this isn't noticed.
constexpr double shortestRest = 100;
/// For an event that comes after a rest. Those before may have been at fault.
constexpr double leastTime = 600;

/// The interpreter, which ends the section, has a clock of its own.
constexpr double clockDifference = 5;

struct Shares
{
    TimeBudget* budget;
    double start, limit;
    double taken = 0, sectionStart = 0;
    std::optional<double> sectionEnd{};
    bool hasRunOutOfTime = false;
    int sentNotes = 0;
    /// Made when it is first asked for.
    Cause cause = outsideCause;
};

thread_local std::optional<Shares> current;
constinit thread_local TimeBudget windowBudget;
thread_local double windowRestEnd = 0;

double getNow()
{
    return juce::Time::getMillisecondCounterHiRes();
}

/// Of the window. An event that is still running counts.
double getDueRest()
{
    const double now = getNow();
    return std::max(windowRestEnd - now, 0.0) + (current ? now - current->start : 0.0);
}

double getLimit(TimeBudget* budget)
{
    if (budget == nullptr)
        return TimeBudget::full;
    const bool mayHaveMore = budget == &windowBudget && ScriptEvent::hasWindowRested();
    return std::max(budget->getLeft(), mayHaveMore ? leastTime : 0.0);
}

Cause makeCause()
{
    static std::atomic<Cause> last = outsideCause;
    return ++last;
}

} // namespace

ScriptEvent::ScriptEvent() : ScriptEvent(&windowBudget) {}

ScriptEvent::ScriptEvent(TimeBudget* budget) : isOutermost(!current)
{
    if (isOutermost)
        current = {.budget = budget, .start = getNow(), .limit = getLimit(budget)};
}

ScriptEvent::~ScriptEvent()
{
    if (!isOutermost)
        return;
    if (current->budget != nullptr && (current->hasRunOutOfTime || current->budget != &windowBudget))
        current->budget->take(current->taken);
    if (current->budget == &windowBudget)
        windowRestEnd = getNow() + std::min(getDueRest(), longestRest);
    current.reset();
}

double ScriptEvent::getStart() const
{
    return current->start;
}

double ScriptEvent::getLeft() const
{
    return current->limit - current->taken;
}

Cause ScriptEvent::getCause() const
{
    if (current->cause == outsideCause)
        current->cause = currentCause == outsideCause ? makeCause() : currentCause;
    return current->cause;
}

Cause ScriptEvent::countSentNotes(int count) const
{
    current->sentNotes += count;
    return getCause();
}

bool ScriptEvent::maySentNoteRunSection(bool endsHeldNote)
{
    return !current || current->sectionEnd || current->budget == nullptr ||
           (current->taken < longestAnswers && current->sentNotes < mostAnswers) ||
           (endsHeldNote && current->taken < current->limit && current->sentNotes < mostEnds);
}

bool ScriptEvent::hasWindowRested()
{
    return getDueRest() < shortestRest;
}

SectionTime::SectionTime(double longest) : isOutermost(!current->sectionEnd)
{
    if (!isOutermost)
        return;
    current->sectionStart = getNow();
    current->sectionEnd = current->sectionStart + longest;
}

SectionTime::~SectionTime()
{
    if (!isOutermost)
        return;
    const double now = getNow();
    current->taken += now - current->sectionStart;
    current->hasRunOutOfTime |= now >= *current->sectionEnd - clockDifference;
    current->sectionEnd.reset();
}

double SectionTime::getLeft() const
{
    return *current->sectionEnd - getNow();
}

} // namespace Sampler
