// Reads local files for tests, and counts the calls. It can also be slow, fail, or block until the test lets it
// continue.
#pragma once

#include "velmo_tables.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <string>
#include <vector>

namespace test
{

/// Must outlive the mixers that use it. Thread-safe.
class ProbeReader
{
public:
    ProbeReader();

    const velmo_data_reader_functions* table() const { return &functions; }

    /// While the gate is shut, all calls of open, seek and read wait.
    void shutGate();
    void openGate();

    /// Returns the names of the files without their folders, in the order in which they were opened.
    std::vector<std::string> openedFiles() const;

    std::atomic<std::chrono::microseconds> delay{}; ///< How long each open, seek and read takes at least.
    std::atomic<bool> failsToRead = false;
    /// If true, each open and read fails on threads with a DriveTimeLimit, as if the drive didn't respond in time.
    std::atomic<bool> isLate = false;
    std::atomic<std::chrono::seconds> silence{}; ///< Only if `isLate` is true: how long the drive hasn't responded.

    std::atomic<int> instances = 0;
    std::atomic<int> reads = 0;
    std::atomic<int> callsInProgress = 0; ///< Includes the calls that wait at the gate.

private:
    struct Instance;

    void pass();
    bool isGivenUp() const;

    velmo_data_reader_functions files{};
    velmo_data_reader_functions functions{};
    mutable std::mutex mutex;
    std::condition_variable gateOpened;
    bool isGateShut = false;
    std::vector<std::string> opened;
};

} // namespace test
