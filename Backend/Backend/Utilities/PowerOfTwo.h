// Rounds block sizes up to a power of two.

#pragma once

#include <bit>
#include <cstdint>

namespace Sampler
{

/// Returns the smallest power of two that is greater than or equal to the number. Returns 0 for 0 and for numbers above
/// 2^31.
constexpr std::uint32_t pow2roundup(std::uint32_t number)
{
    return number == 0 || number > (1u << 31) ? 0 : std::bit_ceil(number);
}

} // namespace Sampler
