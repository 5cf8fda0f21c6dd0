#include "QvBackend/Processing/Merging/MergeLockFile.h"

#include "Backend/Strings/StringUtils.h"
#include "Backend/Utilities/FileDescriptor.h"
#include "Backend/Utilities/FolderLock.h"
#include "Drives.h"
#include "QvBackend/Files/QvBackendFileManager.h"

#include "ArchivePath.h"

#include <fstream>
#include <system_error>

#include <fcntl.h>

namespace Sampler::MicMerging
{
namespace
{

namespace fs = std::filesystem;

/// The names of lock files and working folders begin with this text. The name of a new microphone position can't
/// contain a dot, so its folder can't be mistaken for a working folder.
constexpr auto prefix = ".merging-";

fs::path makeLockFilePath()
{
    return QvBackendFileManager::getApplicationDataFilePath(prefix + StringUtils::generateUUID());
}

std::unique_ptr<FileDescriptor> writeLockFile(const fs::path& path, const fs::path& newPositionFolder)
{
    // Lock the folder. Otherwise, another process could find and lock the new file before this process does.
    const FolderLock turn(path.parent_path());
    auto file = std::make_unique<FileDescriptor>(path, O_RDWR | O_CREAT | O_EXCL);
    if (!file->isOpen() || !file->tryLock() || !file->write(newPositionFolder.native()) || !file->flush())
    {
        const std::system_error failure(errno, std::generic_category(), "Can't write " + path.string());
        std::error_code ignored;
        fs::remove(path, ignored);
        throw failure;
    }
    return file;
}

/// Opens and locks the lock file `note` if the process that ran the merge was killed. Returns null if the merge is
/// still running or has just ended.
std::unique_ptr<FileDescriptor> takeOver(const fs::path& note)
{
    const FolderLock turn(note.parent_path());
    auto file = std::make_unique<FileDescriptor>(note, O_RDWR);
    return file->isOpen() && file->tryLock() ? std::move(file) : nullptr;
}

/// Deletes the archives in the folder, and then the folder if it is empty. Other files stay, because the user may have
/// added them.
void removePosition(const fs::path& folder)
{
    for (const auto& entry : fs::directory_iterator(folder))
        if (const auto extension = entry.path().extension();
            extension == securefilesystem::samplesExtension || extension == securefilesystem::metadataExtension)
            fs::remove(entry);
    if (fs::is_empty(folder))
        fs::remove(folder);
}

void removeLeftoverOf(const fs::path& note, const IsListed& isListed)
{
    const auto abandoned = takeOver(note);
    if (!abandoned)
        return;

    std::ifstream text(note);
    const fs::path newPositionFolder = std::string(std::istreambuf_iterator<char>(text), {});
    const auto parent = newPositionFolder.parent_path();
    if (!parent.empty() && (!isDriveThere(parent) || !fs::exists(parent)))
        return;

    // If the working folder doesn't exist any more, the merge had already moved the finished files to the folder of the
    // new position. Delete them only if the position isn't listed in the library.
    const bool wasWorking = !parent.empty() && fs::remove_all(parent / note.filename()) > 0;
    if (!wasWorking && fs::is_directory(newPositionFolder) && !isListed(newPositionFolder))
        removePosition(newPositionFolder);
    fs::remove(note);
}

} // namespace

MergeLockFile::MergeLockFile(const fs::path& newPositionFolder)
    : path(makeLockFilePath()),
      workingFolder(newPositionFolder.parent_path() / path.filename()),
      file(writeLockFile(path, newPositionFolder))
{
}

MergeLockFile::~MergeLockFile()
{
    std::error_code ignoredError;
    fs::remove(path, ignoredError);
}

void removeLeftovers(const IsListed& isListed) noexcept
{
    std::error_code unreadable;
    const fs::path folder = QvBackendFileManager::getApplicationDataDirectoryPath();
    for (fs::directory_iterator entry(folder, unreadable), end; entry != end; entry.increment(unreadable))
        if (entry->path().filename().native().starts_with(prefix))
            try
            {
                removeLeftoverOf(entry->path(), isListed);
            }
            catch (const std::exception&)
            {
                // The lock file stays, so that the next call of removeLeftovers() tries again.
            }
}

} // namespace Sampler::MicMerging
