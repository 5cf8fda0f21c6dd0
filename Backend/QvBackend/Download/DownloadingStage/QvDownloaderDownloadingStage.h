// Transfers the archives of a few packages at a time into their download folders.

#pragma once

#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

class QvShopModel;

/// A package leaves it DOWNLOADED, or INTERRUPTED by a pause or a failure.
class QvDownloaderDownloadingStage final : public QvDownloaderStage
{
public:
    QvDownloaderDownloadingStage(Context stageContext, QvShopModel& shopModel);
    /// Stops the transfers.
    ~QvDownloaderDownloadingStage() override;

    /// Pauses and cancels, collects what has ended, and starts what waits.
    void process() override;

    /// For the transfers' threads. `download` is one of the package's two.
    void progress(QvContentPackage& package, QvContentPackage::Download& download, double fraction) const;

protected:
    /// One that begins again says also that it waits for its turn: only then can it be cancelled.
    std::string describeObstacle(QvContentPackage& package) const override;

private:
    class PackageListener;

    /// Without those whose disk doesn't answer: they hold up nobody else, and go on with it.
    Packages getRunningPackages() const;
    void pauseOrCancel(const Package& package);
    void collect(const Package& package);
    void start(const Package& package);
    void prepareFolder(QvContentPackage& package, const PackageFolders& folders);
    /// For what another attempt may mend. `problem` is one sentence for the user.
    void failDownloadPackage(QvContentPackage& package, const std::string& problem) const;
    void startTransfers(QvContentPackage& package, const std::string& folder);
    HttpRequest requestSamples(const QvContentPackage& package);
    void startTask(QvContentPackage& package, QvContentPackage::Download& download, HttpRequest request,
                   std::string targetPath);

    QvShopModel& shop;
    /// As many as may are being downloaded.
    bool mustWait = false;
};

} // namespace Sampler
