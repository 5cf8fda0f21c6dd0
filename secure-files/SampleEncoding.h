// Encodes a sample in any audio format of JUCE.
#pragma once

#include <juce_audio_formats/juce_audio_formats.h>

#include <span>

namespace securefilesystem
{

/// Encodes the channels as an audio file with 24 bits per sample, and returns the bytes of this file. All channels must
/// have the same length. The meaning of `quality` depends on the format. Throws if the format doesn't support the
/// sample rate or the number of channels.
std::string encodeInMemory(juce::AudioFormat&& format, std::span<const std::vector<float>> channels, int sampleRate,
                           int quality, const juce::StringPairArray& metadata = {});

} // namespace securefilesystem
