// One archive file, plain or in a container, opened and scanned by itself: no table and no "INDEX" is consulted.
#pragma once

#include "ArchiveIndex.h"
#include "SecureFileReadHelper.h"

#include <utility>

namespace securefilesystem
{

/// One thread at a time.
class SecureArchive
{
public:
    /// Throws FileAccessError or KeyError, which name the file. A plain archive opens with any key.
    SecureArchive(std::string archivePath, ByteView publicKey);

    /// The archive's path and its files. Both live as long as this object.
    std::pair<const std::string&, const archive::ArchiveIndex&> GetArchiveIndex() const { return {path, index}; }

    /// The bytes that the descriptors' offsets refer to.
    ByteSource& GetContent() { return *content; }

private:
    std::string path;
    std::shared_ptr<ByteSource> content;
    archive::ArchiveIndex index;
};

} // namespace securefilesystem
