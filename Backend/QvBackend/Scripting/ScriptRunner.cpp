#include "QvBackend/Scripting/ScriptRunner.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "Backend/Model/MessageThread.h"
#include "QvBackend/Scripting/ScriptEvent.h"
#include "QvBackend/Scripting/ScriptLock.h"
#include "QvBackend/Scripting/WatchedRun.h"

#include <algorithm>

namespace Sampler
{
namespace
{

constexpr auto runawayFailure =
    "It kept setting itself off, and held up the window. It is left out until the script is loaded anew.";

/// What a section gets in any case. A window that stands still for no longer still answers.
constexpr double windowMoment = 100;
/// The same for a note. Many may come at once, and the audio waits for each.
constexpr double audioMoment = 10;
/// A section that doesn't end in this time never does. One that had less may have been cut short by others.
constexpr double fairTime = 500;

struct Failure
{
    std::string text, detail;
};

bool runsInsideTheAudio(ScriptSection section)
{
    return section == ScriptSection::note || section == ScriptSection::noteOff;
}

/// The time runs out at another place each time.
constexpr auto timeOut = "timed-out";

/// The interpreter says it in no other way.
bool isTimeOut(const juce::String& failure)
{
    return failure.contains(timeOut);
}

void reportFailure(std::shared_ptr<const Failure> failure)
{
    report(ConsoleMessageSeverity::ERROR, "Script Error", failure->text, failure->detail);
}

} // namespace

ScriptRunner::ScriptRunner(ScriptLock& instanceLock, const Property<std::string>& instrumentTitle)
    : scriptLock(instanceLock), title(instrumentTitle)
{
}

void ScriptRunner::setScript(std::shared_ptr<const PerformanceScript> parsed)
{
    for (std::size_t index = 0; index < hasSection.size(); ++index)
        hasSection[index] = parsed && parsed->getCode(static_cast<ScriptSection>(index)).isNotEmpty();
    script.store(std::move(parsed));
    std::ranges::fill(hasRunOutOfTime, false);
    const std::lock_guard lock(failuresMutex);
    leftOutSections.clear();
    std::erase_if(reportedFailures, [](const auto& key) { return key.second == timeOut; });
}

void ScriptRunner::registerObject(const juce::Identifier& name, const juce::DynamicObject::Ptr& object)
{
    const std::lock_guard lock(scriptLock);
    engine.registerNativeObject(name, object.get());
}

bool ScriptRunner::run(ScriptSection section, bool endsHeldNote)
{
    if (!hasSection[static_cast<std::size_t>(section)])
        return true;
    const auto current = getScript();
    if (!current)
        return true;
    const auto& code = current->getCode(section);
    if (!runsInsideTheAudio(section))
        return runWatched(section, code, getMarker(section));
    if (currentCause != outsideCause && !ScriptEvent::maySentNoteRunSection(endsHeldNote))
        return true;
    return absorbFailure(getMarker(section), [&] { executeSection(section, code, audioMoment); });
}

void ScriptRunner::runElementEvent(const juce::String& elementId)
{
    triggeredElementId.store(elementId);
    run(ScriptSection::genericUI);
    if (const auto current = getScript())
        runWatched(ScriptSection::genericUI, current->getElementCode(elementId), "#ON_UI(" + elementId.quoted() + ")");
}

void ScriptRunner::execute(const juce::String& code, juce::RelativeTime timeLimit)
{
    const ScriptLock::Run currentRun(scriptLock);
    execute(code, SectionTime(1000 * timeLimit.inSeconds()));
}

void ScriptRunner::executeSection(ScriptSection section, const juce::String& code, double momentMilliseconds)
{
    auto& isEndless = hasRunOutOfTime[static_cast<std::size_t>(section)];
    const ScriptLock::Run currentRun(scriptLock);
    const ScriptEvent event;
    const SectionTime time(std::max(isEndless ? 0.0 : event.getLeft(), momentMilliseconds));
    const bool isFair = time.getLeft() >= fairTime;
    try
    {
        execute(code, time);
    }
    catch (const juce::String& failure)
    {
        isEndless = isEndless || (isFair && isTimeOut(failure));
        throw;
    }
}

void ScriptRunner::execute(const juce::String& code, const SectionTime& time)
{
    if (code.isEmpty())
        return;

    try
    {
        engine.maximumExecutionTime = juce::RelativeTime(time.getLeft() / 1000);
        if (const auto result = engine.execute(code); result.failed())
            throw result.getErrorMessage();
    }
    catch (const std::exception& error)
    {
        // From a model that the script has called.
        throw juce::String(ExceptionUtils::getWhat(error));
    }
}

bool ScriptRunner::runWatched(ScriptSection section, const juce::String& code, const juce::String& marker)
{
    if (code.isEmpty() || isLeftOut(marker))
        return true;
    const auto run = [&]
    {
        // First, since the wait for another thread's section isn't this one's doing.
        const ScriptLock::Run currentRun(scriptLock);
        const WatchedRun watched({this, marker});
        const juce::ScopeGuard judge{[&]
                                     {
                                         if (watched.isRunaway())
                                             leaveOut(marker);
                                     }};
        if (!watched.isRunaway())
            executeSection(section, code, windowMoment);
    };
    return absorbFailure(marker, run);
}

bool ScriptRunner::absorbFailure(const juce::String& marker, const std::function<void()>& run)
{
    try
    {
        run();
        return true;
    }
    catch (const juce::String& failure)
    {
        reportOnce(marker, failure);
        return !isTimeOut(failure);
    }
}

bool ScriptRunner::isLeftOut(const juce::String& marker)
{
    const std::lock_guard lock(failuresMutex);
    return leftOutSections.contains(marker);
}

void ScriptRunner::leaveOut(const juce::String& marker)
{
    reportOnce(marker, runawayFailure);
    const std::lock_guard lock(failuresMutex);
    leftOutSections.insert(marker);
}

void ScriptRunner::reportOnce(const juce::String& marker, const juce::String& failure)
{
    const std::pair key(marker, isTimeOut(failure) ? juce::String(timeOut) : failure);
    const std::lock_guard lock(failuresMutex);
    if (reportedFailures.contains(key))
        return;

    // Handed over, because reporting writes the log, and this may be the audio thread.
    const auto text = "The script of \"" + title.get() + "\" has failed in " + marker.toStdString() + ".";
    if (runOnMessageThread(
            StackCallback::of(reportFailure, std::make_shared<const Failure>(Failure{text, failure.toStdString()}))))
        reportedFailures.insert(key);
}

} // namespace Sampler
