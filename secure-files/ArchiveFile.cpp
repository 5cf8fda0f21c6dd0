#include "ArchiveFile.h"

namespace securefilesystem
{
namespace
{

void requireGood(const std::ofstream& stream, const std::filesystem::path& path)
{
    if (!stream)
        throw WriteError("Can't write " + path.string() + ".");
}

std::ofstream create(const std::filesystem::path& path)
{
    std::error_code ignoredDirectoryError;
    std::filesystem::create_directories(path.parent_path(), ignoredDirectoryError);
    std::ofstream stream(path, std::ios::binary);
    requireGood(stream, path);
    return stream;
}

} // namespace

ArchiveFile::ArchiveFile(const std::filesystem::path& filePath, ByteView privateKey)
    : path(filePath),
      stream(create(path)),
      sealed(privateKey.empty() ? nullptr : std::make_unique<container::SecureFileWriteHelper>(stream, privateKey)),
      writer(sealed ? archive::ArchiveWriter::MakeFromWriterClass(*sealed, true)
                    : archive::ArchiveWriter::MakeFromOutputStream(stream, true))
{
}

void ArchiveFile::Finish()
{
    writer.Finish();
    stream.close();
    requireGood(stream, path);
}

} // namespace securefilesystem
