#include "dsp/velmo_buffer.h"

#include "dsp/velmo_tweener.h"
#include "testing/CountingMemory.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{

struct Buffer : testing::Test
{
    static constexpr uint32_t frames = 8;

    Buffer()
    {
        for (velmo_buffer* buffer : {&first, &second})
        {
            EXPECT_EQ(velmo_buffer_initialize(buffer, memory.table(), frames, 2), velmo_success);
            std::fill_n(velmo_buffer_get(buffer), 2 * frames, 1.0f);
        }
    }
    ~Buffer() override
    {
        velmo_buffer_destroy(&first);
        velmo_buffer_destroy(&second);
    }

    static bool holdsOnly(const velmo_buffer& buffer, float value)
    {
        return std::ranges::count(buffer.samples, value) == buffer.samples.size &&
               velmo_buffer_is_silent(&buffer) == (value == 0.0f);
    }

    test::CountingMemory memory;
    velmo_buffer first;
    velmo_buffer second;
};

TEST_F(Buffer, TheSilentFlagIsCorrectAfterCopyingAndMixing)
{
    first.flags = velmo_buffer_flag_in_use;
    velmo_buffer_mix(&first, &second);
    EXPECT_TRUE(holdsOnly(first, 2));
    velmo_buffer_silence(&second);
    velmo_buffer_mix(&first, &second);
    EXPECT_TRUE(holdsOnly(first, 2));
    velmo_buffer_mix(&second, &first);
    EXPECT_TRUE(holdsOnly(second, 2));
    velmo_buffer_silence(&second);
    velmo_buffer_copy(&first, &second);
    EXPECT_TRUE(holdsOnly(first, 0));
    EXPECT_TRUE(first.flags & velmo_buffer_flag_in_use);
}

TEST_F(Buffer, SilencingAShortBlockDoesNotSilenceALongerOne)
{
    velmo_buffer_set_frames(&first, 2);
    velmo_buffer_silence(&first);
    velmo_buffer_set_frames(&first, frames);
    EXPECT_EQ(first.samples[4], 1.0f);
    velmo_buffer_silence(&first);
    EXPECT_TRUE(holdsOnly(first, 0));
}

TEST_F(Buffer, AVolumeRampChangesInStepsAndContinuesDuringSilence)
{
    velmo_tweener ramp{.start_value = velmo_double_parameter(0),
                       .target_value = velmo_double_parameter(-100),
                       .total_frames = 15,
                       .remaining_frames = 15};
    velmo_buffer_set_volume(&first, 20);
    velmo_buffer_set_volume_with_tweener(&first, &ramp, 3);
    const float expected[frames] = {10, 10, 10, 1, 1, 1, 0.1f, 0.1f};
    for (uint32_t index = 0; index < 2 * frames; ++index)
        EXPECT_FLOAT_EQ(first.samples[index], expected[index / 2]);
    EXPECT_EQ(ramp.remaining_frames, 7u);

    velmo_buffer_silence(&first);
    velmo_buffer_set_volume_with_tweener(&first, &ramp, 3);
    EXPECT_TRUE(velmo_tweener_complete(&ramp));
    EXPECT_TRUE(holdsOnly(first, 0));
}

} // namespace
