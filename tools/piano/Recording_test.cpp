#include "Recording.h"

#include "support/Files.h"
#include "support/Tones.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace piano;

namespace
{

constexpr int sampleRate = 48000;

struct PianoRecording : testing::Test
{
    /// Returns a recording with quiet noise, in which a tone begins at the frame `attack`.
    Recording record(int attack, double frequency = 440, double phase = 0, float rightGain = 1)
    {
        auto audio = test::noise({.amplitude = 0.02, .channels = 2, .sampleRate = sampleRate});
        const auto tone = test::sine({.frequency = frequency, .sampleRate = sampleRate, .phase = phase});
        for (std::size_t frame = attack; frame < audio.frames(); ++frame)
        {
            audio.samples[2 * frame] = tone.samples[frame - attack];
            audio.samples[2 * frame + 1] = rightGain * tone.samples[frame - attack];
        }
        test::writeWave(folder / "note.wav", audio);
        return readRecording(folder / "note.wav", 0.5);
    }

    const test::TempDir folder;
};

} // namespace

TEST_F(PianoRecording, StartsJustBeforeTheAttackAndNotAtTheNoise)
{
    const int start = findStart(record(1900));
    EXPECT_LT(start, 1900);
    EXPECT_GT(start, 1900 - sampleRate / 200);
    EXPECT_EQ(findStart(record(20)), 0);
}

TEST_F(PianoRecording, AlignsByPhase)
{
    // A period has 100 frames. At frame 800, the recording is a quarter of a period further than the model at frame
    // 400. So the frame with the same phase as the model is 25 frames earlier.
    EXPECT_EQ(alignStart(record(700, 480, std::numbers::pi / 2), 800, 60, record(300, 480), 400), 775);
}

TEST_F(PianoRecording, MeasuresANoteWhoseChannelsAreInOppositePhase)
{
    auto recording = record(0, 1000, 0, -1);
    EXPECT_NEAR(measureLevel(recording, 0), -9.03, 0.05);
    EXPECT_EQ(measureDetuning(recording, 0, 1000 / std::exp2(99 / 1200.0)), 99);

    setWidth(recording, 0.5);
    EXPECT_NEAR(measureLevel(recording, 0), -15.05, 0.05);
}

TEST_F(PianoRecording, RefusesSilentAndUnreadableFiles)
{
    test::writeWave(folder / "silent.wav", test::sine({.amplitude = 0.0001}));
    test::writeFile(folder / "text.ogg", "no sound");
    for (const auto* name : {"silent.wav", "text.ogg", "missing.ogg"})
        EXPECT_THROW(readRecording(folder / name, 1), std::runtime_error) << name;
}
