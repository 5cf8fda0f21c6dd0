#include "Backend/Utilities/Drive.h"

#include <thread>
#include <utility>

namespace Sampler
{

using namespace std::chrono_literals;

bool Drive::isThere(const std::string& path)
{
    // A project asks for hundreds of files in a row.
    return waitForAnswer(path, patience, 100ms);
}

bool Drive::isThereAtOnce(const std::string& path)
{
    // A slow one has answered by the next time: the downloader comes by once a second.
    return waitForAnswer(path, 50ms, 2s);
}

bool Drive::waitForAnswer(const std::string& path, Clock::duration longest, Clock::duration lasting)
{
    std::unique_lock lock(mutex);
    if (!isAsking && Clock::now() > time + lasting)
        ask(path);
    answered.wait_until(lock, time + longest, [this] { return !isAsking; });
    isMissed = isAsking;
    return !isAsking && answer;
}

void Drive::ask(const std::string& path)
{
    const auto run = [self = shared_from_this(), path]
    {
        pthread_setname_np(pthread_self(), "Drive");
        const bool isThere = self->question(path);
        std::unique_lock lock(self->mutex);
        self->isAsking = false;
        self->answer = isThere;
        self->time = Clock::now();
        self->answered.notify_all();
        const bool isBack = std::exchange(self->isMissed, false) && isThere;
        lock.unlock();
        if (isBack)
            self->onBack();
    };
    // Nobody could wait for its end.
    std::thread(run).detach();
    isAsking = true;
    time = Clock::now();
}

} // namespace Sampler
