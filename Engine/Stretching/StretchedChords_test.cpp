// Tests how the whole engine plays time-stretched notes.

#include "support/AllocationCounter.h"
#include "support/Measure.h"
#include "support/Tones.h"
#include "support/Wait.h"
#include "testing/PlayingEngine.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace
{

constexpr int rate = 48000;
constexpr std::uint16_t blockFrames = 512;
/// The maximum difference between the samples of two equal notes. Small differences are possible, because the stretcher
/// rounds the lengths of its windows.
constexpr double rounding = 0.002;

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

    /// Doesn't allocate memory, because some tests count allocations.
    bool rendersSound()
    {
        float* channels[]{left.data(), right.data()};
        engine.renderStereoBuses(channels, 2, blockFrames);
        return test::peak(left) > 0;
    }

    /// Returns the audio of the note, beginning with the block in which the note becomes audible.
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

TEST_F(StretchedNotes, MayStartLateButAreCompleteWhenPlayedLiveAndStartOnTimeOffline)
{
    load(0.5f);
    const std::vector<float> offline = playNote();
    engine.noteOn(62);
    EXPECT_TRUE(rendersSound());
    engine.noteOff(62);
    engine.render(blockFrames);

    engine.setOffline(false);
    EXPECT_LT(test::largestDifference(playNote(), offline), rounding);
}

TEST_F(StretchedNotes, SoundTheSameAtAllMicPositionsAndBlockSizesWhenTheTempoChanges)
{
    load(1.0f,
         "pitch_keytrack=0 pan=-100 <region> sample=a.wav bpmcenter=150 ampeg_attack=0.01 pitch_keytrack=0 pan=100");
    engine.sfzPlayerGeneratorSetPatchClusterAutoTempo("x", 1, true);
    std::vector<float> first;
    for (const std::uint16_t frames : {64, 512, 1000})
    {
        const auto play = [&](double tempo, std::size_t count)
        {
            engine.sfzPlayerGeneratorSendTempoChangeEvent("x", 0, tempo);
            test::Outputs outputs = engine.render(count, frames);
            EXPECT_TRUE(outputs[0] == outputs[1]);
            return outputs[0];
        };
        play(150, frames);
        engine.noteOn();
        std::vector<float> heard = play(150, 64000);
        std::ranges::copy(play(100, 64000), std::back_inserter(heard));
        EXPECT_GT(test::rms(std::span(heard).last(blockFrames)), 0.1);
        if (first.empty())
            first = heard;
        EXPECT_EQ(heard, first) << frames;
        engine.stop();
        engine.start();
    }
}

TEST_F(StretchedNotes, StayOnTheBeatIfTheirPitchJumpsAtTheOriginalTempo)
{
    test::Audio source = test::sine({.seconds = 3, .channels = 2, .sampleRate = rate});
    std::ranges::fill(std::span(source.samples).first(2 * rate * 2), 0.0f);
    for (const float quality : {0.5f, 1.0f})
        for (const char* depth : {"0", "1200", "-1200"})
        {
            test::PlayingEngine player{rate};
            test::writeWave(player.folder / "a.wav", source);
            const auto patch = player.loadPatch(
                std::string("<region> sample=a.wav bpmcenter=120 pitcheg_delay=0.5 pitcheg_depth=") + depth);
            player.sfzPlayerGeneratorSetPatchCluster("x", patch,
                                                     player.sfzPlayerGeneratorAddPatchCluster("x", quality));
            player.noteOn();
            const std::vector<float> heard = player.render(3 * rate)[0];
            const auto beat = std::ranges::find_if(heard, [](float sample) { return std::abs(sample) > 0.1f; });
            EXPECT_NEAR(beat - heard.begin(), 2 * rate, 0.015 * rate) << quality << ' ' << depth;
        }
}

TEST_F(StretchedNotes, AllPlayEvenIfThereAreTooFewIdleStretchersAndTheAudioThreadAllocatesNothing)
{
    load(1.0f, "pitch_keytrack=0 end=20000");
    engine.setOffline(false);
    playNote();

    const test::AllocationCounter counter;
    for (std::uint8_t key = 40; key < 64; ++key)
        engine.noteOn(key);
    // The keys stay down, so a voice only disappears when it has been played to its end.
    EXPECT_TRUE(
        test::waitUntil([&] { return !rendersSound() && engine.sfzPlayerGeneratorGetActiveVoiceCount("x") == 0; }));
    EXPECT_EQ(counter.allocations() + counter.releases(), 0u);
}

TEST_F(StretchedNotes, AStopWhileNotesStartDoesntAffectTheNextNotes)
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
        EXPECT_LT(test::largestDifference(playNote(), first), rounding);
    }
}

} // namespace
