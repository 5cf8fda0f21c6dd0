// Deletes the files of instruments. Imported instruments may be in any folder, together with other files of the user.
// So only files that certainly belong to the player are deleted.

#include "QvBackend/Library/Series/QvLibrarySeriesModel.h"

#include "DriveWork.h"
#include "Drives.h"
#include "QvBackend/Files/InstrumentReadLock.h"
#include "QvBackend/Files/MicPosition/DocumentPath.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/ContentDeletion.h"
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

void forgetOpenedArchives()
{
    MetadataFilesystem::Purge();
    StreamingFilesystem::Purge();
}

void deleteWithItsArchives(const std::string& file, const std::stop_token& stop)
{
    for (const auto& path : {file, siblingPath(file, metadataExtension), siblingPath(file, samplesExtension)})
        if (fs::is_regular_file(path) && !stop.stop_requested())
            fs::remove(path);
}

void tryDeleteIfEmpty(const fs::path& folder)
{
    // If the folder contains files, fs::remove() fails and doesn't delete anything.
    std::error_code ignored;
    if (fs::is_directory(fs::symlink_status(folder, ignored)))
        fs::remove(folder, ignored);
}

/// Runs the deletion on a separate thread, and returns its result. Throws an exception if the deletion fails, or if the
/// drive stops responding.
template <typename Deletion>
auto deleteOnDrive(const std::string& path, Deletion deletion)
{
    using Task = std::packaged_task<std::invoke_result_t<Deletion, const std::stop_token&>(const std::stop_token&)>;
    const auto task = std::make_shared<Task>(std::move(deletion));
    auto result = task->get_future();
    if (!DriveWork({path}, [task](const std::stop_token& stop) { (*task)(stop); }).finish())
        throw std::runtime_error(driveProblem);
    return result.get();
}

std::vector<std::string> listIds(const QvLibraryCollectionModel& collection)
{
    std::vector<std::string> ids;
    for (const auto& instrument : collection.instruments.snapshot())
        ids.push_back(instrument->id.get());
    return ids;
}

void tryDeleteWithParentIfEmpty(const fs::path& folder)
{
    tryDeleteIfEmpty(folder);
    tryDeleteIfEmpty(folder.parent_path());
}

void deletePosition(const std::string& filePath, bool isInOwnFolder, const std::stop_token& stop)
{
    const auto file = splitArchivePath(filePath).file;
    const auto folder = fs::path(file).parent_path();
    // Delete the whole folder only if it certainly belongs to this position. A symbolic link may lead to a folder with
    // other files of the user. And if the name of the folder ends in ".qvmeta", like that of an archive, the user may
    // have created the folder.
    if (isInOwnFolder && file == getFileOnDisk(filePath) && !fs::is_symlink(folder))
        QvBackendFileManager::deleteFolderRecursive(folder, stop);
    else
        deleteWithItsArchives(file, stop);
    tryDeleteWithParentIfEmpty(folder);
}

/// Returns the archives that couldn't be deleted.
std::vector<std::string> deleteArchives(const std::string& filePath, const std::stop_token& stop)
{
    const auto location = splitArchivePath(filePath);
    std::vector<std::string> refused;
    for (const auto extension : {metadataExtension, samplesExtension})
    {
        const auto file =
            location.entry.empty() ? location.file + std::string(extension) : siblingPath(location.file, extension);
        std::error_code failure;
        if (!stop.stop_requested())
            fs::remove(file, failure);
        if (failure)
            refused.push_back(file);
    }
    tryDeleteWithParentIfEmpty(fs::path(location.file).parent_path());
    return refused;
}

} // namespace

void throwIfInstalling(const QvLibraryCollectionModel& collection)
{
    if (const auto instrument = collection.instruments.find(std::mem_fn(&QvLibraryNode::isInstalling)))
        throw QvFileError("Unable to delete", "Unable to delete uninstalled instruments :" + instrument->title.get());
}

bool leavesSamplesOnDisk(const QvLibraryCollectionModel& collection)
{
    for (const auto& instrument : collection.instruments.snapshot())
        for (const auto& micPosition : instrument->micPositions.snapshot())
            if (isPlainFile(micPosition->filePath.get()) && !findVolumeOfOwnFolder(instrument->id.get(), *micPosition))
                return true;
    return false;
}

bool isPlainFile(const std::string& filePath)
{
    return !filePath.empty() && getFileOnDisk(filePath) == filePath;
}

std::vector<std::string> deleteMicPositionArchives(const std::string& filePath)
{
    if (filePath.empty())
        return {};
    forgetOpenedArchives();
    try
    {
        return deleteOnDrive(filePath,
                             [filePath](const std::stop_token& stop) { return deleteArchives(filePath, stop); });
    }
    catch (const std::exception&)
    {
        return {getFileOnDisk(filePath)};
    }
}

std::map<QvLibrarySeriesModel::MicPosition, std::string>
QvLibrarySeriesModel::deleteCollectionFromDisk(const Collection& collection, const std::stop_token& stop,
                                               const std::function<void(const std::string& file)>& onFile) const
{
    throwIfInstalling(*collection);
    const InstrumentWriteLock change(listIds(*collection), InstrumentWriteLock::unloadingTimeout);
    if (!change.isAllowed())
        throw QvFileError("Unable to delete", "An instrument of \"" + collection->title.get() +
                                                  "\" is in use. Remove it from all other players first.");
    forgetOpenedArchives();

    std::map<MicPosition, std::string> undeleted;
    for (const auto& instrument : collection->instruments.snapshot())
        for (const auto& micPosition : instrument->micPositions.snapshot())
        {
            const auto path = micPosition->filePath.get();
            if (path.empty())
                continue;
            if (onFile)
                onFile(getFileOnDisk(path));
            try
            {
                if (stop.stop_requested())
                    throw std::runtime_error("The deletion was cancelled.");
                const bool isInOwnFolder = findVolumeOfOwnFolder(instrument->id.get(), *micPosition).has_value();
                deleteOnDrive(path, [path, isInOwnFolder](const std::stop_token& isSilent)
                              { deletePosition(path, isInOwnFolder, isSilent); });
            }
            catch (const std::exception& refusal)
            {
                undeleted.emplace(micPosition, refusal.what());
            }
        }
    return undeleted;
}

} // namespace Sampler
