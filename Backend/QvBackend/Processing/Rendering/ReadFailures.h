// Informs the user if samples can't be read while they are played, for example because their drive is disconnected.

#pragma once

#include "EngineError.h"

#include <array>
#include <atomic>
#include <chrono>
#include <memory>

namespace Sampler
{

/// If a drive is missing, every note fails. So only the first failure is reported, and no others until `quietTime` has
/// passed without failures. Create this object with std::make_shared.
class ReadFailures : public std::enable_shared_from_this<ReadFailures>
{
public:
    using Clock = std::chrono::steady_clock;

    static constexpr std::chrono::seconds quietTime{30};

    /// Thread-safe. Doesn't lock or allocate memory. Ignores errors that aren't about audio files.
    void note(velmo_result code, const char* message, Clock::time_point now = Clock::now());

private:
    static void reportFirst(const std::shared_ptr<ReadFailures>& self);

    std::atomic<Clock::time_point> endOfBurst{Clock::time_point::min()};
    /// The thread that sets this to true may write the two members below. They must not change until they have been
    /// reported.
    std::atomic<bool> isReportUnderWay{false};
    std::array<char, 4096> firstMessage{};
    velmo_result firstCode = velmo_success;
};

} // namespace Sampler
