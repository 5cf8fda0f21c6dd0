// Encodes a whole sample as the player's decoder wants it: with its total length and a seek table. Any thread.
#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace securefilesystem
{

struct FlacSettings
{
    unsigned sampleRate = 48000;
    unsigned channels = 2;
    unsigned bitsPerSample = 24;
    unsigned compressionLevel = 8;
    unsigned blockSize = 4096;
};

bool canEncodeFlac(const FlacSettings& settings);

/// One FLAC stream with a seek point for every block. Throws WriteError.
std::string encodeFlac(std::span<const std::int32_t> interleaved, const FlacSettings& settings);

} // namespace securefilesystem
