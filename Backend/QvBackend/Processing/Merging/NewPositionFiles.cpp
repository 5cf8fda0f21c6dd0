#include "QvBackend/Processing/Merging/NewPositionFiles.h"

namespace Sampler::MicMerging
{

NewPositionFiles::NewPositionFiles(DestinationMicPositionFilePaths destination) : paths(std::move(destination))
{
    std::error_code error;
    if (!std::filesystem::create_directory(paths.micPositionDirectory, error))
        throw std::system_error(error ? error : make_error_code(std::errc::file_exists),
                                "Can't create the folder " + paths.micPositionDirectory.string());
}

NewPositionFiles::~NewPositionFiles()
{
    if (isKept)
        return;
    std::error_code nobodyToTell;
    for (const auto* path : {&paths.metadataArchivePath, &paths.sampleArchivePath, &paths.micPositionDirectory})
        std::filesystem::remove(*path, nobodyToTell);
}

} // namespace Sampler::MicMerging
