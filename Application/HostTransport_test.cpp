#include "HostTransport.h"

#include "testing/PlayHead.h"

#include <gtest/gtest.h>

TEST(HostTransport, APositionThatWasToldOnceMovesOnOnlyWhileTheHostPlays)
{
    Sampler::HostTransport transport;
    test::PlayHead host;
    EXPECT_EQ(transport.beginBlock(nullptr, 0.5).bpm, 0.0);

    for (const bool isPlaying : {true, false})
    {
        host.tellTempo(90.0);
        host.position->setPpqPosition(8.0);
        host.position->setIsPlaying(isPlaying);
        const auto told = transport.beginBlock(&host, 2.0);
        EXPECT_EQ(told.ppqPosition, 8.0);
        EXPECT_TRUE(told.isTold);

        host.position = juce::nullopt;
        const auto expected = transport.beginBlock(&host, 4.0);
        EXPECT_EQ(expected.ppqPosition, isPlaying ? 11.0 : 8.0);
        EXPECT_FALSE(expected.isTold);
        EXPECT_EQ(transport.beginBlock(&host, 1.0).ppqPosition, isPlaying ? 17.0 : 8.0);
    }
}
