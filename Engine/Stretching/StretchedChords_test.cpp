// Stretched notes through the whole engine, live.

#include "support/AllocationCounter.h"
#include "support/Measure.h"
#include "support/Tones.h"
#include "support/Wait.h"
#include "testing/PlayingEngine.h"

#include <gtest/gtest.h>

namespace
{

constexpr int rate = 48000;
constexpr std::uint16_t blockFrames = 512;

struct StretchedNotes : testing::Test
{
    void load(float quality, const std::string& opcodes = "")
    {
        test::writeWave(engine.folder / "a.wav", test::sine({.seconds = 3, .channels = 2, .sampleRate = rate}));
        const auto patch = engine.loadPatch("<region> sample=a.wav bpmcenter=150 ampeg_attack=0.01 " + opcodes);
        engine.sfzPlayerGeneratorSetPatchCluster("x", patch, engine.sfzPlayerGeneratorAddPatchCluster("x", quality));
        engine.preloadAudioFileSection(engine.folder / "a.wav", 0, 3, engine.preloadDecoded);
        engine.setCurrentFramesPerBuffer(blockFrames);
    }

    /// Allocates nothing.
    bool rendersSound()
    {
        float* channels[]{left.data(), right.data()};
        engine.renderStereoBuses(channels, 2, blockFrames);
        return test::peak(left) > 0;
    }

    /// From the block in which it starts.
    std::vector<float> playNote()
    {
        engine.noteOn(62);
        EXPECT_TRUE(test::waitUntil([&] { return rendersSound(); }));
        std::vector<float> heard = left;
        std::ranges::copy(engine.render(20 * blockFrames)[0], std::back_inserter(heard));
        engine.noteOff(62);
        engine.render(blockFrames);
        return heard;
    }

    test::PlayingEngine engine{rate};
    std::vector<float> left = std::vector<float>(blockFrames), right = left;
};

TEST_F(StretchedNotes, StartLateButWholeWhenLiveAndOnTimeOffline)
{
    load(0.5f);
    const std::vector<float> offline = playNote();
    engine.noteOn(62);
    EXPECT_TRUE(rendersSound());
    engine.noteOff(62);
    engine.render(blockFrames);

    engine.setOffline(false);
    EXPECT_LT(test::largestDifference(playNote(), offline), 1e-5);
}

TEST_F(StretchedNotes, MoreThanAreInStockAllPlayAndTheAudioThreadAllocatesNothing)
{
    load(1.0f, "pitch_keytrack=0 end=20000");
    engine.setOffline(false);
    playNote();

    const test::AllocationCounter counter;
    for (std::uint8_t key = 40; key < 64; ++key)
        engine.noteOn(key);
    // Only by playing to its end does a held voice go.
    EXPECT_TRUE(
        test::waitUntil([&] { return !rendersSound() && engine.sfzPlayerGeneratorGetActiveVoiceCount("x") == 0; }));
    EXPECT_EQ(counter.allocations() + counter.releases(), 0u);
}

TEST_F(StretchedNotes, AStopInTheMiddleOfTheirStartLeavesNothingForTheNext)
{
    load(0.5f);
    engine.setOffline(false);
    const std::vector<float> first = playNote();
    for (int round = 0; round < 5; ++round)
    {
        for (std::uint8_t key = 50; key < 58; ++key)
            engine.noteOn(key);
        rendersSound();
        engine.stop();
        engine.start();
        EXPECT_LT(test::largestDifference(playNote(), first), 1e-5);
    }
}

} // namespace
