/*
 * Checks the helper functions with values at their limits: the longest name, the end of the ring,
 * empty ranges and the last table entry. The searches are compared with `std::equal_range`, and
 * the other functions with results worked out by hand.
 */
#include "runtime/velmo_utilities.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

TEST(EngineUtilities, ANameHasOneTo31BytesAndNoSlash)
{
    EXPECT_TRUE(velmo_is_valid_name(std::string(31, 'a').c_str()));
    EXPECT_FALSE(velmo_is_valid_name(std::string(32, 'a').c_str()));
    // The cast gives null the same type as the literals, which the braced list needs to deduce its
    // element type.
    for (const char* name : {"", "a/b", static_cast<const char*>(nullptr)})
        EXPECT_FALSE(velmo_is_valid_name(name));
}

TEST(EngineUtilities, ConvertsTimesAndLevels)
{
    EXPECT_EQ(velmo_get_frames_per_beat(8, 120, 48000), 12000);
    EXPECT_EQ(velmo_milliseconds_to_frames(500, 44100), 22050);
    // This is exactly the threshold, which still counts as zero. The plain formula would give
    // 0.00048 frames.
    EXPECT_EQ(velmo_milliseconds_to_frames(0.00001, 48000), 0);
    EXPECT_EQ(velmo_frames_to_milliseconds(22050, 44100), 500);
    EXPECT_EQ(velmo_frames_to_milliseconds(22050, 0), 0);
    EXPECT_FLOAT_EQ(velmo_millibel_to_linear(-2000), 0.1f);
}

TEST(EngineUtilities, CursorsWrapAroundTheRing)
{
    // The second pair ends exactly at the end of the ring, so nothing wraps. The third has one
    // element before the end and three after it.
    for (const auto& [position, wrapped] : {std::pair{2u, 0u}, {4u, 0u}, {7u, 3u}})
    {
        // 99 is no possible result, so an output that isn't written is noticed.
        uint32_t first = 99, second = 99;
        velmo_get_chunks_to_read(position, 4, 8, &first, nullptr);
        velmo_get_chunks_to_read(position, 4, 8, nullptr, &second);
        EXPECT_EQ(first, 4 - wrapped);
        EXPECT_EQ(second, wrapped);
    }
    EXPECT_EQ(velmo_advance_cursor(7, 3, 8), 2u);
    EXPECT_EQ(velmo_rewind_cursor(1, 3, 8), 6u);
    // Goes back by more than one whole turn, and the next line by exactly two.
    EXPECT_EQ(velmo_rewind_cursor(5, 11, 8), 2u);
    EXPECT_EQ(velmo_rewind_cursor(5, 16, 8), 5u);
}

TEST(EngineUtilities, LowerAndUpperBoundAgreeWithTheStandardLibrary)
{
    const velmo_comparison compare = [](const void* first, const void* second)
    { return *static_cast<const int*>(first) - *static_cast<const int*>(second); };
    const int sorted[] = {1, 2, 2, 3, 5, 5, 5};
    // Tests each prefix, including the empty one, to cover even and odd lengths.
    for (uint32_t count = 0; count <= std::size(sorted); ++count)
    {
        // 0, 4 and 6 don't occur in the array, so they test a key before, between and after the
        // elements.
        for (int key = 0; key <= 6; ++key)
        {
            const auto [lower, upper] = std::equal_range(sorted, sorted + count, key);
            EXPECT_EQ(velmo_lower_bound(&key, sorted, count, sizeof(int), compare), lower - sorted);
            EXPECT_EQ(velmo_upper_bound(&key, sorted, count, sizeof(int), compare), upper - sorted);
        }
    }
}

TEST(EngineUtilities, ConvertsMidiValues)
{
    // Controller 11 is the last one in the table, and 12 is the first beyond it.
    for (const auto& [controller, value] : {std::pair{0, 0}, {1, 64}, {7, 127}, {10, 64}, {11, 127}, {12, 0}})
        EXPECT_EQ(velmo_get_default_midi_controller_value(controller), value);

    EXPECT_EQ(velmo_midi_convert_bytes_to_pitch_wheel(0xC0, 0x81), 8193);
    uint8_t msb = 0, lsb = 0;
    velmo_midi_convert_pitch_wheel_to_bytes(16382, &msb, &lsb);
    EXPECT_EQ(msb, 0x7F);
    EXPECT_EQ(lsb, 0x7E);
}

TEST(EngineUtilities, StereoWidthTouchesItsTwoChannelsOnly)
{
    const auto widened = [](double width)
    {
        // Two frames of three channels. The 9 in the middle channel must stay as it is.
        std::vector<float> samples{1, 9, 0, 0, 9, 1};
        velmo_change_stereo_width(samples.data(), 3, 0, 2, 2, width);
        return samples;
    };
    EXPECT_EQ(widened(0), (std::vector<float>{0.5, 9, 0.5, 0.5, 9, 0.5}));
    // In the first frame, mid is 1 * 0.25 and side is -1 * 0.75, so left becomes 1 and right -0.5.
    EXPECT_EQ(widened(3), (std::vector<float>{1, 9, -0.5, -0.5, 9, 1}));
}
