// Installs an unpacked package. A package contains the files of one microphone position, and its folder replaces the
// installed folder of this position. If anything fails, the old installation stays or is restored.
//
// The installation runs on a separate thread. If a drive stops responding, this thread may outlive the library's
// models, so it must not use them.

#pragma once

#include "QvBackend/Download/PackageFolders.h"
#include "QvBackend/Download/PackageMetadata.h"

#include <stop_token>
#include <string>
#include <vector>

namespace Sampler
{

struct Installation
{
    /// Returns false if it was stopped, or if the instrument is in use and its files would be replaced. Throws
    /// `UnplayablePackage` if the package can't be played, and other exceptions if files can't be moved.
    bool run(const PackageFolders& folders, const std::stop_token& stop) const;

    PackageIdentity package;
    /// True if the package contains only metadata. The installed samples are kept.
    bool metadataOnly;
    /// The files of all other microphone positions in the library. Folders that contain one of these files aren't
    /// replaced.
    std::vector<std::string> otherFiles;
    /// True if an earlier run of the player may have started this installation. If so, run() skips the steps that are
    /// already finished.
    bool isResumed;

private:
    void prepare(const PackageFolders& folders, const std::stop_token& stop) const;
    /// Throws if the installation would delete files of other microphone positions. If only the metadata is updated,
    /// also throws if the folder with the installed samples is missing.
    void requireReplaceableFolders(const PackageFolders& folders) const;
    bool replace(const PackageFolders& folders, const std::stop_token& stop) const;
};

} // namespace Sampler
