#include "QvBackend/Processing/Merging/QvMicMerging.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Model/AsyncTriggering.h"
#include "Backend/Utilities/DiskWriter.h"
#include "Backend/Utilities/Flushing.h"
#include "Backend/Utilities/FreedMemory.h"
#include "QvBackend/Processing/Merging/LayerLoudness.h"
#include "QvBackend/Processing/Merging/MicPositionMetadata.h"
#include "QvBackend/Processing/Merging/MixPasses.h"
#include "QvBackend/Processing/Merging/SampleMatching.h"
#include "QvBackend/Processing/Merging/SourceAnalysis.h"

#include <juce_core/juce_core.h>

#include <algorithm>

namespace Sampler::MicMerging
{
namespace
{

/// Thrown to end a merge that was asked to stop.
struct Stopped
{
};

/// Reports the status and the progress of the stages to a RunObserver, and stops them if the observer asks for it.
class Stages
{
public:
    explicit Stages(const RunObserver& runObserver) : observer(runObserver) {}

    void begin(const std::string& status)
    {
        checkpoint();
        if (observer.setStatus)
            observer.setStatus(status);
        progress(0.0);
    }

    const ProgressCallback progress = [this](double fraction)
    {
        if (observer.setProgress)
            observer.setProgress(fraction);
        return isStopped();
    };

    const Checkpoint checkpoint = [this]
    {
        if (isStopped())
            throw Stopped();
    };

    /// Once this function has returned true, it always returns true. Otherwise a later stage could use the incomplete
    /// result of a stopped stage.
    bool isStopped() { return stopped = stopped || (observer.shouldStop && observer.shouldStop()); }

private:
    const RunObserver& observer;
    bool stopped = false;
};

std::unique_ptr<NewPositionFiles> runStages(const ProcessData& data, Stages& stages)
{
    const auto& name = data.newMicPositionName;
    const auto& firstSource = data.sources.front().micPositionFilePath;
    if (const auto error = findNameError(name); !error.empty())
        throw std::runtime_error(error);

    stages.begin("Collecting data ...");
    if (data.isListed)
        removeLeftovers(data.isListed);
    const auto destination =
        determineMicPositionFiles(data.instrumentTitle, name, instrumentRootFromMicPositionFilePath(firstSource));
    const auto sources = createArticulationSourceMap(data.sources);
    const auto mixMap = createSampleReferenceMap(sources, name, stages.checkpoint);
    const auto queue = createSampleMixQueue(mixMap);

    stages.begin("Calculating peak level ...");
    const float peak = calculatePeakLevel_parallel(data.engine, queue, stages.progress);

    stages.begin("Mixing samples ...");
    auto files = std::make_unique<NewPositionFiles>(destination);
    const auto& paths = files->getPaths();
    const float scale = peak > 1.0f ? 1.0f / peak : 1.0f;
    const auto mixed =
        mixFilesToDestinationArchive_parallel(data.engine, queue, paths.sampleArchivePath, scale, stages.progress);

    stages.begin("Recalculate layer loudness ...");
    const auto loudness = processLayerLoudness(mixed.mixedSamples, mixMap);

    stages.begin("Create new mic position metadata ...");
    createNewMicPositionMetadata(firstSource, paths, sources, loudness, mixed.archiveKeys, name, data.sortIndex,
                                 stages.checkpoint);
    flushTree(paths.micPositionDirectory, [&] { return stages.isStopped(); });
    stages.checkpoint();
    return files;
}

} // namespace

std::string findNameError(const std::string& name, std::span<const std::string> takenNames)
{
    if (name.empty())
        return "Please enter a name.";
    // In file names, there is a space before the name. So a name that begins with "- " would also create a separator.
    if ((' ' + name).find(micNameSeparator) != std::string::npos)
        return "Please enter a name without ' - '.";
    if (name.find_first_not_of(micNameCharacters) != std::string::npos)
        return "Only letters, digits, spaces and - _ & + ' are allowed.";
    if (std::ranges::count(takenNames, makeMicPositionId(name), makeMicPositionId) > 0)
        return "'" + name + "' already exists. Please enter a unique name.";
    return {};
}

MergeOutcome runMerge(const ProcessData& data, const RunObserver& observer) noexcept
{
    if (data.sources.empty())
        return {};

    const ScopedAsyncTriggering asynchronous;
    const juce::ScopeGuard atEnd{[] { FreedMemory::getInstance().returnMemorySoon(); }};
    try
    {
        Stages stages(observer);
        return {.files = runStages(data, stages)};
    }
    catch (const Stopped&)
    {
        return {};
    }
    catch (...)
    {
        return {.failure = std::current_exception()};
    }
}

void completeMerge(const ProcessData& data, MergeOutcome outcome)
{
    try
    {
        if (outcome.failure)
            std::rethrow_exception(outcome.failure);
        if (!outcome.files)
            return;
        outcome.files->publish();
        if (data.onComplete)
            data.onComplete(outcome.files->getPaths().micPositionFilePath);
        outcome.files->keep();
        // The lock file in `files` must exist until the library has been saved with the new position. DiskWriter runs
        // this empty task after saving the library, and then destroys `files`.
        const auto folder = outcome.files->getPaths().micPositionDirectory;
        DiskWriter::add(folder, [files = std::shared_ptr(std::move(outcome.files))] {});
    }
    catch (...)
    {
        reportMergeFailure();
    }
}

void reportMergeFailure()
{
    reportCurrentException("Mic Merge Error", "The microphone positions could not be merged.");
}

} // namespace Sampler::MicMerging
