// The renames by which a download folder becomes a position's own folder:
//
//     1. the download folder to "_new", beside the own folder. From another disk it is copied
//     2. the own folder, if there is one, to "_old". An overlay renames no folder of its lower layer: that is copied,
//     and then deleted
//     3. "_new" to the own folder
//     4. for new metadata alone, the samples from "_old" into the own folder
//
// Whenever the process dies, forwards or backwards, the next one can tell from the folders how far it had got. So it
// can after a power cut: nothing gets its name before it is on the disk.

#pragma once

#include "QvBackend/Download/PackageFolders.h"

#include <stop_token>

namespace Sampler
{

/// A rename that fails throws `std::runtime_error`.
class FolderSwap
{
public:
    FolderSwap(PackageFolders packageFolders, bool keepsSamples);

    /// Undoes a second step that was never followed by the third, also half of one.
    void restoreOldFolder();
    /// Whether the next steps put an installation away.
    bool willReplaceFolder() const;
    /// Whether an earlier run has done the third step.
    bool hasReplacedFolder() const;

    /// The first step. When it is stopped, the next run does it again.
    void fetchDownload(const std::stop_token& stop);
    /// All others, or what an earlier run has left of them. It can be stopped only while it copies. Then it answers
    /// false, and nothing has changed but for "_old".
    [[nodiscard]] bool replaceFolder(const std::stop_token& stop);
    /// From here on a power cut brings nothing back, and "_old" may go.
    void flush();

    /// Puts everything back, also what an earlier run has renamed, but for the first step.
    void undo();

private:
    bool putAway(const std::stop_token& stop);
    void carrySamplesOver();

    const PackageFolders folders;
    const bool metadataOnly;
};

} // namespace Sampler
