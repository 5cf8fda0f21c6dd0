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

struct Failure
{
    std::string text, detail;
};

bool runsInsideTheAudio(ScriptSection section)
{
    return section == ScriptSection::note || section == ScriptSection::noteOff;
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
    return absorbFailure(getMarker(section), [&] { execute(code, juce::RelativeTime(ScriptEvent::sectionSeconds)); });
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
    if (code.isEmpty())
        return;

    try
    {
        const ScriptLock::Run currentRun(scriptLock);
        const ScriptEvent event(timeLimit);
        engine.maximumExecutionTime = event.getTimeLeft();
        if (const auto result = engine.execute(code); result.failed())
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
    if (code.isEmpty() || isLeftOut(marker) || ScriptEvent::isOver())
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
            execute(code, juce::RelativeTime(ScriptEvent::sectionSeconds));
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
        // The interpreter says it in no other way.
        return !failure.contains("timed-out");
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
    const std::lock_guard lock(failuresMutex);
    if (reportedFailures.contains({marker, failure}))
        return;

    // Handed over, because reporting writes the log, and this may be the audio thread.
    const auto text = "The script of \"" + title.get() + "\" has failed in " + marker.toStdString() + ".";
    if (runOnMessageThread(
            StackCallback::of(reportFailure, std::make_shared<const Failure>(Failure{text, failure.toStdString()}))))
        reportedFailures.emplace(marker, failure);
}

} // namespace Sampler
