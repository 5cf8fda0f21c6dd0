// The renames by which a download folder becomes a position's own folder:
//
//     1. the own folder, if there is one, to "_old"
//     2. the download folder to the own folder
//     3. for new metadata alone, the samples from "_old" into the own folder
//
// Whenever the process dies, forwards or backwards, the next one can tell from the folders how far it had got.

#pragma once

#include "QvBackend/Download/PackageFolders.h"

namespace Sampler
{

/// A rename that fails throws `std::runtime_error`.
class FolderSwap
{
public:
    FolderSwap(PackageFolders packageFolders, bool keepsSamples);

    /// Undoes a first rename that was never followed by the second.
    void restoreOldFolder();
    /// Whether an earlier run has done the second rename.
    bool hasReplacedFolder() const;

    /// The first two renames. "_old" must not exist.
    void replaceFolder();
    /// The third.
    void carrySamplesOver();

    /// Puts everything back, also what an earlier run has renamed.
    void undo();

private:
    const PackageFolders folders;
    const bool metadataOnly;
};

} // namespace Sampler
