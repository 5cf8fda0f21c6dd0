/*
 * Swaps a new version of a folder in for the installed one by renaming, and copies where a rename
 * would cross devices. The folders themselves are the record of progress: `download` means that
 * staging isn't finished, `incoming` without it that the new version waits for its place, and
 * `old` that the previous version is set aside. So the order of renames, flushes and deletions
 * matters, because a later run continues from what it finds. stageDownload() comes before
 * replaceFolder().
 */
#include "QvBackend/Download/MovingStage/FolderSwap.h"

#include "Backend/Utilities/FileDescriptor.h"
#include "Backend/Utilities/Flushing.h"

#include "ArchivePath.h"

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <vector>

#include <fcntl.h>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

constexpr std::size_t copiedPieceSize = 1024 * 1024;

void throwFailedMove(const fs::path& from, const fs::path& to, const std::error_code& error)
{
    throw std::runtime_error("Cannot move " + from.string() + " to " + to.string() + ": " + error.message());
}

void moveEntry(const fs::path& from, const fs::path& to)
{
    std::error_code error;
    fs::rename(from, to, error);
    if (error)
        throwFailedMove(from, to, error);
}

/// Use this instead of `std::filesystem::copy_file`, which can't be interrupted by a stop request.
void copyFile(const fs::path& from, const fs::path& to, const std::stop_token& stop)
{
    std::ifstream input(from, std::ios::binary);
    FileDescriptor output(to, O_WRONLY | O_CREAT | O_TRUNC);
    bool isWritten = output.isOpen();
    std::vector<char> piece(copiedPieceSize);
    // The last read is usually short and sets the fail bit, so the loop goes by the count: a file
    // of 2.5 MiB gives pieces of 1, 1 and 0.5 MiB, then 0 ends it. A stop request ends it without
    // an exception and leaves a truncated file.
    while (isWritten && !stop.stop_requested() && (input.read(piece.data(), std::ssize(piece)), input.gcount() > 0))
        isWritten = output.write({piece.data(), static_cast<std::size_t>(input.gcount())});
    if (!isWritten || !input.is_open() || input.bad())
        throwFailedMove(from, to, {errno, std::generic_category()});
}

void copyFolder(const fs::path& from, const fs::path& to, const std::stop_token& stop)
{
    fs::create_directory(to);
    for (const auto& entry : fs::recursive_directory_iterator(from))
    {
        const auto target = to / entry.path().lexically_relative(from);
        // Test for links first, because is_directory() follows them. Otherwise a linked folder
        // would become an empty one, as the iterator doesn't descend into links.
        if (entry.is_symlink())
            fs::copy_symlink(entry, target);
        else if (entry.is_directory())
            fs::create_directory(target);
        else
            copyFile(entry.path(), target, stop);
        if (stop.stop_requested())
            return;
    }
}

// Entries that exist in both places stay in `from`. If `to` has only Samples/b.wav, and `from` has
// a.qvarc, Samples/a.wav and Samples/b.wav, then a.qvarc is moved, and within Samples only a.wav.
void moveMissingEntries(const fs::path& from, const fs::path& to)
{
    // Links aren't followed here. A broken link in `to` counts as existing, so it isn't
    // overwritten, and files behind a linked folder stay where they are.
    if (!fs::exists(fs::symlink_status(to)))
        moveEntry(from, to);
    else if (fs::is_directory(fs::symlink_status(from)))
        for (const auto& entry : fs::directory_iterator(from))
            moveMissingEntries(entry, to / entry.path().filename());
}

bool containsSamples(const fs::directory_entry& entry)
{
    return entry.path().filename() == "Samples" ||
           (entry.path().extension() == securefilesystem::samplesExtension && entry.is_regular_file());
}

std::vector<fs::path> listSamples(const fs::path& folder)
{
    std::vector<fs::path> names;
    for (const auto& entry : fs::directory_iterator(folder))
        if (containsSamples(entry))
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
    // True if the new version is staged but not in place yet. An existing `content` is then still
    // the old version, possibly partly deleted, and can be completed from `old`. Without
    // `incoming`, it may be the new version, and merging old files into it would mix the two.
    const bool isBeingReplaced = fs::exists(folders.incoming) && !fs::exists(folders.download);
    if (!fs::exists(folders.old) || (fs::exists(folders.content) && !isBeingReplaced))
        return;
    moveMissingEntries(folders.old, folders.content);
    fs::remove_all(folders.old);
}

