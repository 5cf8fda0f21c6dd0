#include "Backend/JSON/JSONFile.h"

#include "Backend/JSON/JSONText.h"
#include "Backend/Utilities/FileDescriptor.h"
#include "Backend/Utilities/FolderLock.h"

#include <cstdio>
#include <filesystem>
#include <fstream>

#include <fcntl.h>
#include <unistd.h>

namespace Sampler
{

void JSONFile::setFilePath(const std::string& path)
{
    if (path == filePath)
        return;
    filePath = path;
    filePathChanged.notify();
}

bool JSONFile::load()
{
    // A pipe or a device may never come to an end. It counts as a missing file.
    std::ifstream stream;
    if (std::error_code error; std::filesystem::is_regular_file(filePath, error))
        stream.open(filePath, std::ios::binary);
    return loadData(stream);
}

bool JSONFile::load(const std::string& path)
{
    filePath = path;
    return load();
}

bool JSONFile::save()
{
    const JSONTree& root = *getTreeAtPath("", OnPathNotFound::THROW_ERROR);
    if (filePath.empty() || !checkFitsJSON(root))
        return false;

    // Every process saves the console's and the devices' settings: none may rename what another has half written.
    const FolderLock turn(std::filesystem::path(filePath).parent_path());

    // A leftover is not reused: it would keep its permissions.
    const auto newPath = filePath + ".new";
    ::unlink(newPath.c_str());

    FileDescriptor newFile(newPath, O_WRONLY | O_CREAT | O_EXCL, getPermissions());
    bool isWritten = newFile.isOpen();
    writeJSONText(root, true, [&](std::string_view portion) { isWritten = isWritten && newFile.write(portion); });
    if (!isWritten || !newFile.flush() || std::rename(newPath.c_str(), filePath.c_str()) != 0)
        return false;

    ::unlink((filePath + ".old").c_str());
    return true;
}

bool JSONFile::save(const std::string& path)
{
    filePath = path;
    return save();
}

} // namespace Sampler
