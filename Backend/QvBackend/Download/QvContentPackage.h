// A microphone position that is being downloaded and installed. The library stores the status and the folders of each
// installation, so that the player can create the package again after a restart.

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

    /// The download of one archive. `task` runs on a separate thread, which accesses the package. So the destructor of
    /// the package stops the task first.
    struct Download
    {
        static constexpr int NO_TASK = -1;

        /// A copy of the task's HTTP status, or NO_TASK. Written on the task's thread, and read on the downloader's
        /// thread.
        std::atomic<int> statusCode{NO_TASK};
        /// From 0 to 1.
        std::atomic<double> progress{0};
        /// In bytes.
        std::atomic<std::int64_t> received{0};
        std::atomic<bool> hasFailed{false};
        /// The URL without the query after "?", because the query may contain secrets.
        std::string address;

        std::unique_ptr<DownloadTask::Listener> listener;
        std::unique_ptr<DownloadTask> task;
    };

    QvContentPackage(std::shared_ptr<QvLibraryInstrumentModel> ofInstrument,
                     std::shared_ptr<QvLibraryMicPositionModel> ofPosition);
    ~QvContentPackage() { releaseTasks(); }

    /// The user may have removed these two objects from the library since the package was created.
    const std::shared_ptr<QvLibraryInstrumentModel> instrument;
    const std::shared_ptr<QvLibraryMicPositionModel> micPosition;
    const std::string instrumentId;
    const std::string micPositionId;
    const bool metadataOnly;

    /// True while the package has to wait, because its disk is missing or because its instrument is in use. The reason
    /// is in `micPosition->downloadProblem`.
    std::atomic<bool> isHeldBack{false};
    /// True after a failure, until a test has shown that files can be written to the disk again.
    std::atomic<bool> mustTestDisk{false};
    /// The times of the first and the last failure in the current series of failures. Uses the steady clock, because
    /// the user can change the system time. This clock also stands still while the computer sleeps. So the player
    /// doesn't give up a download just because the computer has slept for a long time.
    std::atomic<Clock::time_point> firstDownloadFailure{neverFailed}, lastDownloadFailure{neverFailed};
    /// The highest number of bytes that an earlier attempt has received for both archives together. Doesn't change
    /// during an attempt.
    std::int64_t mostReceived = 0;
    /// Locked while one of the two downloads reports its progress, because they use different threads.
    std::mutex reportMutex;
    Download metadataDownload;
    Download samplesDownload;

    /// Returns a name for messages, such as "CLOSE of Violin".
    std::string describe() const;
    PackageIdentity identify() const;

    // Call the functions below on the downloader's thread. Don't hold a lock while you call them, because they may wait
    // for the threads of the downloads.

    /// Returns true if both downloads have ended, or if one of them has failed. A download that was never started
    /// counts as ended.
    bool hasFinishedDownloading() const;
    void requestStop();
    /// Stops the downloads and waits for their threads.
    void releaseTasks();
};

/// Returns the number of microseconds since 1970. The library stores times like this.
std::int64_t getSystemTime();

} // namespace Sampler
