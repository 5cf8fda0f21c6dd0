// Counts what one thread asks of the system's allocator.

#pragma once

#include <cstddef>

namespace test
{

/// Counts the calls of malloc, free and their kin (and so of new and delete) that the creating thread makes from now
/// on, in any library of the process.
class AllocationCounter
{
public:
    AllocationCounter();

    std::size_t allocations() const;
    std::size_t releases() const;

private:
    std::size_t allocationsBefore;
    std::size_t releasesBefore;
};

} // namespace test
