// For tests: lets two threads use the same data at the same time, even on a busy machine.

#pragma once

#include <atomic>
#include <chrono>
#include <future>
#include <thread>

namespace test
{

/// Calls `own(round)` for each round. Meanwhile, another thread calls `other()` again and again: at least once before
/// the first round, between any two rounds, and after the last one.
///
/// Use this with the thread sanitizer, to test that a lock protects the shared data. If the lock is missing, the
/// sanitizer reports an error even if the two functions happen to run at different times.
template <typename Own, typename Other>
void runSideBySide(int rounds, Own own, Other other)
{
    constexpr std::chrono::microseconds pause{100};
    std::atomic<int> otherCalls = 0;
    const std::jthread otherThread(
        [&](const std::stop_token& stop)
        {
            for (; !stop.stop_requested(); std::this_thread::sleep_for(pause))
            {
                other();
                otherCalls.fetch_add(1, std::memory_order_relaxed);
            }
        });
    const auto waitForWholeCall = [&]
    {
        const int before = otherCalls.load(std::memory_order_relaxed);
        while (otherCalls.load(std::memory_order_relaxed) < before + 2)
            std::this_thread::sleep_for(pause);
    };

    waitForWholeCall();
    for (int round = 0; round < rounds; ++round)
    {
        own(round);
        waitForWholeCall();
    }
}

/// Helps to test that a lock isn't released between two steps. Call this function between these steps. It starts
/// `work`, which needs the same lock, on another thread, and then waits for a short time. If the lock is missing, the
/// work runs during this time. After the second step, call get() on the returned future, and check that the work only
/// ran after both steps.
template <typename Work>
[[nodiscard]] std::future<void> tryToInterrupt(Work work)
{
    auto interruption = std::async(std::launch::async, work);
    interruption.wait_for(std::chrono::milliseconds(200));
    return interruption;
}

} // namespace test
