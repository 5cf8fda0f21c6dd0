// For tests: a drive that can stop responding, like a network drive whose server was switched off.

#pragma once

#include <filesystem>
#include <string>

#include <sys/types.h>

namespace test
{

/// As long as this object exists, a drive is mounted at `folder`. The drive contains the files that were already in
/// this folder. If the test isn't allowed to mount anything, isMounted() returns false.
class SleepingDrive
{
public:
    /// The drive responds until fallAsleep() is called.
    explicit SleepingDrive(const std::filesystem::path& folder);
    ~SleepingDrive();
    SleepingDrive(const SleepingDrive&) = delete;
    SleepingDrive& operator=(const SleepingDrive&) = delete;

    bool isMounted() const { return mounted; }

    /// From now on, each thread that accesses the drive is blocked until wakeUp() is called.
    void fallAsleep();
    void wakeUp();

    /// Returns a number that increases whenever the drive responds to a request.
    long countAnswers() const;

private:
    std::string path;
    pid_t server = -1;
    bool mounted = false;
};

} // namespace test
