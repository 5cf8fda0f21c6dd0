// For tests: imitates a full disk.

#pragma once

#include <csignal>

#include <sys/resource.h>

namespace test
{

/// While this object exists, no file can grow beyond `bytes`. Attempts to write more data fail, as on a full disk.
class FileSizeLimit
{
public:
    explicit FileSizeLimit(rlim_t bytes) : formerHandler(std::signal(SIGXFSZ, SIG_IGN))
    {
        getrlimit(RLIMIT_FSIZE, &former);
        const rlimit limit{bytes, former.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }

    ~FileSizeLimit()
    {
        setrlimit(RLIMIT_FSIZE, &former);
        std::signal(SIGXFSZ, formerHandler);
    }

private:
    rlimit former{};
    void (*formerHandler)(int);
};

} // namespace test
