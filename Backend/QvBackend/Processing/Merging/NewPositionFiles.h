// The files of a position that a merge is making. They go with this object unless somebody has taken them.

#pragma once

#include "QvBackend/Processing/Merging/MergeNote.h"
#include "QvBackend/Processing/Merging/MergePaths.h"

namespace Sampler::MicMerging
{

class NewPositionFiles
{
public:
    /// Makes a folder for the unfinished files, beside the one where they will lie. Throws when that fails, and when
    /// there is something at the destination already: it belongs to somebody else.
    explicit NewPositionFiles(const DestinationMicPositionFilePaths& destination);
    ~NewPositionFiles();

    NewPositionFiles(const NewPositionFiles&) = delete;
    NewPositionFiles& operator=(const NewPositionFiles&) = delete;

    /// Where they lie now.
    const DestinationMicPositionFilePaths& getPaths() const { return paths; }

    /// Puts the finished files in their place. Throws when there is something by now.
    void publish();
    void keep() { isKept = true; }

private:
    const std::filesystem::path destinationFolder;
    const MergeNote note;
    DestinationMicPositionFilePaths paths;
    bool isKept = false;
};

} // namespace Sampler::MicMerging
