// Opens a single archive, which may be inside an encrypted container. Creates the index by reading through the archive,
// without using any cached data or "INDEX" file.
#pragma once

#include "ArchiveIndex.h"
#include "SecureFileReadHelper.h"

#include <utility>

namespace securefilesystem
{

/// Not thread-safe.
class SecureArchive
{
public:
    /// Throws `FileAccessError` or `KeyError`, with the path in the message. `publicKey` is only used if the archive is
    /// inside an encrypted container.
    SecureArchive(std::string archivePath, ByteView publicKey);

    /// Returns the path of the archive and the index of its files. Both are valid as long as this object exists.
    std::pair<const std::string&, const archive::ArchiveIndex&> GetArchiveIndex() const { return {path, index}; }

    /// Returns the content of the archive. The offsets in the index refer to this content.
    ByteSource& GetContent() { return *content; }

private:
    std::string path;
    std::shared_ptr<ByteSource> content;
    archive::ArchiveIndex index;
};

} // namespace securefilesystem
