// One transfer from the web into a file, on a thread of its own.

#pragma once

#include "Backend/Net/HttpClient.h"
#include "Backend/Utilities/FileDescriptor.h"

#include <atomic>
#include <thread>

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
    DownloadTask(HttpRequest request, std::string targetPath, Listener& taskListener);

    /// The destructor stops too, and waits for the thread.
    void requestStop() { thread.request_stop(); }

    /// True only after the listener has been told.
    bool isFinished() const { return hasFinished; }
    /// Not all of the answer has reached the file.
    bool hadError() const { return error; }
    /// 0 until there is an answer.
    int statusCode() const { return status; }

    // For the listener, and for any thread once the task has finished.

    /// Why it had an error: one sentence for the user.
    const std::string& getProblem() const { return problem; }
    /// The disk was the reason.
    bool hasFailedToWrite() const { return writeFailure != 0; }
    /// It has gone, even if it is back by now.
    bool hasLostDisk() const { return isDiskLost(writeFailure); }

private:
    void run(HttpRequest request, const std::string& targetPath);
    bool transfer(HttpRequest& request, const std::string& targetPath);
    /// Always false. `errno` tells the reason.
    bool failWriting(const std::string& targetPath);

    Listener& listener;
    std::string problem;
    /// From `errno`; 0 for none.
    int writeFailure = 0;
    std::atomic<bool> hasFinished{false};
    std::atomic<bool> error{false};
    std::atomic<int> status{0};
    std::jthread thread;
};

} // namespace Sampler
