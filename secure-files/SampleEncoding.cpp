#include "SampleEncoding.h"

namespace securefilesystem
{

std::string encodeInMemory(juce::AudioFormat&& format, std::span<const std::vector<float>> channels, int sampleRate,
                           int quality, const juce::StringPairArray& metadata)
{
    constexpr int sampleBits = 24;

    std::vector<const float*> pointers;
    for (const auto& channel : channels)
        pointers.push_back(channel.data());

    juce::MemoryBlock block;
    auto stream = std::make_unique<juce::MemoryOutputStream>(block, false);
    std::unique_ptr<juce::AudioFormatWriter> writer(format.createWriterFor(
        stream.get(), sampleRate, static_cast<unsigned>(channels.size()), sampleBits, metadata, quality));
    if (!writer)
        throw std::invalid_argument("This sample rate or number of channels isn't supported.");
    // Now the writer owns the stream.
    std::ignore = stream.release();

    if (!writer->writeFromFloatArrays(pointers.data(), static_cast<int>(channels.size()),
                                      static_cast<int>(channels.front().size())) ||
        !writer->flush())
        throw std::runtime_error("A sample couldn't be encoded.");
    writer.reset();
    return {static_cast<const char*>(block.getData()), block.getSize()};
}

} // namespace securefilesystem
