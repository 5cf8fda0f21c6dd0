// Turns off denormal numbers while audio is rendered. These are extremely small numbers, which occur when a sound fades
// out. Many processors calculate very slowly with them.
#pragma once

#include <cstdint>

#if defined(__x86_64__)
#include <xmmintrin.h>
#endif

/// Makes the calling thread treat denormal numbers as zero until the end of the scope.
class velmo_denormal_guard
{
public:
    velmo_denormal_guard() { set_mode(saved_mode | flush_to_zero); }
    ~velmo_denormal_guard() { set_mode(saved_mode); }

    velmo_denormal_guard(const velmo_denormal_guard&) = delete;
    velmo_denormal_guard& operator=(const velmo_denormal_guard&) = delete;

private:
#if defined(__x86_64__)
    // These two bits make the processor replace denormal numbers by 0. One bit is for the results of calculations, and
    // the other bit is for their inputs.
    static constexpr uint64_t flush_to_zero = 0x8040;

    static uint64_t get_mode()
    {
        return _mm_getcsr();
    }
    static void set_mode(uint64_t mode)
    {
        _mm_setcsr(static_cast<unsigned>(mode));
    }
#elif defined(__aarch64__)
    static constexpr uint64_t flush_to_zero = 1 << 24;

    static uint64_t get_mode()
    {
        uint64_t mode;
        asm volatile("mrs %0, fpcr" : "=r"(mode));
        return mode;
    }
    static void set_mode(uint64_t mode)
    {
        asm volatile("msr fpcr, %0" : : "r"(mode));
    }
#else
#error "How does this processor flush denormal numbers?"
#endif

    const uint64_t saved_mode = get_mode();
};
