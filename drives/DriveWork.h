// Does long work on drives that may stop responding. If a drive blocks the work, DriveWork stops waiting for it. The
// work may still continue in the background when the drive responds again.

#pragma once

#include <functional>
#include <future>
#include <stop_token>
#include <string>
#include <vector>

namespace Sampler
{

class DriveWork
{
public:
    using Paths = std::vector<std::string>;
    /// Runs on a thread with low priority, and must not throw exceptions. If one of the drives doesn't respond, the
    /// work is blocked until the drive responds again. By then, the DriveWork object may no longer exist. So the work
    /// must own everything that it uses, and check regularly whether it should stop.
    using Work = std::function<void(const std::stop_token& stop)>;

    /// Starts the work immediately, with one exception: if an earlier DriveWork object has stopped waiting for its own
    /// work, and that earlier work is still using one of the paths, the new work never starts.
    ///
    /// When `exitRequest` requests a stop, the work is asked to stop too. From then on, finish() and the destructor
    /// give a drive only a moment to respond, instead of several seconds.
    DriveWork(Paths touchedPaths, Work work, std::stop_token exitRequest = {});
    /// Asks the work to stop, and waits until it has ended. Stops waiting if one of the drives doesn't respond.
    ~DriveWork();

    DriveWork(const DriveWork&) = delete;
    DriveWork& operator=(const DriveWork&) = delete;

    void requestStop() { stop.request_stop(); }
    /// Waits until the work has ended and was destroyed. Returns false if the work has never started, or if this
    /// function has stopped waiting because a drive doesn't respond.
    [[nodiscard]] bool finish();

private:
    void leave();

    const Paths paths;
    const std::stop_token exit;
    std::stop_source stop;
    const std::stop_callback<std::function<void()>> stopAtExit;
    /// Not valid if the work has never started, or if this object has stopped waiting for it.
    std::shared_future<void> end;
};

} // namespace Sampler
