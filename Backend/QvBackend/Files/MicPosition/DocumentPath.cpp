/*
 * Converts between document paths and disk paths by their text alone; only the last function asks
 * the file system.
 */
#include "QvBackend/Files/MicPosition/DocumentPath.h"

#include "Drives.h"

#include "ArchivePath.h"

#include <filesystem>

namespace Sampler
{

std::string getDocumentPath(const std::string& fileOnDisk)
{
    using securefilesystem::metadataExtension;
    if (!fileOnDisk.ends_with(metadataExtension))
        return fileOnDisk;
    const auto name = fileOnDisk.substr(fileOnDisk.rfind('/') + 1);
    // "/x/A.qvmeta" gives "/x/A.qvmeta/A.qvmf".
    return fileOnDisk + "/" + name.substr(0, name.find(metadataExtension)) + ".qvmf";
}

std::string getFileOnDisk(const std::string& documentPath)
{
    const auto folder = documentPath.substr(0, documentPath.rfind('/'));
    return folder.ends_with(securefilesystem::metadataExtension) ? folder : documentPath;
}

bool isOnDisk(const std::string& documentPath)
{
    const auto file = getFileOnDisk(documentPath);
    std::error_code unreadable;
    // The drive is checked first, because a query to one that doesn't respond could block.
    return isDriveThere(file) && std::filesystem::is_regular_file(file, unreadable);
}

} // namespace Sampler
