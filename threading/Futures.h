// Adds the function isReady(), which std::future and std::shared_future lack.

#pragma once

#include <chrono>
#include <future>

namespace threading
{

/// The future must be valid.
template <typename Future>
bool isReady(const Future& future)
{
    return future.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

} // namespace threading
