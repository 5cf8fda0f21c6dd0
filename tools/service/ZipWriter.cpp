#include "ZipWriter.h"

#include <minizip/zip.h>

namespace service
{
namespace
{

/// Doesn't compress the file, because samples are already compressed.
bool addEntry(zipFile archive, const std::string& name, const std::string& bytes)
{
    const zip_fileinfo info{};
    return zipOpenNewFileInZip(archive, name.c_str(), &info, nullptr, 0, nullptr, 0, nullptr, 0, 0) == ZIP_OK &&
           zipWriteInFileInZip(archive, bytes.data(), static_cast<unsigned>(bytes.size())) == ZIP_OK &&
           zipCloseFileInZip(archive) == ZIP_OK;
}

} // namespace

void writeZip(const std::filesystem::path& path, const std::map<std::string, std::string>& entries)
{
    const auto unfinished = path.string() + ".new";
    const auto archive = zipOpen64(unfinished.c_str(), APPEND_STATUS_CREATE);
    bool isWritten = archive != nullptr;
    for (const auto& [name, bytes] : entries)
        isWritten = isWritten && addEntry(archive, name, bytes);
    if (zipClose(archive, nullptr) != ZIP_OK || !isWritten)
        throw std::runtime_error("Can't write " + path.string() + ".");
    std::filesystem::rename(unfinished, path);
}

} // namespace service
