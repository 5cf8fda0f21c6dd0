// Asks a future without waiting for it.

#pragma once

#include <chrono>
#include <future>

namespace threading
{

/// The future is a valid one.
template <typename Future>
bool isReady(const Future& future)
{
    return future.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

} // namespace threading
