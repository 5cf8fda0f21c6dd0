// Downloads the archives of packages into their download folders. Only a few packages are downloaded at the same time.

#pragma once

#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

class QvShopModel;

/// Packages leave this stage with the status DOWNLOADED, or with INTERRUPTED if they were paused or have failed.
class QvDownloaderDownloadingStage final : public QvDownloaderStage
{
public:
    QvDownloaderDownloadingStage(Context stageContext, QvShopModel& shopModel);
    /// Stops all downloads.
    ~QvDownloaderDownloadingStage() override;

    /// Pauses or cancels downloads if the user has requested it, handles completed downloads, and starts new ones.
    void process() override;

    /// Updates the progress of the package. `download` is either the download of its metadata or that of its samples,
    /// and `fraction` is the progress of this download from 0 to 1. Called on the threads of the downloads.
    void progress(QvContentPackage& package, QvContentPackage::Download& download, double fraction) const;

protected:
    /// Also returns an obstacle if a restarted download has to wait for other downloads. Without an obstacle,
    /// `QvLibraryInstrumentModel::cancelDownloading` would ignore this download, and the user couldn't cancel it.
    std::string describeObstacle(QvContentPackage& package) const override;

private:
    class PackageListener;

    /// Returns the packages that count towards the maximum number of downloads. If the disk of a package doesn't
    /// respond, the package doesn't count, so that others can be downloaded meanwhile.
    Packages getRunningPackages() const;
    void pauseOrCancel(const Package& package);
    void collect(const Package& package);
    void start(const Package& package);
    void prepareFolder(QvContentPackage& package, const PackageFolders& folders);
    /// Marks the download as interrupted after a failure, so that it is tried again later. `problem` is one sentence
    /// for the user.
    void failDownloadPackage(QvContentPackage& package, const std::string& problem) const;
    void startTransfers(QvContentPackage& package, const std::string& folder);
    HttpRequest requestSamples(const QvContentPackage& package);
    void startTask(QvContentPackage& package, QvContentPackage::Download& download, HttpRequest request,
                   std::string targetPath);

    QvShopModel& shop;
    /// True if the maximum number of downloads is already running, so that other packages have to wait.
    bool mustWait = false;
};

} // namespace Sampler
