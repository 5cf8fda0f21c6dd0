// Puts an unpacked package in the place of the position's own folder. Whatever goes wrong, the installation that was
// there stays or comes back.

#pragma once

#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

/// A package leaves it MOVED. One that replaces an installation waits while anybody uses the instrument.
class QvDownloaderMovingStage final : public QvDownloaderStage
{
public:
    using QvDownloaderStage::QvDownloaderStage;

    /// A package that can't be moved is dropped and ends the call with `QvDownloadError`.
    void process() override;
    bool onlyDownloadedPackagesCanProceed() const override { return true; }

protected:
    std::string describeObstacle(QvContentPackage& package, const PackageFolders& folders) const override;

private:
    /// False when it has dropped the package, or lets it wait. After an exception everything is as it was.
    bool install(const Package& package, const PackageFolders& folders);
    /// Throws for a package that would cost other content.
    void requireOwnFolders(const QvContentPackage& package, const PackageFolders& folders) const;
    void finish(const Package& package, const PackageFolders& folders);
    void deleteLeftOver(const std::string& folder) const;
};

} // namespace Sampler
