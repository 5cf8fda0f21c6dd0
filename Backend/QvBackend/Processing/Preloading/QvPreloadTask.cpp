#include "QvBackend/Processing/Preloading/QvPreloadTask.h"

#include "Backend/Console/Reporting.h"
#include "Drives.h"
#include "ModelingEngine.h"

namespace Sampler
{

QvPreloadTask::QvPreloadTask(std::shared_ptr<QvPatch> patchToPreload, ModelingEngine& instanceEngine, double seconds)
    : patch(std::move(patchToPreload)), engine(instanceEngine), preloadTime(seconds)
{
}

QvPreloadTask::~QvPreloadTask()
{
    if (isHeldUp())
        --heldUpTaskCount;
}

bool QvPreloadTask::tryExecute()
{
    bool madeProgress = false;
    if (!runGuarded("Preloading error", "Failed to preload the samples of an articulation.",
                    [&] { madeProgress = takeStep(); }))
        finish();
    return madeProgress;
}

void QvPreloadTask::abandon()
{
    const std::lock_guard lock(stageMutex);
    stage = Stage::Finished;
}

bool QvPreloadTask::takeStep()
{
    if (stage == Stage::PreloadFiles)
        return processPreloadFilesStage();
    if (busy.exchange(true))
        return false;

    // Read the stage again, because another worker may have completed it just before it set `busy` to false.
    const Stage current = stage;
    const bool madeProgress = (current == Stage::GeneratePreloads && processGeneratePreloadsStage()) ||
                              (current == Stage::ParseArchive && processParseArchiveStage());
    busy = false;
    return madeProgress;
}

bool QvPreloadTask::processGeneratePreloadsStage()
{
    advance(Stage::GeneratePreloads, PreloadStage::Generating);
    std::set<PatchPreloadEntry> suggestions;
    {
        const std::lock_guard writer(engine.getWriterPriorityLock());
        if (!isFinished() && patch->isDeployed())
            suggestions = patch->getSuggestedPreloads(preloadTime);
    }
    for (const PatchPreloadEntry& suggestion : suggestions)
        entries.emplace_back(engine, suggestion);
    // All samples of a patch are on the same drive, so it is enough to check the first file.
    hasSlowDrive = !entries.empty() && findDrive(entries.front().file) != nullptr;
    advance(Stage::ParseArchive, PreloadStage::Generating);
    return true;
}

bool QvPreloadTask::processParseArchiveStage()
{
    using enum QvAudioFilePreload::Outcome;
    std::shared_ptr<const SamplerDataReader::ArchiveIndex> index;
    const auto outcome = entries.empty() ? Failed : entries.front().parseArchive(index);
    pauseIfDriveIsMissing(outcome);
    if (outcome == Failed)
        finish();
    if (outcome != Done)
        return false;

    for (QvAudioFilePreload& entry : entries)
        if (const auto found = index->find(entry.file); found != index->end())
            entry.archiveOffset = static_cast<std::int32_t>(found->second.first);
    std::stable_sort(entries.begin(), entries.end());
    advance(Stage::PreloadFiles, PreloadStage::PreloadingFiles);
    return true;
}

bool QvPreloadTask::processPreloadFilesStage()
{
    const auto entry = takeEntry();
    if (!entry)
        return false;
    if (!preload(*entry))
    {
        finish();
        return false;
    }
    onEntryDone();
    return true;
}

std::optional<QvAudioFilePreload> QvPreloadTask::takeEntry()
{
    const std::lock_guard lock(entriesMutex);
    if (entries.empty())
        return std::nullopt;
    std::optional entry(std::move(entries.front()));
    entries.pop_front();
    ++entriesInFlight;
    return entry;
}

bool QvPreloadTask::preload(const QvAudioFilePreload& entry)
{
    std::shared_lock lookUpLock(engine.getWriterPriorityLock());
    if (isFinished() || !patch->isDeployed())
        return false;
    const auto outcome = entry.execute(std::move(lookUpLock));
    pauseIfDriveIsMissing(outcome);
    if (outcome == QvAudioFilePreload::Outcome::DriveDoesNotRespond)
    {
        const std::lock_guard lock(entriesMutex);
        entries.push_back(entry);
    }
    return true;
}

void QvPreloadTask::pauseIfDriveIsMissing(QvAudioFilePreload::Outcome outcome)
{
    // If many tasks wait for a drive, each of them tries less often. Otherwise the workers would do nothing else, and
    // never get to the samples on other drives.
    constexpr int triesPerSecond = 2000;
    const std::chrono::seconds pause(1 + heldUpTaskCount / triesPerSecond);
    const bool isMissing = outcome == QvAudioFilePreload::Outcome::DriveDoesNotRespond;
    const auto end = isMissing ? Clock::now() + pause : Clock::time_point::min();
    const bool wasHeldUp = pausedUntil.exchange(end) != Clock::time_point::min();
    heldUpTaskCount += int{isMissing} - int{wasHeldUp};
}

void QvPreloadTask::onEntryDone()
{
    // The task ends when all samples are in memory. An empty list isn't enough, because other workers may still be
    // loading the last samples.
    const std::lock_guard lock(entriesMutex);
    if (--entriesInFlight == 0 && entries.empty())
        finish();
}

void QvPreloadTask::advance(Stage next, PreloadStage shown)
{
    const std::lock_guard lock(stageMutex);
    if (isFinished())
        return;
    patch->preloadStage.set(shown);
    stage = next;
}

} // namespace Sampler
