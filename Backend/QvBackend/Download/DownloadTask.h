// Downloads one file from the web, on a separate thread.

#pragma once

#include "Backend/Net/HttpClient.h"
#include "DriveWork.h"

#include <atomic>
#include <memory>

namespace Sampler
{

class DownloadTask
{
public:
    /// Gets the progress and the result. Called on the task's thread, where changes of models are queued for the
    /// message thread (see ScopedAsyncTriggering). A listener must not destroy a task or wait for one, because that
    /// would block both threads.
    class Listener
    {
    public:
        virtual ~Listener() = default;
        /// `totalLength` is 0 if the size isn't known yet.
        virtual void progress(const DownloadTask& task, std::int64_t bytesDownloaded, std::int64_t totalLength) = 0;
        /// hadError() and statusCode() are valid from now on. Not called if the task was stopped.
        virtual void finished(const DownloadTask& task) = 0;
    };

    /// Starts the download and returns immediately. The response replaces the file, even if the server reports an
    /// error. The listener must outlive the task.
    DownloadTask(HttpRequest request, std::string targetPath, Listener& taskListener, std::stop_token exitRequest);
    /// Stops the download and waits for its thread. If a drive blocks the thread, the thread is left behind, and no
    /// longer calls the listener.
    ~DownloadTask();

    void requestStop() { work.requestStop(); }

    /// Returns true when the download has ended, even if it has failed. The listener was already notified.
    bool isFinished() const;
    /// Returns true if the response wasn't received or saved completely.
    bool hadError() const;
    /// Returns the HTTP status, or 0 if there is no response yet.
    int statusCode() const;

    // Call these functions only from the listener, or after the task has finished.

    /// Returns the reason for the error, as one sentence for the user.
    const std::string& getProblem() const;
    /// Returns true if the download has failed because the file couldn't be written.
    bool hasFailedToWrite() const;
    /// Returns true if the download has failed because the disk had disappeared. The disk may be available again by
    /// now.
    bool hasLostDisk() const;

private:
    class Transfer;

    const std::shared_ptr<Transfer> transfer;
    DriveWork work;
};

} // namespace Sampler
