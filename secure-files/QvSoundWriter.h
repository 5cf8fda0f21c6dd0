// Writes a ".qvsound" file. Created by `QvSoundAudioFormat`. Not thread-safe.
#pragma once

#include "FlacEncoder.h"

#include <juce_audio_formats/juce_audio_formats.h>

/// Keeps all frames in memory until the sample is complete. Only then can it write the length and the seek table, which
/// the player needs.
class QvSoundWriter final : public juce::AudioFormatWriter
{
public:
    static constexpr char formatName[] = "QvSound file";

    /// Takes ownership of the stream.
    QvSoundWriter(juce::OutputStream* stream, const securefilesystem::FlacSettings& flacSettings);

    /// Writes the file if flush() wasn't called, but can't report errors.
    ~QvSoundWriter() override;

    /// Returns false if flush() has already completed the sample.
    bool write(const int** channelData, int frames) override;

    /// Completes the sample and writes the file. Returns false if this fails.
    bool flush() override;

private:
    bool encodeToOutput();

    securefilesystem::FlacSettings settings;
    std::vector<std::int32_t> interleaved;
    std::optional<bool> outcome;
};
