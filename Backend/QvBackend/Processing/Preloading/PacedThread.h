// A background thread that repeats one pass, with a pause after each.

#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace Sampler
{

/// It starts at once, so declare it after everything that the pass uses.
class PacedThread
{
public:
    /// Answers how long to pause. It must not throw.
    using Pass = std::function<std::chrono::milliseconds()>;

    /// `prepare` runs once on the new thread, before the first pass.
    PacedThread(const char* name, Pass pass, std::function<void()> prepare = {});
    /// Cuts a pause short, and waits for a pass that has begun.
    ~PacedThread();

private:
    void repeat(const Pass& pass);

    std::mutex mutex;
    std::condition_variable ending;
    bool shouldEnd = false;
    std::thread thread;
};

} // namespace Sampler
