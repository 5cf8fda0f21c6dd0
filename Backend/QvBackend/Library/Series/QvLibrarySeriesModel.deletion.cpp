// Deleting content. It may have been imported from any folder, so only what is known to be the player's goes.

#include "QvBackend/Library/Series/QvLibrarySeriesModel.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/OwnFolder.h"

#include "ArchivePath.h"
#include "SecureFilesystem.h"

#include <filesystem>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;
using namespace securefilesystem;

constexpr auto SOURCE_FILE = "Sampler/Backend/Source/QvBackend/Library/Series/QvLibrarySeriesModel";

void checkAndRelease(const QvLibraryInstrumentModel& instrument)
{
    if (instrument.isInstalling())
        throw QvFileError(SOURCE_FILE, __LINE__, "Unable to delete",
                          "Unable to delete uninstalled instruments :" + instrument.title.get());

    if (instrument.getInstallationStatus() == QvLibraryInstallationStatus::IMPORTED &&
        instrument.getInstrumentDefinition())
    {
        MetadataFilesystem::Purge();
        StreamingFilesystem::Purge();
    }
}

void deleteWithItsArchives(const std::string& file)
{
    for (const auto& path : {file, siblingPath(file, metadataExtension), siblingPath(file, samplesExtension)})
        if (fs::is_regular_file(path))
            fs::remove(path);
}

void tryDeleteIfEmpty(const fs::path& folder)
{
    // The system refuses a folder that has entries.
    std::error_code ignored;
    if (fs::is_directory(fs::symlink_status(folder, ignored)))
        fs::remove(folder, ignored);
}

} // namespace

void QvLibrarySeriesModel::deleteCollectionFromDisk(const Collection& collection) const
{
    const auto instruments = collection->instruments.snapshot();
    for (const auto& instrument : instruments)
        checkAndRelease(*instrument);

    std::vector<fs::path> folders;
    for (const auto& instrument : instruments)
        for (const auto& micPosition : instrument->micPositions.snapshot())
        {
            if (micPosition->filePath.equals(""))
                continue;
            const auto file = splitArchivePath(micPosition->filePath.get()).file;
            folders.push_back(fs::path(file).parent_path());
            if (findVolumeOfOwnFolder(instrument->id.get(), *micPosition))
                QvBackendFileManager::deleteParentFolderRecursive(file);
            else
                deleteWithItsArchives(file);
        }

    for (const auto& folder : folders)
    {
        tryDeleteIfEmpty(folder);
        tryDeleteIfEmpty(folder.parent_path());
    }
}

} // namespace Sampler
