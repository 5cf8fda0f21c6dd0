#include "Drive.h"

#include "DirectDriveAccess.h"
#include "DriveTimeLimit.h"

#include <thread>
#include <utility>

namespace Sampler
{

using namespace std::chrono_literals;

namespace
{

/// After the drive has responded, it isn't checked again until this time has passed. This makes opening a project
/// faster, because the player then checks hundreds of files in a row.
constexpr auto defaultAnswerLifetime = 100ms;

} // namespace

bool Drive::isThere(const std::string& path, const std::stop_token& stop)
{
    return waitForAnswer(path, patience, defaultAnswerLifetime, stop);
}

bool Drive::isThereAtOnce(const std::string& path)
{
    // A slow drive may need more than 50 ms to answer. Then this function returns false, but the answer that arrives
    // later is reused for 2 seconds. The downloader calls this function once a second, so its next call gets the
    // answer.
    return waitForAnswer(path, 50ms, 2s);
}

void Drive::checkInBackground(const std::string& path)
{
    const std::lock_guard lock(mutex);
    ask(path, defaultAnswerLifetime);
}

bool Drive::run(DriveThreads::Work work, const std::function<bool()>& isStillThere)
{
    if (DirectDriveAccess::includes(*this))
    {
        work();
        return true;
    }

    const bool isHoldingOthers = threads->getDelay() > 0s;
    auto* const timeLimit = DriveTimeLimit::ofThisThread();
    if (timeLimit == nullptr)
        return (!isHoldingOthers || isStillThere()) && threads->run(std::move(work), 1s, isStillThere);

    if (!isHoldingOthers && threads->run(std::move(work), timeLimit->getPatience(), [] { return false; }))
        return true;
    timeLimit->giveUp(threads->getDelay());
    return false;
}

bool Drive::waitForAnswer(const std::string& path, Clock::duration longest, Clock::duration lasting,
                          const std::stop_token& stop)
{
    if (DirectDriveAccess::includes(*this))
        return true;

    std::unique_lock lock(mutex);
    ask(path, lasting);
    answered.wait_until(lock, stop, time + longest, [this] { return !isAsking || isRefusing; });
    isMissed = isMissed || isAsking;
    return !isAsking;
}

void Drive::ask(const std::string& path, Clock::duration lasting)
{
    if (isAsking || Clock::now() <= time + lasting)
        return;
    threads->start(
        [self = shared_from_this(), path]
        {
            while (!self->question(path))
            {
                {
                    const std::lock_guard lock(self->mutex);
                    self->isRefusing = true;
                    self->answered.notify_all();
                }
                std::this_thread::sleep_for(1s);
            }

            std::unique_lock lock(self->mutex);
            self->isAsking = self->isRefusing = false;
            self->time = Clock::now();
            self->answered.notify_all();
            const bool isBack = std::exchange(self->isMissed, false);
            lock.unlock();
            if (isBack)
                self->onBack();
        });
    isAsking = true;
    time = Clock::now();
}

} // namespace Sampler
