#include "QvBackend/Download/MovingStage/FolderSwap.h"

#include "ArchivePath.h"

#include <filesystem>
#include <vector>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

void moveEntry(const fs::path& from, const fs::path& to)
{
    std::error_code error;
    fs::rename(from, to, error);
    if (error)
        throw std::runtime_error("Cannot move " + from.string() + " to " + to.string() + ": " + error.message());
}

bool holdsSamples(const fs::directory_entry& entry)
{
    return entry.path().filename() == "Samples" ||
           (entry.path().extension() == securefilesystem::samplesExtension && entry.is_regular_file());
}

std::vector<fs::path> listSamples(const fs::path& folder)
{
    std::vector<fs::path> names;
    for (const auto& entry : fs::directory_iterator(folder))
        if (holdsSamples(entry))
            names.push_back(entry.path().filename());
    return names;
}

} // namespace

FolderSwap::FolderSwap(PackageFolders packageFolders, bool keepsSamples)
    : folders(std::move(packageFolders)), metadataOnly(keepsSamples)
{
}

void FolderSwap::restoreOldFolder()
{
    if (fs::exists(folders.old) && !fs::exists(folders.content))
        moveEntry(folders.old, folders.content);
}

bool FolderSwap::hasReplacedFolder() const
{
    return fs::exists(folders.content) && !fs::exists(folders.download);
}

void FolderSwap::replaceFolder()
{
    fs::create_directories(fs::path(folders.content).parent_path());
    if (fs::exists(folders.content))
        moveEntry(folders.content, folders.old);
    moveEntry(folders.download, folders.content);
}

void FolderSwap::carrySamplesOver()
{
    if (metadataOnly && fs::exists(folders.old))
        for (const auto& name : listSamples(folders.old))
            moveEntry(folders.old / name, folders.content / name);
}

void FolderSwap::undo()
{
    if (fs::exists(folders.old) && hasReplacedFolder())
    {
        // What "_old" still has under the same name came with the download.
        for (const auto& name : metadataOnly ? listSamples(folders.content) : std::vector<fs::path>())
            if (!fs::exists(folders.old / name))
                moveEntry(folders.content / name, folders.old / name);
        moveEntry(folders.content, folders.download);
    }
    restoreOldFolder();
}

} // namespace Sampler
