// Puts an unpacked package in the place of the position's own folder. Whatever goes wrong, the installation that was
// there stays or comes back. It touches the disks, and so runs on a thread that may be left behind: it uses no models.

#pragma once

#include "QvBackend/Download/PackageFolders.h"

#include <memory>
#include <stop_token>
#include <string>
#include <vector>

namespace Sampler
{

class QvContentPackage;

class Installation
{
public:
    /// `others` are the files of all other positions.
    Installation(std::shared_ptr<const QvContentPackage> newPackage, std::vector<std::string> others,
                 bool mayHaveBegun);

    /// False while somebody uses the instrument that it would replace, or when it was stopped. Throws
    /// `UnplayablePackage`, or what the system refuses.
    bool run(const PackageFolders& folders, const std::stop_token& stop) const;

private:
    void prepare(const PackageFolders& folders, const std::stop_token& stop) const;
    /// Throws for a package that would cost other content.
    void requireOwnFolders(const PackageFolders& folders) const;
    bool replace(const PackageFolders& folders, const std::stop_token& stop) const;

    std::shared_ptr<const QvContentPackage> package;
    std::vector<std::string> otherFiles;
    bool isResumed;
};

} // namespace Sampler
