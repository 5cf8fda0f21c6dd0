// Installs unpacked packages.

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
    std::string describeObstacle(QvContentPackage& package) const override;

private:
    void move(const Package& package);
    /// What is left of those of the whole instrument.
    void deleteDownloads(const PackageFolders& folders) const;
};

} // namespace Sampler
