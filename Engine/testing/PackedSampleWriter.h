// Writes the packed-sample format, which the player only reads.

#pragma once

#include "support/Tones.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace test
{

struct Packing
{
    /// The chunks take these in turn. A chunk too short for its mode takes a lower one.
    std::vector<int> modes = {2};
    /// The chunks take these in turn. A chunk whose values don't fit takes a wider one.
    std::vector<int> widths = {8};
    int chunkSizeLog2 = 7;
    std::uint32_t blockFrames = 1000;
};

/// The bytes of a file with these interleaved samples. Throws when a difference needs more than 24 bits.
std::string packSamples(std::span<const std::int32_t> samples, int channels, int sampleRate, float scale,
                        const Packing& packing = {});

/// The same for audio, rounded to 24 bits.
std::string packAudio(const Audio& audio, const Packing& packing = {});

} // namespace test
