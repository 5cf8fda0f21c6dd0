// Encodes a complete sample as FLAC. The player's decoder needs the total length and a seek table, so the result
// contains both. Thread-safe.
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

/// Returns a FLAC stream with a seek point for each block. Throws `WriteError` if the sample can't be encoded.
std::string encodeFlac(std::span<const std::int32_t> interleaved, const FlacSettings& settings);

} // namespace securefilesystem
