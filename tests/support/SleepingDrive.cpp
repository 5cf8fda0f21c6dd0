#include "SleepingDrive.h"

#include "Wait.h"

#include <algorithm>
#include <csignal>
#include <fstream>
#include <string>

#include <spawn.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/wait.h>
#include <unistd.h>

namespace test
{

SleepingDrive::SleepingDrive(const std::filesystem::path& folder) : path(std::filesystem::canonical(folder))
{
    struct stat before, now;
    ::stat(path.c_str(), &before);
    std::string program = "bindfs", staysInForeground = "-f";
    char* arguments[] = {program.data(), staysInForeground.data(), path.data(), path.data(), nullptr};
    if (::posix_spawnp(&server, program.c_str(), nullptr, nullptr, arguments, environ) != 0)
        return;

    const auto hasEnded = [this] { return ::waitpid(server, nullptr, WNOHANG) != 0; };
    // The folder gets another device number when the drive is mounted. stat() only returns this number when the server
    // responds. Wait for this, because a server that is ended before it responds doesn't unmount its drive.
    const auto isMountedNow = [&] { return ::stat(path.c_str(), &now) == 0 && now.st_dev != before.st_dev; };
    waitUntil([&] { return mounted = isMountedNow(), mounted || hasEnded(); });
}

SleepingDrive::~SleepingDrive()
{
    if (!mounted)
        return;
    wakeUp();
    ::kill(server, SIGTERM);
    // If the server receives the signal between two requests, it only notices the signal after the next request. So
    // send requests until the server has ended.
    struct statvfs status;
    waitUntil([&] { return ::statvfs(path.c_str(), &status), ::waitpid(server, nullptr, WNOHANG) != 0; });
}

void SleepingDrive::fallAsleep()
{
    ::kill(server, SIGSTOP);
}

void SleepingDrive::wakeUp()
{
    ::kill(server, SIGCONT);
}

long SleepingDrive::countAnswers() const
{
    // The server needs one read call for each request, so the number of its read calls ("syscr") increases with every
    // request.
    std::ifstream counters("/proc/" + std::to_string(server) + "/io");
    long count = 0;
    for (std::string name; counters >> name >> count && name != "syscr:";)
        ;
    return count;
}

} // namespace test
