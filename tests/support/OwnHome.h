// Keeps tests and benchmarks away from the user's own library, settings and log.

#pragma once

#include "Files.h"

#include <cstdlib>

namespace test
{

/// Points $HOME at an empty folder that goes when the process ends.
inline void useOwnHome()
{
    static const TempDir home;
    setenv("HOME", home.path().c_str(), 1);
}

} // namespace test
