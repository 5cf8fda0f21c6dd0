#include "QvBackend/Scripting/ScriptRunner.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "Backend/Model/MessageThread.h"
#include "QvBackend/Scripting/ScriptLock.h"

namespace Sampler
{
namespace
{

struct Failure
{
    std::string text, detail;
};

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
    return !current || runAbsorbingFailure(current->getCode(section), getMarker(section));
}

void ScriptRunner::runElementEvent(const juce::String& elementId)
{
    triggeredElementId.store(elementId);
    run(ScriptSection::genericUI);
    if (const auto current = getScript())
        runAbsorbingFailure(current->getElementCode(elementId), "#ON_UI(" + elementId.quoted() + ")");
}

void ScriptRunner::execute(const juce::String& code, juce::RelativeTime timeLimit)
{
    if (code.isEmpty())
        return;

    try
    {
        const ScriptLock::Run currentRun(scriptLock, timeLimit);
        engine.maximumExecutionTime = currentRun.getTimeLeft();
        if (const auto result = engine.execute(code); result.failed())
            throw result.getErrorMessage();
    }
    catch (const std::exception& error)
    {
        // From a model that the script has called.
        throw juce::String(ExceptionUtils::getWhat(error));
    }
}

bool ScriptRunner::runAbsorbingFailure(const juce::String& code, const juce::String& marker)
{
    try
    {
        execute(code, juce::RelativeTime(sectionSeconds));
        return true;
    }
    catch (const juce::String& failure)
    {
        reportOnce(marker, failure);
        // The interpreter says it in no other way.
        return !failure.contains("timed-out");
    }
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
