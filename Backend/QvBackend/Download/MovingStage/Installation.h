// Puts an unpacked package in the place of the position's own folder. Whatever goes wrong, the installation that was
// there stays or comes back. It touches the disks, and so runs on a thread that may be left behind: it has no models.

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
    /// False while somebody uses the instrument that it would replace, or when it was stopped. Throws
    /// `UnplayablePackage`, or what the system refuses.
    bool run(const PackageFolders& folders, const std::stop_token& stop) const;

    PackageIdentity package;
    /// The samples that are installed stay.
    bool metadataOnly;
    /// Of all other positions.
    std::vector<std::string> otherFiles;
    /// An earlier run may have begun it.
    bool isResumed;

private:
    void prepare(const PackageFolders& folders, const std::stop_token& stop) const;
    /// Throws for a package that would cost other content.
    void requireOwnFolders(const PackageFolders& folders) const;
    bool replace(const PackageFolders& folders, const std::stop_token& stop) const;
};

} // namespace Sampler