bool FolderSwap::willReplaceFolder() const
{
    std::error_code unreadable;
    return fs::exists(folders.content, unreadable) &&
           (fs::exists(folders.download, unreadable) || fs::exists(folders.incoming, unreadable));
}

bool FolderSwap::hasReplacedFolder() const
{
    return fs::exists(folders.content) && !willReplaceFolder();
}

void FolderSwap::stageDownload(const std::stop_token& stop)
{
    // If the download folder still exists, the "_new" folder may be an incomplete copy from an earlier run. So delete
    // it and start again.
    if (fs::exists(folders.download))
    {
        fs::remove_all(folders.incoming);
        // Later, the installed folder is renamed to "_old". So delete any "_old" folder that an earlier run has left.
        fs::remove_all(folders.old);
        fs::create_directories(fs::path(folders.content).parent_path());

        std::error_code error;
        fs::rename(folders.download, folders.incoming, error);
        if (error == std::errc::cross_device_link)
        {
            copyFolder(folders.download, folders.incoming, stop);
            flushTree(folders.incoming, [&] { return stop.stop_requested(); });
            if (stop.stop_requested())
                return;
            flushFolderEntries(fs::path(folders.incoming).parent_path());
            // This rename marks the copy as complete, because later runs stage again only while
            // `download` exists. So it has to come after the flushes.
            moveEntry(folders.download, folders.copied);
        }
        else if (error)
        {
            throwFailedMove(folders.download, folders.incoming, error);
        }
    }
    fs::remove_all(folders.copied);
}

bool FolderSwap::replaceFolder(const std::stop_token& stop)
{
    if (fs::exists(folders.incoming))
    {
        if (fs::exists(folders.content) && !moveOldFolderAside(stop))
            return false;
        moveEntry(folders.incoming, folders.content);
    }
    keepOldSamples();
    return true;
}

bool FolderSwap::moveOldFolderAside(const std::stop_token& stop)
{
    std::error_code error;
    fs::rename(folders.content, folders.old, error);
    if (error && error != std::errc::cross_device_link)
        throwFailedMove(folders.content, folders.old, error);
    if (!error)
        return true;

    copyFolder(folders.content, folders.old, stop);
    flushTree(folders.old, [&] { return stop.stop_requested(); });
    if (stop.stop_requested())
        return false;
    flushFolderEntries(fs::path(folders.old).parent_path());
    // Delete only once the copy is complete and flushed. Stop requests are ignored from here on,
    // and restoreOldFolder() can repair an interrupted deletion.
    fs::remove_all(folders.content);
    return true;
}

void FolderSwap::keepOldSamples()
{
    // Samples that an earlier run has moved are no longer listed in `old`, so this step can be
    // repeated. A file with the same name in the new folder is replaced.
    if (metadataOnly && fs::exists(folders.old))
        for (const auto& name : listSamples(folders.old))
            moveEntry(folders.old / name, folders.content / name);
}

void FolderSwap::flush()
{
    for (const auto& folder : {folders.content, folders.old})
        if (fs::exists(folder))
            flushFolderEntries(folder);
    flushFolderEntries(fs::path(folders.content).parent_path());
}

void FolderSwap::undo()
{
    // If the swap failed before the new folder got its place, `incoming` still exists and
    // hasReplacedFolder() is false. Then restoreOldFolder() is enough.
    if (fs::exists(folders.old) && hasReplacedFolder())
    {
        // If only the metadata was updated, the samples may already be in the new folder (see keepOldSamples). Move
        // them back to the "_old" folder. But if "_old" still contains a file with the same name, the file in the new
        // folder comes from a faulty download. Leave it there.
        for (const auto& name : metadataOnly ? listSamples(folders.content) : std::vector<fs::path>())
            if (!fs::exists(folders.old / name))
                moveEntry(folders.content / name, folders.old / name);
        // With `content` gone and `incoming` back, restoreOldFolder() can move `old` back as a
        // whole.
        moveEntry(folders.content, folders.incoming);
    }
    restoreOldFolder();
}

} // namespace Sampler
