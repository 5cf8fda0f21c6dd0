#include "QvSoundWriter.h"

QvSoundWriter::QvSoundWriter(juce::OutputStream* stream, const securefilesystem::FlacSettings& flacSettings)
    : AudioFormatWriter(stream, formatName, flacSettings.sampleRate, flacSettings.channels, flacSettings.bitsPerSample),
      settings(flacSettings)
{
}

QvSoundWriter::~QvSoundWriter()
{
    flush();
}

bool QvSoundWriter::write(const int** channelData, int frames)
{
    if (outcome)
        return false;

    // JUCE passes 32 bits per sample. If it passes fewer channels than the file has, `channelData` ends with a null
    // pointer.
    const auto shift = 32 - bitsPerSample;
    const auto start = interleaved.size();
    const auto count = static_cast<std::size_t>(std::max(frames, 0));
    interleaved.resize(start + count * numChannels);
    for (unsigned channel = 0; channel < numChannels && channelData[channel] != nullptr; ++channel)
        for (std::size_t frame = 0; frame < count; ++frame)
            interleaved[start + frame * numChannels + channel] = channelData[channel][frame] >> shift;
    return true;
}

bool QvSoundWriter::flush()
{
    if (!outcome)
        outcome = encodeToOutput();
    return *outcome;
}

bool QvSoundWriter::encodeToOutput()
{
    try
    {
        const auto stream = securefilesystem::encodeFlac(interleaved, settings);
        const bool written = output->write(stream.data(), stream.size());
        output->flush();

        // If a file couldn't be flushed, only its status shows this.
        const auto* file = dynamic_cast<const juce::FileOutputStream*>(output);
        return written && (file == nullptr || file->getStatus().wasOk());
    }
    catch (const std::exception&)
    {
        return false;
    }
}
