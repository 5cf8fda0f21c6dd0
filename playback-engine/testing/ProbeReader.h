// A data reader of local files for tests, which counts what it is asked and can be slow, broken or held up.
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

/// Outlives the mixers that it is given to. Thread-safe.
class ProbeReader
{
public:
    ProbeReader();

    const velmo_data_reader_functions* table() const { return &functions; }

    /// While the gate is shut, every open, seek and read waits at it.
    void shutGate();
    void openGate();

    /// The names of the files, without their folders, in the order in which they were opened.
    std::vector<std::string> openedFiles() const;

    std::atomic<std::chrono::microseconds> delay{}; ///< For every open, seek and read.
    std::atomic<bool> failsToRead = false;
    std::atomic<bool> isLate = false;            ///< Threads with a DriveTimeLimit have to give up every open and read.
    std::atomic<std::chrono::seconds> silence{}; ///< ... of a drive that hasn't answered for so long.

    std::atomic<int> instances = 0;
    std::atomic<int> reads = 0;
    std::atomic<int> callsInProgress = 0; ///< Those that wait at the gate too.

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
