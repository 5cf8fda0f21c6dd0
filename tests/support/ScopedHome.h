// A home folder for one test.

#pragma once

#include "Files.h"

#include <cstdlib>

namespace test
{

/// Points $HOME at a new, empty folder until it ends. Processes that are started meanwhile inherit it.
class ScopedHome : public TempDir
{
public:
    ScopedHome() { setenv("HOME", path().c_str(), 1); }
    ~ScopedHome() { setenv("HOME", before.c_str(), 1); }

private:
    const std::string before = std::getenv("HOME");
};

} // namespace test
