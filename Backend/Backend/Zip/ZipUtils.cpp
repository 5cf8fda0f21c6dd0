#include "Backend/Zip/ZipUtils.h"

#include "Backend/Utilities/DiskSpace.h"
#include "Backend/Utilities/FileDescriptor.h"

#include "PathInside.h"

// Don't use minizip here. Debian's version reads wrong sizes from archives in the ZIP64 format, which is necessary for
// more than 4 GB. Many archives with samples are that large.
#include <zip.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <memory>
#include <source_location>

#include <fcntl.h>

namespace Sampler::ZipUtils
{
namespace
{

namespace fs = std::filesystem;

constexpr std::size_t longestName = 511;
constexpr std::size_t pieceSize = 8192;

class Extraction
{
public:
    Extraction(const std::string& archivePath, const std::string& destinationFolder, std::stop_token stopToken)
        : path(archivePath),
          destination(destinationFolder),
          stop(std::move(stopToken)),
          archive(zip_open(path.c_str(), ZIP_RDONLY, nullptr), zip_discard)
    {
        require(archive != nullptr, " not found or is not valid.");
    }

    void run()
    {
        requireSpace();
        forEachEntry([this](const Entry& entry) { extract(entry); });
    }

private:
    struct Entry
    {
        fs::path target; ///< Ends with a slash if the entry is a folder.
        std::uint64_t index;
        std::uint64_t size;
    };

    void require(bool condition, std::string_view problem,
                 std::source_location where = std::source_location::current()) const
    {
        if (!condition)
            throw UnzipError("UnzipError - Failed to unzip an archive.", path + std::string(problem), false, where);
    }

    void failReading(int errorCode) const { require(false, " error: " + std::to_string(-errorCode)); }

    void throwIfStopped() const { require(!stop.stop_requested(), " was not extracted completely."); }

    /// Throws an exception if there isn't enough free space, or if a name leads out of the destination folder.
    void requireSpace() const
    {
        std::uint64_t needed = 0, overwritten = 0;
        forEachEntry(
            [&](const Entry& entry)
            {
                std::error_code missing;
                const auto size = fs::file_size(entry.target, missing);
                require(!__builtin_add_overflow(needed, entry.size, &needed),
                        " is damaged: its files would be larger than any disk.");
                overwritten += missing ? 0 : std::min<std::uint64_t>(size, entry.size);
            });
        const auto problem = describeMissingSpace(fs::path(path).parent_path(), needed - overwritten);
        require(problem.empty(), " " + problem);
    }

    template <typename Visit>
    void forEachEntry(Visit visit) const
    {
        const auto count = static_cast<std::uint64_t>(zip_get_num_entries(archive.get(), 0));
        for (std::uint64_t index = 0; index < count; ++index)
        {
            throwIfStopped();
            visit(readEntry(index));
        }
    }

    Entry readEntry(std::uint64_t index) const
    {
        zip_stat_t info;
        const int result = zip_stat_index(archive.get(), index, ZIP_FL_ENC_RAW, &info);
        require(result == 0 && std::strlen(info.name) <= longestName, " could not read file info.");

        const std::string name = info.name;
        const auto target = securefilesystem::pathInside(destination, name);
        require(target.has_value(), " contains a file that would be written outside the destination folder: " + name);
        return {*target, index, info.size};
    }

    void extract(const Entry& entry)
    {
        const auto folder = entry.target.parent_path();
        if (!fs::exists(folder))
            require(fs::create_directories(folder) || fs::exists(folder),
                    " could not extract the directory from the archive.");
        if (entry.target.has_filename())
            extractFile(entry);
    }

    void extractFile(const Entry& entry)
    {
        const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> input(zip_fopen_index(archive.get(), entry.index, 0),
                                                                       zip_fclose);
        require(input != nullptr, " could not open file contained in archive.");
        FileDescriptor output(entry.target, O_WRONLY | O_CREAT | O_TRUNC);
        require(output.isOpen(), " could not open destination file.");

        std::uint64_t total = 0;
        std::array<char, pieceSize> piece;
        // Continue until zip_fread() returns 0, because only the last call compares the checksum.
        while (const auto count = zip_fread(input.get(), piece.data(), piece.size()))
        {
            if (count < 0)
                failReading(zip_error_code_zip(zip_file_get_error(input.get())));
            throwIfStopped();
            total += static_cast<std::uint64_t>(count);
            if (total > entry.size)
                break;
            if (!output.write({piece.data(), static_cast<std::size_t>(count)}))
                require(false, " could not write destination file: " + std::generic_category().message(errno));
        }
        if (total != entry.size)
            failReading(ZIP_ER_INCONS);
    }

    std::string path;
    fs::path destination;
    std::stop_token stop;
    std::unique_ptr<zip_t, decltype(&zip_discard)> archive;
};

} // namespace

void unzip(const std::string& archivePath, const std::string& destinationFolder, std::stop_token stop)
{
    Extraction(archivePath, destinationFolder, std::move(stop)).run();
}

} // namespace Sampler::ZipUtils
