// Functions that decoders use to convert the byte order and to read bit fields.
#pragma once

#include <bit>
#include <concepts>
#include <cstdint>

constexpr uint8_t velmo_byte_order_little_endian = 1;
constexpr uint8_t velmo_byte_order_big_endian = 2;

constexpr bool velmo_is_little_endian()
{
    return std::endian::native == std::endian::little;
}

template <std::unsigned_integral T>
constexpr T velmo_swap(T value)
{
    T swapped = 0;
    for (unsigned byte = 0; byte < sizeof(T); ++byte)
        swapped = static_cast<T>(swapped << 8 | (value >> 8 * byte & 0xFF));
    return swapped;
}

/// Converts a number from big endian to the byte order of the host, or back.
template <std::unsigned_integral T>
constexpr T velmo_convert_big_endian(T value, uint8_t host_byte_order)
{
    return host_byte_order == velmo_byte_order_little_endian ? velmo_swap(value) : value;
}

/// Converts a number from little endian to the byte order of the host, or back.
template <std::unsigned_integral T>
constexpr T velmo_convert_little_endian(T value, uint8_t host_byte_order)
{
    return host_byte_order == velmo_byte_order_big_endian ? velmo_swap(value) : value;
}

/// Returns the bits from `first` to `last`, shifted to the right. The most significant bit is bit 1.
template <std::unsigned_integral T>
constexpr T velmo_extract_bits(T value, unsigned first, unsigned last)
{
    const auto left_aligned = static_cast<T>(value << (first - 1));
    return static_cast<T>(left_aligned >> (8 * sizeof(T) - 1 - (last - first)));
}

inline constexpr auto& velmo_swap_16 = velmo_swap<uint16_t>;
inline constexpr auto& velmo_swap_32 = velmo_swap<uint32_t>;
inline constexpr auto& velmo_swap_64 = velmo_swap<uint64_t>;

inline constexpr auto& velmo_convert_big_endian_to_host_16 = velmo_convert_big_endian<uint16_t>;
inline constexpr auto& velmo_convert_big_endian_to_host_32 = velmo_convert_big_endian<uint32_t>;
inline constexpr auto& velmo_convert_big_endian_to_host_64 = velmo_convert_big_endian<uint64_t>;

inline constexpr auto& velmo_convert_host_to_big_endian_16 = velmo_convert_big_endian<uint16_t>;
inline constexpr auto& velmo_convert_host_to_big_endian_32 = velmo_convert_big_endian<uint32_t>;
inline constexpr auto& velmo_convert_host_to_big_endian_64 = velmo_convert_big_endian<uint64_t>;

inline constexpr auto& velmo_convert_little_endian_to_host_16 = velmo_convert_little_endian<uint16_t>;
inline constexpr auto& velmo_convert_little_endian_to_host_32 = velmo_convert_little_endian<uint32_t>;
inline constexpr auto& velmo_convert_little_endian_to_host_64 = velmo_convert_little_endian<uint64_t>;

inline constexpr auto& velmo_convert_host_to_little_endian_16 = velmo_convert_little_endian<uint16_t>;
inline constexpr auto& velmo_convert_host_to_little_endian_32 = velmo_convert_little_endian<uint32_t>;
inline constexpr auto& velmo_convert_host_to_little_endian_64 = velmo_convert_little_endian<uint64_t>;

inline constexpr auto& velmo_extract_bits_8 = velmo_extract_bits<uint8_t>;
inline constexpr auto& velmo_extract_bits_16 = velmo_extract_bits<uint16_t>;
inline constexpr auto& velmo_extract_bits_32 = velmo_extract_bits<uint32_t>;
