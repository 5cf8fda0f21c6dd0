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
    /// Receives the progress and the result of a download. The functions are called on the download's thread. While
    /// they run, notifications from models are queued for the message thread (see ScopedAsyncTriggering).
    ///
    /// Don't destroy a task or wait for one in these functions, because the thread could wait for itself forever.
    class Listener
    {
    public:
        virtual ~Listener() = default;
        /// `totalLength` is 0 if the size isn't known yet.
        virtual void progress(const DownloadTask& task, std::int64_t bytesDownloaded, std::int64_t totalLength) = 0;
        /// Called when the download has ended, successfully or not. Not called if the task was stopped. In this
        /// function, hadError() and statusCode() return the final result.
        virtual void finished(const DownloadTask& task) = 0;
    };

    /// Starts the download and returns immediately. Replaces the file at `targetPath` with the server's response, even
    /// if the response is an error page. The listener must outlive the task.
    DownloadTask(HttpRequest request, std::string targetPath, Listener& taskListener, std::stop_token exitRequest);
    /// Stops the download and waits for its thread. But if a drive blocks the thread, the destructor stops
    /// waiting. The thread then ends later, and doesn't call the listener anymore.
    ~DownloadTask();

    void requestStop() { work.requestStop(); }

    /// Returns true if the download has ended, successfully or not. By then, the listener has been notified, unless the
    /// task was stopped.
    bool isFinished() const;
    /// Returns true if the response wasn't received or saved completely. An HTTP error such as 404 doesn't count: check
    /// statusCode() too.
    bool hadError() const;
    /// Returns the HTTP status, or 0 if there is no response yet.
    int statusCode() const;

    // Only call the functions below in the listener's functions, or after isFinished() has returned true.

    /// Returns the reason for the error, as one sentence for the user.
    const std::string& getProblem() const;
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
