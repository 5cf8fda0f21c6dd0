// One microphone position on its way from the web service into the library. It is never saved: status, result and
// folders are the library node's, and a restart makes new packages from them.

#pragma once

#include "QvBackend/Download/DownloadTask.h"

#include <chrono>
#include <memory>
#include <mutex>

namespace Sampler
{

class QvLibraryInstrumentModel;
class QvLibraryMicPositionModel;
struct PackageIdentity;

class QvContentPackage
{
public:
    using Clock = std::chrono::steady_clock;

    static constexpr Clock::time_point neverFailed{};
    static constexpr auto METADATA_ARCHIVE = "metadata.zip";
    static constexpr auto SAMPLES_ARCHIVE = "samples.zip";

    /// The transfer of one archive. The task's thread uses the package, but never holds it or a task.
    struct Download
    {
        static constexpr int NO_TASK = -1;

        /// A copy of the task's, which the other transfer's thread may read.
        std::atomic<int> statusCode{NO_TASK};
        /// From 0 to 1.
        std::atomic<double> progress{0};
        /// In bytes.
        std::atomic<std::int64_t> received{0};
        std::atomic<bool> hasFailed{false};
        /// Up to its "?", since what follows may be secret.
        std::string address;

        std::unique_ptr<DownloadTask::Listener> listener;
        std::unique_ptr<DownloadTask> task;
    };

    QvContentPackage(std::shared_ptr<QvLibraryInstrumentModel> ofInstrument,
                     std::shared_ptr<QvLibraryMicPositionModel> ofPosition);
    ~QvContentPackage() { releaseTasks(); }

    /// They may have left the library meanwhile.
    const std::shared_ptr<QvLibraryInstrumentModel> instrument;
    const std::shared_ptr<QvLibraryMicPositionModel> micPosition;
    const std::string instrumentId;
    const std::string micPositionId;
    const bool metadataOnly;

    /// It waits in its stage, for its disk or for the instrument that it replaces. The position's problem says why.
    std::atomic<bool> isHeldBack{false};
    /// Since its last failure nobody has seen its disk take a file.
    std::atomic<bool> isDiskDoubtful{false};
    /// When the current run of failures began, and the last one of it. Not the system's time, which may be set, and
    /// goes on while the machine sleeps.
    std::atomic<Clock::time_point> firstDownloadFailure{neverFailed}, lastDownloadFailure{neverFailed};
    /// Of both archives, in the best of the earlier attempts. It changes only between two attempts.
    std::int64_t mostReceived = 0;
    /// Keeps the reports of the two transfers apart.
    std::mutex reportMutex;
    Download metadataDownload;
    Download samplesDownload;

    /// "CLOSE of Violin".
    std::string describe() const;
    PackageIdentity identify() const;

    // For the downloader's thread, with no lock held.

    /// Also true without tasks, and as soon as one has failed.
    bool hasFinishedDownloading() const;
    void requestStop();
    /// Stops the transfers and waits for their threads.
    void releaseTasks();
};

/// In microseconds since the epoch, for the library's nodes.
std::int64_t getSystemTime();

} // namespace Sampler
