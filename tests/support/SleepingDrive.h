// A drive that is there and doesn't answer, as a network drive that was switched off.

#pragma once

#include <filesystem>
#include <string>

#include <sys/types.h>

namespace test
{

/// Stands before a folder, whose files it shows, until it ends. Where no program may mount anything it isn't mounted.
class SleepingDrive
{
public:
    /// Still awake.
    explicit SleepingDrive(const std::filesystem::path& folder);
    ~SleepingDrive();
    SleepingDrive(const SleepingDrive&) = delete;
    SleepingDrive& operator=(const SleepingDrive&) = delete;

    bool isMounted() const { return mounted; }

    /// From now on the system holds whoever touches it.
    void fallAsleep();
    void wakeUp();

    /// How much it has been asked until now.
    long countAnswers() const;

private:
    std::string path;
    pid_t server = -1;
    bool mounted = false;
};

} // namespace test
