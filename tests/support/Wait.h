// Waiting for another thread without betting on the machine's speed.

#pragma once

#include <chrono>
#include <thread>

namespace test
{

/// Asks until the condition holds. False when it still doesn't after the time-out.
template <typename Condition>
bool waitUntil(Condition&& condition, std::chrono::milliseconds timeout = std::chrono::seconds(60))
{
    const auto deadline = std::chrono::steady_clock::now() + timeout;
    while (!condition())
    {
        if (std::chrono::steady_clock::now() > deadline)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

} // namespace test
