#include "dsp/velmo_channel_converter.h"

#include "support/AllocationCounter.h"
#include "testing/CountingMemory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace
{

using Samples = std::vector<float>;

struct ChannelConverter : testing::Test
{
    ChannelConverter() { velmo_channel_converter_initialize(&converter, memory.table()); }
    ~ChannelConverter() override { velmo_channel_converter_destroy(&converter); }

    Samples convert(const Samples& input, uint8_t from, uint8_t to)
    {
        const uint32_t frames = input.size() / from;
        velmo_vector_clear(&converter.buffer, true);
        std::ranges::copy(input, velmo_channel_converter_prepare_conversion(&converter, from, to, input.size()));
        const test::AllocationCounter counter;
        const float* output = velmo_channel_converter_convert(&converter, frames);
        EXPECT_EQ(counter.allocations(), 0u);
        return {output, output + frames * to};
    }

    test::CountingMemory memory;
    velmo_channel_converter converter;
};

TEST_F(ChannelConverter, MonoAndStereoKeepTheirLevel)
{
    EXPECT_EQ(convert({1, 2, 3}, 1, 2), (Samples{1, 1, 2, 2, 3, 3}));
    EXPECT_EQ(convert({1, 1, 2, 0, 0, -4}, 2, 1), (Samples{1, 1, -2}));
    EXPECT_EQ(convert(Samples(32, 0.5f), 16, 16), Samples(32, 0.5f));
}

TEST_F(ChannelConverter, ConvertsBetweenAllLayoutsUpToEightChannels)
{
    constexpr int frames = 37;
    for (uint8_t from = 1; from <= 8; ++from)
    {
        for (uint8_t to = 1; to <= 8; ++to)
        {
            SCOPED_TRACE(std::to_string(from) + " to " + std::to_string(to));
            const Samples output = convert(Samples(frames * from, 0.5f), from, to);
            EXPECT_GT(output[0], 0.1f);
            for (size_t index = to; index < output.size(); ++index)
                ASSERT_NEAR(output[index], output[index % to], 1e-6);
        }
    }
}

TEST_F(ChannelConverter, RefusesUnsupportedLayoutsAndSizes)
{
    const std::tuple<uint8_t, uint8_t, uint32_t> cases[] = {{0, 2, 8}, {9, 2, 9}, {2, 9, 8},       {17, 17, 17},
                                                            {2, 1, 0}, {2, 1, 7}, {1, 8, 1u << 31}};
    for (const auto& [from, to, samples] : cases)
        EXPECT_EQ(velmo_channel_converter_prepare_conversion(&converter, from, to, samples), nullptr);
    memory.failAt(1);
    EXPECT_EQ(velmo_channel_converter_prepare_conversion(&converter, 1, 2, 8), nullptr);
    EXPECT_EQ(velmo_channel_converter_convert(&converter, 1), nullptr);

    ASSERT_NE(velmo_channel_converter_prepare_conversion(&converter, 1, 2, 8), nullptr);
    EXPECT_EQ(velmo_channel_converter_convert(&converter, 9), nullptr);
}

} // namespace
