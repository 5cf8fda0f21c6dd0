// Replaces the installed folder of a microphone position with a downloaded one, in four steps:
//
//     1. Move the download folder next to the installed folder, and add "_new" to its name. If it is on another disk,
//        it is copied.
//     2. If there is an installed folder, add "_old" to its name. Some folders of overlay file systems can't be
//        renamed. They are copied and then deleted.
//     3. Remove "_new" from the name of the new folder.
//     4. If only the metadata is updated, move the samples from the "_old" folder to the new one.
//
// If the player ends during a step, the next run can see from the folders where it has to continue. This works even
// after a power cut, because copied files are flushed to the disk before their folder is used.

#pragma once

#include "QvBackend/Download/PackageFolders.h"

#include <stop_token>

namespace Sampler
{

/// The functions throw `std::runtime_error` if a folder can't be renamed.
class FolderSwap
{
public:
    FolderSwap(PackageFolders packageFolders, bool keepsSamples);

    /// Restores the installed folder if an earlier run has renamed it to "_old" (step 2), but hasn't put the new folder
    /// in its place (step 3). Also works if step 2 had to copy the folder instead, and was interrupted.
    void restoreOldFolder();
    /// Returns true if there is an installed folder that has to be replaced.
    bool willReplaceFolder() const;
    /// Returns true if an earlier run has already put the new folder in its place (step 3).
    bool hasReplacedFolder() const;

    /// Moves or copies the download next to the installed folder (step 1). If copying is stopped, the next run copies
    /// everything again.
    void stageDownload(const std::stop_token& stop);
    /// Replaces the installed folder with the new one (steps 2 to 4). Continues if an earlier run was interrupted. Can
    /// only be stopped while it copies files. In that case it returns false, and the installed folder is unchanged.
    [[nodiscard]] bool replaceFolder(const std::stop_token& stop);
    /// Writes the renamed folders to the disk. After that, a power cut can't undo the installation, so "_old" can be
    /// deleted.
    void flush();

    /// Restores the installed folder, even if an earlier run has replaced it. The new folder is kept as "_new".
    void undo();

private:
    bool moveOldFolderAside(const std::stop_token& stop);
    void keepOldSamples();

    const PackageFolders folders;
    const bool metadataOnly;
};

} // namespace Sampler
