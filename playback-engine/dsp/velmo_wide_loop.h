// Runs a plain loop over samples with the processor's wide instructions, where it has them. The loop is compiled twice
// and gives the same result either way: multiplications and additions are not fused.
#pragma once

#if defined(__x86_64__)

template <typename Loop>
[[gnu::target("avx2"), gnu::flatten]] auto velmo_run_with_avx2(Loop loop)
{
    return loop();
}

/// `loop` captures by value, so that the compiler sees that its stores change no bounds or gains.
template <typename Loop>
auto velmo_run_wide(Loop loop)
{
    return __builtin_cpu_supports("avx2") ? velmo_run_with_avx2(loop) : loop();
}

#else

template <typename Loop>
auto velmo_run_wide(Loop loop)
{
    return loop();
}

#endif
