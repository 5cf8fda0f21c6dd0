// Gives a test its own home folder, so that the test doesn't change the user's files.

#pragma once

#include "Files.h"

#include <cstdlib>

namespace test
{

/// As long as this object exists, $HOME is a new, empty folder. Processes that are started meanwhile use it too.
class ScopedHome : public TempDir
{
public:
    ScopedHome() { setenv("HOME", path().c_str(), 1); }
    ~ScopedHome() { setenv("HOME", before.c_str(), 1); }

private:
    const std::string before = std::getenv("HOME");
};

} // namespace test
