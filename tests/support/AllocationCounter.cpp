#include "AllocationCounter.h"

#include <cerrno>

namespace
{
thread_local std::size_t allocationCount = 0;
thread_local std::size_t releaseCount = 0;
} // namespace

#pragma GCC visibility push(default)
extern "C"
{
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)

    // The sanitizers have their own memory allocator. It calls these functions whenever memory is allocated or freed.
    void __sanitizer_malloc_hook(const volatile void*, std::size_t)
    {
        ++allocationCount;
    }
    void __sanitizer_free_hook(const volatile void*)
    {
        ++releaseCount;
    }

#else

    void* __libc_malloc(std::size_t);
    void* __libc_calloc(std::size_t, std::size_t);
    void* __libc_realloc(void*, std::size_t);
    void* __libc_memalign(std::size_t, std::size_t);
    void __libc_free(void*);

    void* malloc(std::size_t size) noexcept
    {
        ++allocationCount;
        return __libc_malloc(size);
    }

    void* calloc(std::size_t count, std::size_t size) noexcept
    {
        ++allocationCount;
        return __libc_calloc(count, size);
    }

    void* realloc(void* block, std::size_t size) noexcept
    {
        ++allocationCount;
        return __libc_realloc(block, size);
    }

    void* aligned_alloc(std::size_t alignment, std::size_t size) noexcept
    {
        ++allocationCount;
        return __libc_memalign(alignment, size);
    }

    int posix_memalign(void** block, std::size_t alignment, std::size_t size) noexcept
    {
        *block = aligned_alloc(alignment, size);
        return *block != nullptr ? 0 : ENOMEM;
    }

    void free(void* block) noexcept
    {
        releaseCount += block != nullptr;
        __libc_free(block);
    }

#endif
}
#pragma GCC visibility pop

namespace test
{

AllocationCounter::AllocationCounter() : allocationsBefore(allocationCount), releasesBefore(releaseCount) {}

std::size_t AllocationCounter::allocations() const
{
    return allocationCount - allocationsBefore;
}

std::size_t AllocationCounter::releases() const
{
    return releaseCount - releasesBefore;
}

} // namespace test
