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

/// A name that no user gives to a file. It has room wherever the target's has.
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

    // A pipe or a device may never come to an end. It counts as a missing file, and so does one whose drive is off.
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
    saveError = checkFitsJSON(root) ? replaceFile(root, stop) : "The document holds what JSON cannot.";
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

    // Every process saves the console's and the devices' settings: none may rename what another has half written.
    const FolderLock turn(target.parent_path());

    // A rename heeds only the folder's permissions.
    if (::access(target.c_str(), W_OK) != 0 && (errno != ENOENT || target.empty()))
        return getReason();
    struct stat former = {};
    const bool replaces = ::stat(target.c_str(), &former) == 0;
    const unsigned permissions = isPrivate() ? 0600 : replaces ? former.st_mode & 0777 : 0666;

    // A leftover is not reused: it would keep its permissions.
    const auto newPath = (target.parent_path() / getHiddenName(target.filename())).string();
    ::unlink(newPath.c_str());

    FileDescriptor newFile(newPath, O_WRONLY | O_CREAT | O_EXCL, permissions);
    if (newFile.isOpen() && replaces)
        newFile.setAccess(former.st_uid, former.st_gid, permissions);

    bool isWritten = newFile.isOpen();
    writeJSONText(root, true, [&](std::string_view portion) { isWritten = isWritten && newFile.write(portion); });
    const bool isWhole = isWritten && newFile.flush();
    // The next save may write to the same place by now.
    if (stop.stop_requested())
        return driveProblem;
    if (!isWhole || std::rename(newPath.c_str(), target.c_str()) != 0)
    {
        auto reason = getReason();
        // On a full disk its space is needed.
        ::unlink(newPath.c_str());
        return reason;
    }

    try
    {
        // Until then a power cut would bring the former file back.
        flushNames(target.parent_path());
        return {};
    }
    catch (const std::system_error& error)
    {
        return error.code().message();
    }
}

} // namespace Sampler
