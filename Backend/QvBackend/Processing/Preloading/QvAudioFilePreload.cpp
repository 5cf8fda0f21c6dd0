#include "QvBackend/Processing/Preloading/QvAudioFilePreload.h"

#include "ArchivePath.h"
#include "Backend/Console/Reporting.h"
#include "Drives.h"
#include "ModelingEngine.h"

namespace Sampler
{
namespace
{

/// False when the step has failed because the file's drive doesn't answer. Other failures are passed on.
template <typename Step>
bool tryWhileDriveAnswers(const std::string& file, Step step)
{
    try
    {
        step();
        return true;
    }
    catch (const std::exception&)
    {
        if (isDriveThereAtOnce(file))
            throw;
        return false;
    }
}

} // namespace

QvAudioFilePreload::QvAudioFilePreload(ModelingEngine& instanceEngine, const PatchPreloadEntry& suggestion)
    : engine(&instanceEngine),
      file(suggestion.fileName),
      startFrame(static_cast<std::uint32_t>(suggestion.startFrame)),
      seconds(suggestion.seconds),
      trigger(suggestion.trigger),
      lastNoteInterval(suggestion.lastNoteInterval)
{
}

bool QvAudioFilePreload::tryParseArchive() const
{
    const auto open = [this]
    {
        SamplerDataReader reader(*engine->getDataReaderProvider());
        reader.open(file);
        reader.close();
    };
    return runGuarded("Preloading error",
                      "Failed to parse archive. \nFilename: " + securefilesystem::showBackslashes(file),
                      [&] { tryWhileDriveAnswers(file, open); });
}

std::shared_ptr<const SamplerDataReader::ArchiveIndex> QvAudioFilePreload::getOffsetMap() const
{
    return SamplerDataReader::getArchiveIndex(file);
}

bool QvAudioFilePreload::execute(std::shared_lock<threading::WriterPrioritySharedLock> lookUpLock) const
{
    constexpr std::uint32_t flags = ModelingEngine::preloadDecoded | ModelingEngine::preloadAsynchronously;
    const auto preload = [&]
    { engine->preloadAudioFileSection(file, startFrame, seconds, flags, std::move(lookUpLock)); };
    bool isAnswered = true;
    runGuarded("Preloading error",
               "Failed to preload audio file. \nFilename: " + securefilesystem::showBackslashes(file),
               [&] { isAnswered = tryWhileDriveAnswers(file, preload); });
    return isAnswered;
}

bool QvAudioFilePreload::operator<(const QvAudioFilePreload& other) const
{
    return std::tie(archiveOffset, trigger, lastNoteInterval) <
           std::tie(other.archiveOffset, other.trigger, other.lastNoteInterval);
}

} // namespace Sampler
