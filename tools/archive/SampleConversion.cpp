#include "SampleConversion.h"

#include "QvSoundAudioFormat.h"
#include "SecureFileErrors.h"

namespace archivetool
{
namespace
{

using securefilesystem::FileAccessError;
using securefilesystem::WriteError;

constexpr int compressionLevel = 8;

struct SampleFormats : juce::AudioFormatManager
{
    SampleFormats()
    {
        registerFormat(new juce::WavAudioFormat(), true);
        registerFormat(new juce::FlacAudioFormat(), false);
    }
};

} // namespace

bool isSampleFile(const std::filesystem::path& path)
{
    return SampleFormats().findFormatForFileExtension(path.extension().string()) != nullptr;
}

bool isOggFile(const std::filesystem::path& path)
{
    const juce::String extension(path.extension().string());
    return extension.equalsIgnoreCase(".ogg") || extension.equalsIgnoreCase(".oga");
}

std::string convertToQvSound(const std::filesystem::path& path)
{
    const std::unique_ptr<juce::AudioFormatReader> reader(
        SampleFormats().createReaderFor(juce::File(juce::String::fromUTF8(std::filesystem::absolute(path).c_str()))));
    if (!reader)
        throw FileAccessError(path.string() + " isn't a readable Wave or FLAC file.");

    juce::MemoryBlock block;
    auto stream = std::make_unique<juce::MemoryOutputStream>(block, false);
    const int bits = reader->bitsPerSample <= 16 ? 16 : 24;
    const std::unique_ptr<juce::AudioFormatWriter> writer(QvSoundAudioFormat({}).createWriterFor(
        stream.get(), reader->sampleRate, reader->numChannels, bits, {}, compressionLevel));
    if (!writer)
        throw WriteError("A .qvsound file can't have the sample rate or the number of channels of " + path.string() +
                         ".");
    // The writer now owns the stream.
    std::ignore = stream.release();

    if (!writer->writeFromAudioReader(*reader, 0, -1) || !writer->flush())
        throw WriteError(path.string() + " can't be encoded.");
    return {static_cast<const char*>(block.getData()), block.getSize()};
}

} // namespace archivetool
