// The files of a microphone position that a merge creates. The destructor deletes them unless keep() was called.

#pragma once

#include "QvBackend/Processing/Merging/MergeLockFile.h"
#include "QvBackend/Processing/Merging/MergePaths.h"

namespace Sampler::MicMerging
{

class NewPositionFiles
{
public:
    /// Creates a folder for the unfinished files, next to the destination folder. Throws an exception if this fails, or
    /// if the destination already exists.
    explicit NewPositionFiles(const DestinationMicPositionFilePaths& destination);
    ~NewPositionFiles();

    NewPositionFiles(const NewPositionFiles&) = delete;
    NewPositionFiles& operator=(const NewPositionFiles&) = delete;

    /// Returns the current paths of the files. They change when publish() moves the files.
    const DestinationMicPositionFilePaths& getPaths() const { return paths; }

    /// Moves the finished files to the destination folder. Throws an exception if other files have appeared in this
    /// folder in the meantime.
    void publish();
    void keep() { isKept = true; }

private:
    const std::filesystem::path destinationFolder;
    const MergeLockFile note;
    DestinationMicPositionFilePaths paths;
    bool isKept = false;
};

} // namespace Sampler::MicMerging
