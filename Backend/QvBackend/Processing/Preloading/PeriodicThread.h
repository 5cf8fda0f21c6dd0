// A background thread that calls a function again and again, with a pause after each call.

#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace Sampler
{

/// The constructor starts the thread. So declare a PeriodicThread after all members that its function uses.
class PeriodicThread
{
public:
    /// Returns how long to pause before the next call. Must not throw exceptions.
    using Pass = std::function<std::chrono::milliseconds()>;

    /// `prepare` is called once on the new thread, before the first call of `pass`.
    PeriodicThread(const char* name, Pass pass, std::function<void()> prepare = {});
    /// If `pass` is running, waits until it returns. Doesn't wait for the end of a pause.
    ~PeriodicThread();

private:
    void repeat(const Pass& pass);

    std::mutex mutex;
    std::condition_variable ending;
    bool shouldEnd = false;
    std::thread thread;
};

} // namespace Sampler
