#include "QvBackend/Download/DownloadTask.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Model/AsyncTriggering.h"

#include <cerrno>
#include <system_error>

#include <fcntl.h>

namespace Sampler
{
namespace
{

/// False after a failure, which is reported. Nothing may leave the thread, a fatal error neither.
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

DownloadTask::DownloadTask(HttpRequest request, std::string targetPath, Listener& taskListener)
    : listener(taskListener),
      thread(
          [this, request = std::move(request), path = std::move(targetPath)](std::stop_token stop) mutable
          {
              request.stop = std::move(stop);
              run(std::move(request), path);
          })
{
}

void DownloadTask::run(HttpRequest request, const std::string& targetPath)
{
    pthread_setname_np(pthread_self(), "Download");
    const ScopedAsyncTriggering asyncTriggering;

    bool isComplete = false;
    attempt([&] { isComplete = transfer(request, targetPath); });
    error = !isComplete;
    if (!request.stop.stop_requested())
        attempt([&] { listener.finished(*this); });
    hasFinished = true;
}

bool DownloadTask::transfer(HttpRequest& request, const std::string& targetPath)
{
    FileDescriptor file(targetPath, O_WRONLY | O_CREAT | O_TRUNC);
    if (!file.isOpen())
        return failWriting(targetPath);

    // Counted here, because the client also counts the bodies of redirects.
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
            attempt([&] { listener.progress(*this, written, total); });
        return true;
    };

    const auto response = performHttpRequest(request);
    status = response.status;
    if (!response.complete && !hasFailedToWrite())
        problem = "The transfer has failed: " + response.error;
    // The next stage relies on it, also after a power cut.
    const auto shouldStop = [&] { return request.stop.stop_requested(); };
    return response.complete && (file.flush(shouldStop) || failWriting(targetPath));
}

bool DownloadTask::failWriting(const std::string& targetPath)
{
    writeFailure = errno;
    problem = "Cannot write " + targetPath + ": " + std::generic_category().message(writeFailure);
    return false;
}

} // namespace Sampler
