#include "QvBackend/Files/QvBackendFileManager.h"

#include "Backend/Strings/StringUtils.h"
#include "Backend/Utilities/FileDescriptor.h"
#include "QvBackend/QvBackendConstants.h"

#include "ArchivePath.h"

#include <boost/filesystem/operations.hpp>

#include <filesystem>
#include <fstream>
#include <sstream>

namespace Sampler
{
namespace
{

namespace fs = boost::filesystem;
using namespace QvBackendConstants::Files;
using StringUtils::appendPath;
using StringUtils::expandEnvironmentVariables;

std::string parentOrEmpty(const std::string& path)
{
    return fs::path(path).parent_path().string();
}

} // namespace

std::string QvBackendFileManager::getApplicationDataDirectoryPath()
{
    return expandEnvironmentVariables(APPLICATION_DATA_DIRPATH);
}

void QvBackendFileManager::ensureApplicationDataDirectoryExists()
{
    createDirectoryIfNotExists(getApplicationDataDirectoryPath());
}

std::string QvBackendFileManager::getApplicationDataFilePath(const std::string& name)
{
    return appendPath(getApplicationDataDirectoryPath(), name);
}

std::string QvBackendFileManager::findFreeDataFilePath(const std::string& name, const std::string& extension)
{
    const auto stem = getApplicationDataFilePath(name + " " + StringUtils::getTimeStamp());
    auto path = stem + extension;
    for (int number = 2; fs::exists(path); ++number)
        path = StringUtils::concat(stem, " ", number, extension);
    return path;
}

std::string QvBackendFileManager::getSyncFilePath()
{
    return getApplicationDataFilePath(SYNC_FILENAME);
}

std::string QvBackendFileManager::getLibraryFilePath()
{
    return getApplicationDataFilePath(LIBRARY_FILENAME);
}

std::string QvBackendFileManager::getConsoleFilePath()
{
    return getApplicationDataFilePath(CONSOLE_FILENAME);
}

std::string QvBackendFileManager::getApplicationFilePath()
{
    return getApplicationDataFilePath(APPLICATION_FILENAME);
}

std::string QvBackendFileManager::getUserContextFilePath()
{
    return getApplicationDataFilePath(USER_CONTEXT_FILENAME);
}

std::string QvBackendFileManager::getIndexDBFilePath()
{
    return getApplicationDataFilePath(INDEX_DB_FILENAME);
}

QvContentDeliveryVolumes QvBackendFileManager::getContentDeliveryVolumes()
{
    std::ifstream mountInfo("/proc/self/mountinfo");
    return findContentDeliveryVolumes(mountInfo);
}

std::string QvBackendFileManager::getSystemVolumeBaseDirPath()
{
    return expandEnvironmentVariables(SYSTEM_DRIVE_CONTENT_BASEPATH);
}

std::string QvBackendFileManager::getExtraVolumeBaseDirPath(const std::string& mountPath)
{
    return appendPath(mountPath, EXTRA_DRIVE_CONTENT_RELPATH);
}

std::string QvBackendFileManager::getDownloadDirPath(const std::string& base, const std::string& first,
                                                     const std::string& second)
{
    return appendBelow(appendPath(base, DOWNLOAD_DIRECTORY_RELPATH), appendPath(first, second));
}

std::string QvBackendFileManager::getContentDirPath(const std::string& base, const std::string& first,
                                                    const std::string& second)
{
    return appendBelow(appendPath(base, CONTENT_DIRECTORY_RELPATH), appendPath(first, second));
}

std::string QvBackendFileManager::getThumbnailFilePath(const std::string& name)
{
    return appendBelow(appendPath(getSystemVolumeBaseDirPath(), THUMBNAILS_DIRECTORY_RELPATH), name + ".png");
}

std::string QvBackendFileManager::appendBelow(const std::string& folder, const std::string& relativePath)
{
    // Reject paths that lead out of the folder. Also reject zero bytes, because the system would ignore everything
    // after them.
    const auto steps = std::filesystem::path("./" + relativePath).lexically_normal();
    if (steps == "." || *steps.begin() == ".." || relativePath.find('\0') != std::string::npos)
        throw QvFileError("Cannot build content path.", "'" + relativePath + "' is outside the folder " + folder + ".");
    return appendPath(folder, relativePath);
}

std::string QvBackendFileManager::getContentFilePath(const std::string& file, const std::string& first,
                                                     const std::string& second)
{
    using securefilesystem::withSlashes;
    return (fs::path(file).parent_path() / withSlashes(first) / withSlashes(second)).string();
}

std::string QvBackendFileManager::getContentFolderPath(const std::string& file, const std::string& name)
{
    return (fs::path(file).parent_path() / name).string();
}

bool QvBackendFileManager::fileExists(const std::string& path)
{
    return isReadable(path);
}

bool QvBackendFileManager::folderExists(const std::string& path)
{
    return fs::exists(path);
}

void QvBackendFileManager::createDirectoryIfNotExists(const std::string& path)
{
    if (fs::exists(path))
        return;

    const auto parent = parentOrEmpty(path);
    if (parent.empty())
        throw QvFileError("Cannot create directory path.", "Root path was reached.");

    createDirectoryIfNotExists(parent);
    fs::create_directory(path);
}

void QvBackendFileManager::createDirectoryOfFileIfNotExists(const std::string& file)
{
    const auto folder = parentOrEmpty(file);
    if (!fs::exists(folder) && parentOrEmpty(folder).empty())
        throw QvFileError("Cannot create directory path of file.", "Root path was reached.");

    createDirectoryIfNotExists(folder);
}

void QvBackendFileManager::removeFileIfExists(const std::string& path)
{
    if (fileExists(path))
        fs::remove(path);
}

void QvBackendFileManager::deleteFolderRecursive(const std::string& path, const std::stop_token& stop)
{
    if (fs::is_directory(fs::symlink_status(path)))
        for (fs::directory_iterator entry(path), end; entry != end && !stop.stop_requested(); ++entry)
            deleteFolderRecursive(entry->path().string(), stop);
    if (!stop.stop_requested())
        fs::remove(path);
}

void QvBackendFileManager::deleteFolderIfEmpty(const std::string& path)
{
    if (fs::exists(path) && fs::is_empty(path))
        fs::remove(path);
}

std::string QvBackendFileManager::getParentPath(const std::string& path)
{
    auto parent = parentOrEmpty(path);
    if (parent.empty())
        throw QvFileError("Cannot get parent path.", "Root path was reached.");
    return parent;
}

std::string QvBackendFileManager::getFilename(const std::string& path)
{
    return path.substr(path.find_last_of("/\\") + 1);
}

std::string QvBackendFileManager::getExtension(const std::string& path)
{
    return path.substr(path.rfind('.') + 1);
}

std::string QvBackendFileManager::getFilePermissions(const std::string& path)
{
    std::ostringstream digits;
    digits << std::oct << static_cast<int>(fs::status(path).permissions());
    return digits.str();
}

std::string QvBackendFileManager::ensureProperExtension(const std::string& path, const std::string& extension)
{
    const auto last = path.find_last_of("./");
    return last != std::string::npos && path[last] == '.' ? path : path + "." + extension;
}

} // namespace Sampler
