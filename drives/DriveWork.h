// Long work on drives that may be off. Whoever waits for it leaves it behind with a drive that holds it.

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
    /// It runs on a thread of low priority, and throws nothing. However long a drive of its paths is silent, it waits.
    /// What was left behind meanwhile goes on too: so it owns what it uses, and asks now and then whether to stop.
    using Work = std::function<void(const std::stop_token& stop)>;

    /// Begins at once, unless other work that was left behind is still at one of the paths. The exit request stops it,
    /// and from then on nobody waits for a drive that doesn't answer at once.
    DriveWork(Paths touchedPaths, Work work, std::stop_token exitRequest = {});
    /// Stops it, and waits for it as long as its drives are there.
    ~DriveWork();

    DriveWork(const DriveWork&) = delete;
    DriveWork& operator=(const DriveWork&) = delete;

    void requestStop() { stop.request_stop(); }
    /// Waits for it as long as its drives are there. False when it was left behind, or hasn't begun.
    [[nodiscard]] bool finish();

private:
    /// From now on nobody waits for it.
    void leave();

    const Paths paths;
    const std::stop_token exit;
    std::stop_source stop;
    const std::stop_callback<std::function<void()>> stopAtExit;
    /// Of work that nobody has left.
    std::shared_future<void> end;
};

} // namespace Sampler
