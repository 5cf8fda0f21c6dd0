// Runs a loop over samples with AVX2 instructions, if the processor has them. For this, the loop is compiled twice. The
// result is the same in both cases, because multiplications and additions aren't fused.
#pragma once

#if defined(__x86_64__)

template <typename Loop>
[[gnu::target("avx2"), gnu::flatten]] auto velmo_run_with_avx2(Loop loop)
{
    return loop();
}

/// `loop` should capture its variables by value. Then the compiler knows that writing to the samples doesn't change
/// these variables, and can create faster code.
template <typename Loop>
auto velmo_run_with_simd(Loop loop)
{
    return __builtin_cpu_supports("avx2") ? velmo_run_with_avx2(loop) : loop();
}

#else

template <typename Loop>
auto velmo_run_with_simd(Loop loop)
{
    return loop();
}

#endif
