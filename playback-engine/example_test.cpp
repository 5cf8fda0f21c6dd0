// Runs the example program, and measures the sound that it saves.
#include "support/Files.h"
#include "support/Measure.h"
#include "support/Tones.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <cstring>

#include <sys/wait.h>

namespace
{

/// Runs the example with these two files, and returns its exit status.
int runExample(const std::string& instrument, const std::string& output)
{
    // This link points to the running test program. The example is expected in the same folder, so
    // the current directory doesn't matter.
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("engine_example").string();
    const int status = std::system(("'" + program + "' '" + instrument + "' '" + output + "'").c_str());
    // The result of std::system also encodes how the process ended. After a crash, -1 differs from
    // both exit codes that the tests expect.
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

std::vector<float> readSamples(const std::string& path)
{
    // The file has no header, only floats in the byte order of the machine. Bytes after the last
    // complete float are dropped.
    const std::string bytes = test::readFile(path);
    std::vector<float> samples(bytes.size() / sizeof(float));
    std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
    return samples;
}

TEST(EngineExample, SavesTheNoteAndTheSilenceAfterIt)
{
    // The example plays middle C. The sample is one octave higher, so the note lasts twice as long as the sample.
    constexpr int middleC = 60;
    constexpr double seconds = 1;
    constexpr double amplitude = 0.5;
    const test::TempDir folder;
    test::writeWave(
        folder / "tone.wav",
        test::sine({.frequency = test::frequencyOfKey(middleC + 12), .seconds = seconds / 2, .amplitude = amplitude}));
    // Key 72 is the recorded pitch, so key 60 plays at half speed, and half a second of audio
    // lasts one second.
    test::writeFile(folder / "piano.sfz", "<region> sample=tone.wav pitch_keycenter=72");
    ASSERT_EQ(runExample(folder / "piano.sfz", folder / "note.raw"), 0);

    constexpr double sampleRate = 48000;
    const auto samples = readSamples(folder / "note.raw");
    // Two channels with 200 blocks of 512 frames are about 2.13 seconds, which leaves more than a
    // second after the note.
    ASSERT_EQ(samples.size(), 2 * 200 * 512);
    for (const int channel : {0, 1})
    {
        const auto sound = test::channelOf(samples, channel, 2);
        const auto note = std::span(sound).first(static_cast<std::size_t>(seconds * sampleRate));
        EXPECT_NEAR(test::cents(test::pitch(note, sampleRate), test::frequencyOfKey(middleC)), 0, 1);
        // The level follows the square of the velocity: (100 / 127)² is about 0.62, so the peak is
        // about 0.31.
        EXPECT_NEAR(test::peak(note), amplitude * std::pow(100 / 127.0, 2), 0.001);
        // One block of 512 frames is left out as a margin for the end of the note. After it, every
        // sample must be exactly zero.
        EXPECT_EQ(test::peak(std::span(sound).subspan(note.size() + 512)), 0);
    }
}

TEST(EngineExample, FailsIfAFileCannotBeReadOrWritten)
{
    const test::TempDir folder;
    test::writeFile(folder / "incomplete.sfz", "<region> sample=missing.wav");
    EXPECT_EQ(runExample(folder / "missing.sfz", folder / "note.raw"), 1);
    EXPECT_EQ(runExample(folder / "incomplete.sfz", folder / "note.raw"), 1);

    // The sample must not exist before this point, because the check above needs it to be missing.
    // From now on, only the missing output folder can cause a failure, and the last check confirms
    // that the instrument itself works.
    test::writeWave(folder / "missing.wav", test::sine({}));
    EXPECT_EQ(runExample(folder / "incomplete.sfz", folder / "missing folder/note.raw"), 1);
    EXPECT_EQ(runExample(folder / "incomplete.sfz", folder / "note.raw"), 0);
}

} // namespace
