// Lets a test wait until another thread has done something.

#pragma once

#include <chrono>
#include <thread>

namespace test
{

/// Checks the condition repeatedly until it is true. Returns false if it is still false after the timeout.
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
