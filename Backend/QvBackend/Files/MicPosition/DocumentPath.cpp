#include "QvBackend/Files/MicPosition/DocumentPath.h"

#include "ArchivePath.h"

namespace Sampler
{

std::string getDocumentPath(const std::string& fileOnDisk)
{
    using securefilesystem::metadataExtension;
    if (!fileOnDisk.ends_with(metadataExtension))
        return fileOnDisk;
    const auto name = fileOnDisk.substr(fileOnDisk.rfind('/') + 1);
    return fileOnDisk + "/" + name.substr(0, name.find(metadataExtension)) + ".qvmf";
}

} // namespace Sampler
