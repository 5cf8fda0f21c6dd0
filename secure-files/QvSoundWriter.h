// Writes one ".qvsound" sample. Made by `QvSoundAudioFormat`; one thread at a time.
#pragma once

#include "FlacEncoder.h"

#include <juce_audio_formats/juce_audio_formats.h>

/// Keeps the frames until the sample is complete. So its length and seek table, without which the player refuses it,
/// are right whatever length was announced and whether or not the output can seek.
class QvSoundWriter final : public juce::AudioFormatWriter
{
public:
    static constexpr char formatName[] = "QvSound file";

    /// Owns the stream.
    QvSoundWriter(juce::OutputStream* stream, const securefilesystem::FlacSettings& flacSettings);

    /// Completes a sample that nobody flushed, but can't tell of an error.
    ~QvSoundWriter() override;

    /// False once the sample is complete.
    bool write(const int** channelData, int frames) override;

    /// Completes the sample. False when it could not be encoded or written.
    bool flush() override;

private:
    bool encodeToOutput();

    securefilesystem::FlacSettings settings;
    std::vector<std::int32_t> interleaved;
    std::optional<bool> outcome;
};
