// The format of ".qvsound" sample files: one plain FLAC stream, which the engine decodes straight from its archive.
#pragma once

#include "Keys.h"

#include <juce_audio_formats/juce_audio_formats.h>

class QvSoundAudioFormat final : public juce::AudioFormat
{
public:
    /// The key leaves no trace in a sample: the container around the archive is what protects it.
    explicit QvSoundAudioFormat(securefilesystem::ByteView key);

    juce::Array<int> getPossibleSampleRates() override;
    juce::Array<int> getPossibleBitDepths() override { return {16, 24}; }
    bool canDoStereo() override { return true; }
    bool canDoMono() override { return true; }
    bool isCompressed() override { return true; }

    /// Always null: samples are read by the engine's decoder.
    juce::AudioFormatReader* createReaderFor(juce::InputStream* stream, bool deleteStreamIfOpeningFails) override;

    /// A `QvSoundWriter` that owns the stream; or null, and the stream stays the caller's, for a null stream and for
    /// a bit depth, channel count or rate that the format lacks. The quality is FLAC's compression level, 0 to 8.
    juce::AudioFormatWriter* createWriterFor(juce::OutputStream* stream, double sampleRate, unsigned int channels,
                                             int bitsPerSample, const juce::StringPairArray& metadata,
                                             int qualityOptionIndex) override;
    using juce::AudioFormat::createWriterFor;
};
