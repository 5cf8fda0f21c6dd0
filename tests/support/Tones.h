// For tests: generates audio signals, and writes them to audio files.

#pragma once

#include <filesystem>
#include <span>
#include <vector>

namespace test
{

/// The samples of all channels are interleaved.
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
    /// The phase of the first frame, in radians.
    double phase = 0.0;
};

/// Generates a sine, which is the same in all channels.
Audio sine(const Tone& tone);

/// Generates white noise, which is different in each channel. The same seed always gives the same noise.
Audio noise(const Tone& tone, unsigned seed = 1);

/// Returns the frequency of a MIDI key in equal temperament. Key 69 has 440 Hz.
double frequencyOfKey(double key);

std::vector<float> channelOf(std::span<const float> interleaved, int channel, int channels);

/// These functions write audio files, and create missing parent folders. Wave files with 16 or 24 bits contain
/// integers, and those with 32 bits contain floating-point numbers.
void writeWave(const std::filesystem::path& path, const Audio& audio, int bits = 32);
void writeFlac(const std::filesystem::path& path, const Audio& audio, int bits = 24, bool withSeekTable = true);
/// Writes FLAC audio in an Ogg file. If `tellsLength` is false, the file doesn't contain the duration of the audio.
/// Some audio programs create files without a duration.
void writeOggFlac(const std::filesystem::path& path, const Audio& audio, bool tellsLength);
void writeVorbis(const std::filesystem::path& path, const Audio& audio);

} // namespace test
