// The format of ".qvsound" files, which contain one sample each. They are plain FLAC streams, and the engine reads them
// directly from an archive.
#pragma once

#include "Keys.h"

#include <juce_audio_formats/juce_audio_formats.h>

class QvSoundAudioFormat final : public juce::AudioFormat
{
public:
    /// The key isn't used. The samples are protected by the encrypted container around their archive.
    explicit QvSoundAudioFormat(securefilesystem::ByteView key);

    juce::Array<int> getPossibleSampleRates() override;
    juce::Array<int> getPossibleBitDepths() override { return {16, 24}; }
    bool canDoStereo() override { return true; }
    bool canDoMono() override { return true; }
    bool isCompressed() override { return true; }

    /// Always returns null, because only the engine reads these files.
    juce::AudioFormatReader* createReaderFor(juce::InputStream* stream, bool deleteStreamIfOpeningFails) override;

    /// Returns a `QvSoundWriter`, which takes ownership of the stream. Returns null if there is no stream, or if the
    /// format doesn't support these settings. In this case, the caller still owns the stream. `qualityOptionIndex` is
    /// the compression level of FLAC, from 0 to 8.
    juce::AudioFormatWriter* createWriterFor(juce::OutputStream* stream, double sampleRate, unsigned int channels,
                                             int bitsPerSample, const juce::StringPairArray& metadata,
                                             int qualityOptionIndex) override;
    using juce::AudioFormat::createWriterFor;
};
