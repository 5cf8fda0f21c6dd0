// Moves unpacked packages to the place where they are installed.

#pragma once

#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

/// Packages leave this stage with the status MOVED. If a package replaces installed files, it has to wait until the
/// instrument is no longer loaded in any player.
class QvDownloaderMovingStage final : public QvDownloaderStage
{
public:
    using QvDownloaderStage::QvDownloaderStage;

    /// If a package can't be moved, ends its installation and throws `QvDownloadError`.
    void process() override;
    bool onlyDownloadedPackagesCanProceed() const override { return true; }

protected:
    std::string describeObstacle(QvContentPackage& package) const override;

private:
    void move(const Package& package);
    /// Deletes what is left in the download folders of the package's instrument.
    void deleteDownloads(const PackageFolders& folders) const;
};

} // namespace Sampler
