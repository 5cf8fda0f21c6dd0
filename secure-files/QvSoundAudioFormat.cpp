/*
 * Connects the audio format interface of JUCE to the FLAC settings. A request is translated and
 * checked completely before a writer is created, so the stream only changes its owner on success.
 */
#include "QvSoundAudioFormat.h"

#include "QvSoundWriter.h"

QvSoundAudioFormat::QvSoundAudioFormat(securefilesystem::ByteView) : AudioFormat(QvSoundWriter::formatName, ".qvsound")
{
}

juce::Array<int> QvSoundAudioFormat::getPossibleSampleRates()
{
    return {8000, 11025, 16000, 22050, 32000, 44100, 48000, 88200, 96000, 176400, 192000};
}

juce::AudioFormatReader* QvSoundAudioFormat::createReaderFor(juce::InputStream* stream, bool deleteStreamIfOpeningFails)
{
    // Opening always fails here, so with this flag the stream must be deleted now, or it would
    // leak.
    if (deleteStreamIfOpeningFails)
        delete stream;
    return nullptr;
}

juce::AudioFormatWriter* QvSoundAudioFormat::createWriterFor(juce::OutputStream* stream, double sampleRate,
                                                             unsigned int channels, int bitsPerSample,
                                                             const juce::StringPairArray& metadata,
                                                             int qualityOptionIndex)
{
    // A quality of 12 becomes 8, and -1 becomes 0. A missing block size becomes 4096, while text
    // that isn't a number becomes 0, which canEncodeFlac() refuses.
    const securefilesystem::FlacSettings settings{
        .sampleRate = static_cast<unsigned>(juce::roundToInt(sampleRate)),
        .channels = channels,
        .bitsPerSample = static_cast<unsigned>(bitsPerSample),
        .compressionLevel = static_cast<unsigned>(std::clamp(qualityOptionIndex, 0, 8)),
        .blockSize = static_cast<unsigned>(metadata.getValue("blocksize", "4096").getIntValue())};

    if (stream == nullptr || !getPossibleBitDepths().contains(bitsPerSample) ||
        !securefilesystem::canEncodeFlac(settings))
        return nullptr;
    return new QvSoundWriter(stream, settings);
}
