// For tests of real-time code, which must not allocate or free memory.

#pragma once

#include <cstddef>

namespace test
{

/// Counts all calls of functions such as malloc() and free() on the thread that creates this object. Calls by `new`,
/// `delete` and libraries count too.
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
