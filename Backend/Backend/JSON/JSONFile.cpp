#include "Backend/JSON/JSONFile.h"

#include "Backend/JSON/JSONText.h"
#include "Backend/Utilities/DiskWriter.h"
#include "Backend/Utilities/FileDescriptor.h"
#include "Backend/Utilities/Flushing.h"
#include "Backend/Utilities/FolderLock.h"
#include "Backend/Utilities/Links.h"
#include "Drives.h"

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <system_error>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Sampler
{
namespace
{

/// Returns the name of the temporary file that save() writes before it replaces the real file. The prefix prevents
/// conflicts with the user's files. If the name is long, it is replaced with a hash, because file systems limit the
/// length of names.
std::string getHiddenName(const std::string& name)
{
    constexpr std::size_t longest = 100;
    return ".saving-" + (name.size() <= longest ? name : std::to_string(std::hash<std::string>()(name)));
}

} // namespace

void JSONFile::setFilePath(const std::string& path)
{
    if (path == filePath)
        return;
    filePath = path;
    filePathChanged.notify();
}

bool JSONFile::load()
{
    DiskWriter::finish(filePath);

    // Only read normal files, because reading from a pipe or a device may never end. Everything else is treated like a
    // missing file.
    std::ifstream stream;
    if (std::error_code error; isDriveThere(filePath) && std::filesystem::is_regular_file(filePath, error))
        stream.open(filePath, std::ios::binary);
    return loadData(stream);
}

bool JSONFile::load(const std::string& path)
{
    filePath = path;
    return load();
}

bool JSONFile::save(const std::stop_token& stop)
{
    const JSONTree& root = *getTreeAtPath("", OnPathNotFound::THROW_ERROR);
    saveError = checkFitsJSON(root) ? replaceFile(root, stop) : "The data can't be written as JSON.";
    return saveError.empty();
}

bool JSONFile::save(const std::string& path, const std::stop_token& stop)
{
    filePath = path;
    return save(stop);
}

std::string JSONFile::replaceFile(const JSONTree& root, const std::stop_token& stop) const
{
    if (!isDriveThere(filePath))
        return driveProblem;

    const auto getReason = [] { return std::generic_category().message(errno); };
    const auto target = followLinks(filePath);

    // Several processes save the settings of the console and the audio devices. With this lock, no process can rename a
    // temporary file that another process is still writing.
    const FolderLock turn(target.parent_path());

    // Check whether the file itself is write-protected, because renaming ignores this. It only requires the permission
    // to write to the folder.
    if (::access(target.c_str(), W_OK) != 0 && (errno != ENOENT || target.empty()))
        return getReason();
    struct stat former = {};
    const bool replaces = ::stat(target.c_str(), &former) == 0;
    const unsigned permissions = isPrivate() ? 0600 : replaces ? former.st_mode & 0777 : 0666;

    // Delete the temporary file of a save that was interrupted. If it was reused, it would keep its old permissions.
    const auto newPath = (target.parent_path() / getHiddenName(target.filename())).string();
    ::unlink(newPath.c_str());

    FileDescriptor newFile(newPath, O_WRONLY | O_CREAT | O_EXCL, permissions);
    if (newFile.isOpen() && replaces)
        newFile.setAccess(former.st_uid, former.st_gid, permissions);

    bool isWritten = newFile.isOpen();
    writeJSONText(root, true, [&](std::string_view portion) { isWritten = isWritten && newFile.write(portion); });
    const bool isWhole = isWritten && newFile.flush();
    // If a stop was requested, the caller may already be saving this file again. So don't touch the files any more.
    if (stop.stop_requested())
        return driveProblem;
    if (!isWhole || std::rename(newPath.c_str(), target.c_str()) != 0)
    {
        auto reason = getReason();
        // Delete the incomplete file, because it may take up the last space on a full disk.
        ::unlink(newPath.c_str());
        return reason;
    }

    try
    {
        // Flush the folder too. Otherwise, the old file could reappear after a power cut.
        flushFolderEntries(target.parent_path());
        return {};
    }
    catch (const std::system_error& error)
    {
        return error.code().message();
    }
}

} // namespace Sampler
