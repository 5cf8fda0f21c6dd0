// The files of a position that a merge is making. They go with this object unless somebody has taken them.

#pragma once

#include "QvBackend/Processing/Merging/MergePaths.h"

namespace Sampler::MicMerging
{

class NewPositionFiles
{
public:
    /// Makes the folder. Throws when that fails, and when it is there already: what it holds belongs to somebody else.
    explicit NewPositionFiles(DestinationMicPositionFilePaths destination);
    ~NewPositionFiles();

    NewPositionFiles(const NewPositionFiles&) = delete;
    NewPositionFiles& operator=(const NewPositionFiles&) = delete;

    void keep() { isKept = true; }

    const DestinationMicPositionFilePaths paths;

private:
    bool isKept = false;
};

} // namespace Sampler::MicMerging
