#include "QvBackend/Processing/Preloading/QvAudioFilePreload.h"

#include "ArchivePath.h"
#include "Backend/Console/Reporting.h"
#include "DriveTimeLimit.h"
#include "Drives.h"
#include "ModelingEngine.h"

namespace Sampler
{

QvAudioFilePreload::QvAudioFilePreload(ModelingEngine& instanceEngine, const PatchPreloadEntry& suggestion)
    : engine(&instanceEngine),
      file(suggestion.fileName),
      startFrame(static_cast<std::uint32_t>(suggestion.startFrame)),
      seconds(suggestion.seconds),
      trigger(suggestion.trigger),
      lastNoteInterval(suggestion.lastNoteInterval)
{
}

template <typename Step>
QvAudioFilePreload::Outcome QvAudioFilePreload::attempt(std::string_view problem, Step step) const
{
    // Give up soon if the drive doesn't respond. Otherwise, the samples on other drives would be loaded late. Threads
    // that remove the patch would have to wait too.
    const DriveTimeLimit timeLimit(std::chrono::seconds(2));
    auto outcome = Outcome::Done;
    const auto passOverLateDrive = [&]
    {
        try
        {
            step();
            if (timeLimit.hasGivenUp())
                outcome = Outcome::DriveDoesNotRespond;
        }
        catch (const std::exception&)
        {
            if (!timeLimit.hasGivenUp() && isDriveThereAtOnce(file))
                throw;
            outcome = Outcome::DriveDoesNotRespond;
        }
    };
    const auto text = std::string(problem) + " \nFilename: " + securefilesystem::showBackslashes(file);
    return runGuarded("Preloading error", text, passOverLateDrive) ? outcome : Outcome::Failed;
}

QvAudioFilePreload::Outcome
QvAudioFilePreload::parseArchive(std::shared_ptr<const SamplerDataReader::ArchiveIndex>& index) const
{
    return attempt("Failed to parse archive.",
                   [&]
                   {
                       SamplerDataReader reader(*engine->getDataReaderProvider());
                       reader.open(file);
                       index = SamplerDataReader::getArchiveIndex(file);
                   });
}

QvAudioFilePreload::Outcome
QvAudioFilePreload::execute(std::shared_lock<threading::WriterPrioritySharedLock> lookUpLock) const
{
    constexpr std::uint32_t flags = ModelingEngine::preloadDecoded | ModelingEngine::preloadAsynchronously;
    return attempt("Failed to preload audio file.",
                   [&] { engine->preloadAudioFileSection(file, startFrame, seconds, flags, std::move(lookUpLock)); });
}

bool QvAudioFilePreload::operator<(const QvAudioFilePreload& other) const
{
    return std::tie(archiveOffset, trigger, lastNoteInterval) <
           std::tie(other.archiveOffset, other.trigger, other.lastNoteInterval);
}

} // namespace Sampler
