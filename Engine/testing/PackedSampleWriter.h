// Writes files in the packed-sample format, which AudioUnpacker.h describes. Only tests need this, because the player
// reads such files, but never writes them.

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
    /// The chunks use these modes in turn. A chunk that is too short for its mode uses a lower one. AudioUnpacker.h
    /// explains the modes.
    std::vector<int> modes = {2};
    /// The chunks use these widths (in bits) in turn. A chunk whose values don't fit uses a larger one.
    std::vector<int> widths = {8};
    int chunkSizeLog2 = 7;
    std::uint32_t blockFrames = 1000;
};

/// Returns the bytes of a file with these interleaved samples. `packing.modes` decides whether the file stores samples
/// or the differences between them. Throws if a stored value needs more than 24 bits.
std::string packSamples(std::span<const std::int32_t> samples, int channels, int sampleRate, float scale,
                        const Packing& packing = {});

/// Like packSamples(), but rounds the samples of the audio to 24 bits first.
std::string packAudio(const Audio& audio, const Packing& packing = {});

} // namespace test
