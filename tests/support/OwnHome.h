// For tests and benchmarks: prevents them from using the user's own library, settings and log.

#pragma once

#include "Files.h"

#include <cstdlib>

namespace test
{

/// Sets $HOME to a new, empty folder. The folder is deleted when the process ends.
inline void useOwnHome()
{
    static const TempDir home;
    setenv("HOME", home.path().c_str(), 1);
}

} // namespace test
