#include "QvBackend/Processing/Merging/NewPositionFiles.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Utilities/DiskWriter.h"
#include "Backend/Utilities/Flushing.h"

namespace Sampler::MicMerging
{
namespace
{

namespace fs = std::filesystem;

fs::path throwIfExists(const fs::path& folder)
{
    if (fs::exists(fs::symlink_status(folder)))
        throw std::system_error(make_error_code(std::errc::file_exists), "Can't create the folder " + folder.string());
    return folder;
}

} // namespace

NewPositionFiles::NewPositionFiles(const DestinationMicPositionFilePaths& destination)
    : destinationFolder(throwIfExists(destination.micPositionDirectory)),
      note(destinationFolder),
      paths(moveInto(note.getWorkingFolder(), destination))
{
    std::error_code error;
    if (!fs::create_directory(paths.micPositionDirectory, error))
        throw std::system_error(error, "Can't create the folder " + paths.micPositionDirectory.string());
}

NewPositionFiles::~NewPositionFiles()
{
    if (isKept)
        return;
    std::error_code ignoredError;
    for (const auto* path : {&paths.metadataArchivePath, &paths.sampleArchivePath, &paths.micPositionDirectory})
        fs::remove(*path, ignoredError);
}

void NewPositionFiles::publish()
{
    // If the destination contains files by now, rename() throws an exception, because it only replaces empty folders.
    fs::rename(paths.micPositionDirectory, destinationFolder);
    paths = moveInto(destinationFolder, paths);
    // Make sure that the new folder name survives a power cut. DiskWriter does this before it saves the library, so the
    // library never lists a folder that doesn't exist.
    const auto parent = destinationFolder.parent_path();
    DiskWriter::add(parent,
                    [parent]
                    {
                        runGuarded("Mic Merge Error", "The new microphone position may be lost in a power cut.",
                                   [&] { flushFolderEntries(parent); });
                    });
}

} // namespace Sampler::MicMerging
