#include "SecureArchive.h"

#include "FileSources.h"

namespace securefilesystem
{

SecureArchive::SecureArchive(std::string archivePath, ByteView publicKey)
    : path(std::move(archivePath)), content(std::make_shared<Sampler::QvMFStreamFileReader>(path))
{
    const auto scan = [&]
    {
        if (container::IsContainer(*content))
            content = std::make_shared<container::SecureFileReadHelper>(content, publicKey);
        return archive::ScanArchive(*content);
    };
    index = NamingPathInErrors(path, scan);
}

} // namespace securefilesystem
