/*
 * Checks with fixed values that bytes are swapped only when the byte orders differ, and that bit
 * fields are counted from the most significant bit.
 */
#include "runtime/velmo_bits.h"

#include <gtest/gtest.h>

TEST(Bits, BytesAreSwappedOnlyIfTheByteOrderDiffers)
{
    EXPECT_EQ(velmo_swap_64(0x0102030405060708), 0x0807060504030201u);
    EXPECT_EQ(velmo_convert_big_endian_to_host_16(0x01F2, velmo_byte_order_little_endian), 0xF201);
    EXPECT_EQ(velmo_convert_host_to_big_endian_16(0x01F2, velmo_byte_order_big_endian), 0x01F2);
    EXPECT_EQ(velmo_convert_little_endian_to_host_32(0x01020304, velmo_byte_order_little_endian), 0x01020304u);
    EXPECT_EQ(velmo_convert_host_to_little_endian_32(0x01020304, velmo_byte_order_big_endian), 0x04030201u);
}

TEST(Bits, BitPositionsAreCountedFromTheMostSignificantBit)
{
    EXPECT_EQ(velmo_extract_bits_8(0xA5, 1, 4), 0xA);
    EXPECT_EQ(velmo_extract_bits_8(0xA5, 5, 8), 0x5);
    // Shifting left by 4 drops the A and gives 0xBCD0. Shifting right by 16 - 1 - 7 = 8 then
    // leaves 0xBC.
    EXPECT_EQ(velmo_extract_bits_16(0xABCD, 5, 12), 0xBC);
    EXPECT_EQ(velmo_extract_bits_32(0x89ABCDEF, 1, 32), 0x89ABCDEFu);
}
