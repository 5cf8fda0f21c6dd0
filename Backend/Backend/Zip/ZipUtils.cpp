#include "Backend/Zip/ZipUtils.h"

#include "PathInside.h"

#include <minizip/unzip.h>

#include <array>
#include <fstream>
#include <memory>
#include <source_location>

namespace Sampler::ZipUtils
{
namespace
{

namespace fs = std::filesystem;

constexpr std::size_t nameBufferSize = 512;
constexpr std::size_t pieceSize = 8192;

/// Minizip takes an archive without entries, which is nothing but its end record, for no archive.
bool isEmptyArchive(const std::string& path)
{
    const auto endRecord = "PK\5\6" + std::string(16, '\0');
    std::string start(endRecord.size(), '\0');
    return std::ifstream(path, std::ios::binary).read(start.data(), std::ssize(start)) && start == endRecord;
}

class Extraction
{
public:
    Extraction(const std::string& archivePath, const std::string& destinationFolder, std::stop_token stopToken)
        : path(archivePath),
          destination(destinationFolder),
          stop(std::move(stopToken)),
          archive(unzOpen64(path.c_str()), unzClose)
    {
        require(archive && unzGetGlobalInfo64(archive.get(), &summary) == UNZ_OK, " not found or is not valid.");
    }

    void run()
    {
        // Reading an entry checks its name.
        forEachEntry([](const Entry&) {});
        forEachEntry([this](const Entry& entry) { extract(entry); });
    }

private:
    struct Entry
    {
        fs::path target; ///< Ends with a separator for a folder.
        std::uint64_t size;
    };

    void require(bool condition, std::string_view problem,
                 std::source_location where = std::source_location::current()) const
    {
        if (!condition)
            throw UnzipError("Sampler/Backend/Source/Backend/Zip/ZipUtils", where.line(),
                             "UnzipError - Failed to unzip an archive.", path + std::string(problem));
    }

    void requireSuccess(int result) const
    {
        if (result < 0)
            require(false, " error: " + std::to_string(result));
    }

    void requireGoingOn() const { require(!stop.stop_requested(), " was not extracted to its end."); }

    template <typename Visit>
    void forEachEntry(Visit visit)
    {
        for (ZPOS64_T index = 0; index < summary.number_entry; ++index)
        {
            if (index == 0)
                require(unzGoToFirstFile(archive.get()) == UNZ_OK, " could not read file info.");
            else
                require(unzGoToNextFile(archive.get()) == UNZ_OK, " could not read next file in archive.");
            requireGoingOn();
            visit(readEntry());
        }
    }

    Entry readEntry() const
    {
        unz_file_info64 info;
        std::array<char, nameBufferSize> buffer;
        const int result =
            unzGetCurrentFileInfo64(archive.get(), &info, buffer.data(), buffer.size(), nullptr, 0, nullptr, 0);
        require(result == UNZ_OK && info.size_filename < buffer.size(), " could not read file info.");

        const std::string name(buffer.data(), info.size_filename);
        const auto target = securefilesystem::pathInside(destination, name);
        require(target.has_value(), " holds a file that lies outside the destination folder: " + name);
        return {*target, info.uncompressed_size};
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

    /// An entry that an error leaves open is closed with the archive.
    void extractFile(const Entry& entry)
    {
        require(unzOpenCurrentFile(archive.get()) == UNZ_OK, " could not open file contained in archive.");
        std::ofstream output(entry.target, std::ios::binary);
        require(output.is_open(), " could not open destination file.");

        std::uint64_t total = 0;
        std::array<char, pieceSize> piece;
        while (const int count = output ? unzReadCurrentFile(archive.get(), piece.data(), piece.size()) : 0)
        {
            requireSuccess(count);
            requireGoingOn();
            output.write(piece.data(), count);
            total += static_cast<std::uint64_t>(count);
        }
        output.close();
        require(output.good(), " could not write destination file.");

        // Closing compares the checksum, but only of an entry that was as long as it claimed.
        requireSuccess(total == entry.size ? unzCloseCurrentFile(archive.get()) : UNZ_BADZIPFILE);
    }

    std::string path;
    fs::path destination;
    std::stop_token stop;
    std::unique_ptr<void, decltype(&unzClose)> archive;
    unz_global_info64 summary{};
};

} // namespace

void unzip(const std::string& archivePath, const std::string& destinationFolder, std::stop_token stop)
{
    if (!isEmptyArchive(archivePath))
        Extraction(archivePath, destinationFolder, std::move(stop)).run();
}

} // namespace Sampler::ZipUtils
