#include "QvBackend/Scripting/ScriptRunner.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "Backend/Model/MessageThread.h"
#include "QvBackend/Scripting/ScriptEvent.h"
#include "QvBackend/Scripting/ScriptLock.h"
#include "QvBackend/Scripting/WatchedRun.h"

namespace Sampler
{
namespace
{

constexpr auto runawayFailure =
    "It kept setting itself off, and held up the window. It is left out until the script is loaded anew.";

/// A section that runs out of so much is at fault itself.
const juce::RelativeTime fairTime(1.0);
/// What a section gets once the time has been used up. A window that stands still for no longer still answers.
const juce::RelativeTime windowMoment(0.1);
/// The same for a note. Many may come at once, and the audio waits for each.
const juce::RelativeTime audioMoment(0.01);

struct Failure
{
    std::string text, detail;
};

bool runsInsideTheAudio(ScriptSection section)
{
    return section == ScriptSection::note || section == ScriptSection::noteOff;
}

/// The interpreter says it in no other way.
bool isTimeOut(const juce::String& failure)
{
    return failure.contains("timed-out");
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
    hasRunOutOfTime = false;
    const std::lock_guard lock(failuresMutex);
    leftOutSections.clear();
}

void ScriptRunner::registerObject(const juce::Identifier& name, const juce::DynamicObject::Ptr& object)
{
    const std::lock_guard lock(scriptLock);
    engine.registerNativeObject(name, object.get());
}

bool ScriptRunner::run(ScriptSection section)
{
    if (!hasSection[static_cast<std::size_t>(section)])
        return true;
    const auto current = getScript();
    if (!current)
        return true;
    const auto& code = current->getCode(section);
    if (!runsInsideTheAudio(section))
        return runWatched(code, getMarker(section));
    // Notes that sections answer with notes may multiply with each block, and the window may wait for its end.
    if (currentCause != outsideCause && ScriptEvent::hasLasted(windowMoment))
        return true;
    return absorbFailure(getMarker(section), [&] { executeSection(code, audioMoment); });
}

void ScriptRunner::runElementEvent(const juce::String& elementId)
{
    triggeredElementId.store(elementId);
    run(ScriptSection::genericUI);
    if (const auto current = getScript())
        runWatched(current->getElementCode(elementId), "#ON_UI(" + elementId.quoted() + ")");
}

void ScriptRunner::execute(const juce::String& code, juce::RelativeTime timeLimit)
{
    execute(code, timeLimit, juce::RelativeTime());
}

void ScriptRunner::executeSection(const juce::String& code, juce::RelativeTime moment)
{
    execute(code, hasRunOutOfTime ? moment : juce::RelativeTime(ScriptEvent::sectionSeconds), moment);
}

void ScriptRunner::execute(const juce::String& code, juce::RelativeTime longest, juce::RelativeTime moment)
{
    if (code.isEmpty())
        return;

    try
    {
        const ScriptLock::Run currentRun(scriptLock);
        const SectionTime time(longest, moment);
        engine.maximumExecutionTime = time.getLeft();
        const bool isFair = engine.maximumExecutionTime >= fairTime;
        const auto result = engine.execute(code);
        if (result.wasOk())
            return;
        if (isFair && isTimeOut(result.getErrorMessage()))
            hasRunOutOfTime = true;
        throw result.getErrorMessage();
    }
    catch (const std::exception& error)
    {
        // From a model that the script has called.
        throw juce::String(ExceptionUtils::getWhat(error));
    }
}

bool ScriptRunner::runWatched(const juce::String& code, const juce::String& marker)
{
    if (code.isEmpty() || isLeftOut(marker))
        return true;
    // The wait for another thread's section is part of what the user waits for.
    const ScriptEvent event;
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
            executeSection(code, windowMoment);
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
    // The time runs out at another place each time.
    const std::pair key(marker, isTimeOut(failure) ? juce::String() : failure);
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
