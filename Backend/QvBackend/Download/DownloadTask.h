// One transfer from the web into a file, on a thread of its own.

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
    /// Called on the task's thread, which queues its notifications. It must not end the task, nor wait for one.
    class Listener
    {
    public:
        virtual ~Listener() = default;
        /// The total is 0 while it is unknown.
        virtual void progress(const DownloadTask& task, std::int64_t bytesDownloaded, std::int64_t totalLength) = 0;
        /// Error and status are set by now. A task that was stopped doesn't call it.
        virtual void finished(const DownloadTask& task) = 0;
    };

    /// Returns at once. The file is replaced by the answer's body, whatever its status. The listener outlives the task.
    DownloadTask(HttpRequest request, std::string targetPath, Listener& taskListener, std::stop_token exitRequest);
    /// Stops it. A thread that is held by a drive is left behind, and calls the listener no more.
    ~DownloadTask();

    void requestStop() { work.requestStop(); }

    /// True only after the listener has been told.
    bool isFinished() const;
    /// Not all of the answer has reached the file.
    bool hadError() const;
    /// 0 until there is an answer.
    int statusCode() const;

    // For the listener, and for any thread once the task has finished.

    /// Why it had an error: one sentence for the user.
    const std::string& getProblem() const;
    /// The disk was the reason.
    bool hasFailedToWrite() const;
    /// It has gone, even if it is back by now.
    bool hasLostDisk() const;

private:
    class Transfer;

    const std::shared_ptr<Transfer> transfer;
    DriveWork work;
};

} // namespace Sampler
