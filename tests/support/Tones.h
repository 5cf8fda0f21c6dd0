// Test signals, and audio files made of them.

#pragma once

#include <filesystem>
#include <span>
#include <vector>

namespace test
{

/// Interleaved frames.
struct Audio
{
    std::vector<float> samples;
    int channels = 1;
    int sampleRate = 44100;

    std::size_t frames() const { return samples.size() / channels; }
};

struct Tone
{
    double frequency = 440.0;
    double seconds = 1.0;
    double amplitude = 0.5;
    int channels = 1;
    int sampleRate = 44100;
    /// In radians. With a quarter turn the very first frame isn't zero.
    double phase = 0.0;
};

/// The same sine in every channel.
Audio sine(const Tone& tone);

/// White noise, different in each channel and the same for the same seed.
Audio noise(const Tone& tone, unsigned seed = 1);

/// Equal temperament, key 69 = 440 Hz.
double frequencyOfKey(double key);

/// One channel of interleaved frames.
std::vector<float> channelOf(std::span<const float> interleaved, int channel, int channels);

/// 16 or 24 bits are written as integers, 32 as floats. The writers create the folders above the file.
void writeWave(const std::filesystem::path& path, const Audio& audio, int bits = 32);
void writeFlac(const std::filesystem::path& path, const Audio& audio, int bits = 24, bool withSeekTable = true);
/// The same in an Ogg file. Not every program writes the length at its beginning.
void writeOggFlac(const std::filesystem::path& path, const Audio& audio, bool tellsLength);
void writeVorbis(const std::filesystem::path& path, const Audio& audio);

} // namespace test
