// Turns a sample into the bytes of its file.
#pragma once

#include <juce_audio_formats/juce_audio_formats.h>

#include <span>

namespace securefilesystem
{

/// In 24 bits, from channels of equal length. `quality` is the format's own. Throws when the format refuses them.
std::string encodeInMemory(juce::AudioFormat&& format, std::span<const std::vector<float>> channels, int sampleRate,
                           int quality, const juce::StringPairArray& metadata = {});

} // namespace securefilesystem
