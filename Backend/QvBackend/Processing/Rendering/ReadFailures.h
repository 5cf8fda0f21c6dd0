// Tells the user when samples can't be read while they play, as when their drive is gone.

#pragma once

#include "EngineError.h"

#include <array>
#include <atomic>
#include <chrono>
#include <memory>

namespace Sampler
{

/// One error for each burst of failures, since every note brings its own. It is held by a shared pointer.
class ReadFailures : public std::enable_shared_from_this<ReadFailures>
{
public:
    using Clock = std::chrono::steady_clock;

    /// A burst ends when nothing has failed for so long.
    static constexpr std::chrono::seconds quietTime{30};

    /// Any thread: no locks, no allocation. Of the engine's messages it heeds those about audio files.
    void note(velmo_result code, const char* message, Clock::time_point now = Clock::now());

private:
    static void reportFirst(const std::shared_ptr<ReadFailures>& self);

    std::atomic<Clock::time_point> endOfBurst{Clock::time_point::min()};
    /// Whoever sets it owns the message, until that is reported.
    std::atomic<bool> isReportUnderWay{false};
    std::array<char, 4096> firstMessage{};
    velmo_result firstCode = velmo_success;
};

} // namespace Sampler
