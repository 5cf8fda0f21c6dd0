// Makes two threads meet, however busy the machine is.

#pragma once

#include <atomic>
#include <chrono>
#include <future>
#include <thread>

namespace test
{

/// Calls `own(round)` for each round, while another thread calls `other()` again and again: before the first round,
/// between any two, and after the last. The thread sanitizer sees nothing here that orders the two, so it reports
/// whatever they share without a lock, also when they happen not to collide.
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

/// For a callback in the middle of a guarded change: starts `work` on another thread, and leaves it the time to get in
/// between if nothing holds it back. The result waits for its end.
template <typename Work>
[[nodiscard]] std::future<void> tryToInterrupt(Work work)
{
    auto interruption = std::async(std::launch::async, work);
    interruption.wait_for(std::chrono::milliseconds(200));
    return interruption;
}

} // namespace test
