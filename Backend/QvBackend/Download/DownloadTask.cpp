#include "QvBackend/Download/DownloadTask.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Model/AsyncTriggering.h"
#include "Backend/Utilities/FileDescriptor.h"

#include <cerrno>
#include <mutex>
#include <system_error>

#include <fcntl.h>

namespace Sampler
{
namespace
{

/// Runs the step and reports its exceptions. Returns false if there was one. Catches even fatal errors, because no
/// exception may leave the thread.
template <typename Step>
bool attempt(Step step) noexcept
try
{
    return runGuarded("Error", "Problem with updating the download progress.", step);
}
catch (...)
{
    return false;
}

} // namespace

/// The data that the task shares with its thread. If a drive blocks the thread, the thread and this object outlive the
/// task.
class DownloadTask::Transfer
{
public:
    Transfer(const DownloadTask& owner, Listener& taskListener) : task(&owner), listener(taskListener) {}

    void run(HttpRequest request, const std::string& targetPath);
    /// Disconnects the thread from the task and its listener, so that they can be destroyed.
    void disconnectTask()
    {
        const std::lock_guard lock(taskMutex);
        task = nullptr;
    }

    std::string problem;
    /// The `errno` if the file couldn't be opened or written, otherwise 0.
    int writeFailure = 0;
    std::atomic<bool> hasFinished{false};
    std::atomic<bool> error{false};
    std::atomic<int> status{0};

private:
    bool transfer(HttpRequest& request, const std::string& targetPath);
    /// Call this immediately after opening or writing the file has failed. Stores the error from `errno`. Always
    /// returns false.
    bool failWriting(const std::string& targetPath);

    template <typename Call>
    void tellListener(Call call)
    {
        const std::lock_guard lock(taskMutex);
        if (task != nullptr)
            attempt([&] { call(listener, *task); });
    }

    std::mutex taskMutex;
    const DownloadTask* task;
    Listener& listener;
};

DownloadTask::DownloadTask(HttpRequest request, std::string targetPath, Listener& taskListener,
                           std::stop_token exitRequest)
    : transfer(std::make_shared<Transfer>(*this, taskListener)),
      work(
          {targetPath},
          [transfer = transfer, request = std::move(request), targetPath](const std::stop_token& stop) mutable
          {
              request.stop = stop;
              transfer->run(std::move(request), targetPath);
          },
          std::move(exitRequest))
{
}

DownloadTask::~DownloadTask()
{
    work.requestStop();
    transfer->disconnectTask();
}

bool DownloadTask::isFinished() const
{
    return transfer->hasFinished;
}

bool DownloadTask::hadError() const
{
    return transfer->error;
}

int DownloadTask::statusCode() const
{
    return transfer->status;
}

const std::string& DownloadTask::getProblem() const
{
    return transfer->problem;
}

bool DownloadTask::hasFailedToWrite() const
{
    return transfer->writeFailure != 0;
}

bool DownloadTask::hasLostDisk() const
{
    return isDiskLost(transfer->writeFailure);
}

void DownloadTask::Transfer::run(HttpRequest request, const std::string& targetPath)
{
    const ScopedAsyncTriggering asyncTriggering;

    bool isComplete = false;
    attempt([&] { isComplete = transfer(request, targetPath); });
    error = !isComplete;
    if (!request.stop.stop_requested())
        tellListener([](Listener& told, const DownloadTask& ended) { told.finished(ended); });
    hasFinished = true;
}

bool DownloadTask::Transfer::transfer(HttpRequest& request, const std::string& targetPath)
{
    FileDescriptor file(targetPath, O_WRONLY | O_CREAT | O_TRUNC);
    if (!file.isOpen())
        return failWriting(targetPath);

    // Count the written bytes here. The HTTP client's own count is too high, because it includes the bodies of
    // redirects.
    std::int64_t written = 0;
    request.beginBody = [&](int answerStatus) { status = answerStatus; };
    request.receive = [&](std::string_view piece)
    {
        written += std::ssize(piece);
        return file.write(piece) || failWriting(targetPath);
    };
    request.progress = [&, told = std::int64_t{0}](std::int64_t, std::int64_t total) mutable
    {
        if (std::exchange(told, written) != written)
            tellListener([&](Listener& hearing, const DownloadTask& going)
                         { hearing.progress(going, written, total); });
        return true;
    };

    const auto response = performHttpRequest(request);
    status = response.status;
    if (!response.complete && writeFailure == 0)
        problem = "The download failed: " + response.error;
    // Flush the file, because the next step of the installation needs the complete file, even after a power cut.
    const auto shouldStop = [&] { return request.stop.stop_requested(); };
    return response.complete && (file.flush(shouldStop) || failWriting(targetPath));
}

bool DownloadTask::Transfer::failWriting(const std::string& targetPath)
{
    writeFailure = errno;
    problem = "Cannot write " + targetPath + ": " + std::generic_category().message(writeFailure);
    return false;
}

} // namespace Sampler
