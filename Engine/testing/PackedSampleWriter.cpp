#include "testing/PackedSampleWriter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <stdexcept>

namespace test
{
namespace
{

void append(std::string& bytes, std::uint64_t value, int size)
{
    for (int i = 0; i < size; ++i)
        bytes += static_cast<char>(value >> (8 * i));
}

bool allFit(std::span<const std::int32_t> values, int width)
{
    const std::int32_t limit = 1 << (width - 1);
    return std::ranges::all_of(values, [limit](std::int32_t value) { return value >= -limit && value < limit; });
}

std::string packChunk(std::span<const std::int32_t> samples, std::size_t channels, int mode, int width)
{
    mode = std::min(mode, static_cast<int>(samples.size() / channels));
    std::vector<std::int32_t> values(samples.begin(), samples.end());
    for (int order = 0; order < mode; ++order)
        for (std::size_t i = values.size(); i-- > channels;)
            values[i] = static_cast<std::int32_t>(std::int64_t{values[i]} - values[i - channels]);

    if (!allFit(values, 24))
        throw std::runtime_error("A difference needs more than 24 bits.");
    const std::size_t leadIn = mode * channels;
    while (!allFit(std::span(values).subspan(leadIn), width))
        width += 8;

    std::string bytes(1, static_cast<char>(width << 3 | mode));
    for (std::size_t i = 0; i < values.size(); ++i)
        append(bytes, values[i], i < leadIn ? 3 : width / 8);
    return bytes;
}

} // namespace

std::string packSamples(std::span<const std::int32_t> samples, int channels, int sampleRate, float scale,
                        const Packing& packing)
{
    const std::size_t frames = samples.size() / channels;
    const std::size_t chunkFrames = std::size_t{1} << packing.chunkSizeLog2;
    std::string seekTable;
    std::string data;
    std::size_t chunk = 0;
    for (std::size_t blockStart = 0; blockStart < frames; blockStart += packing.blockFrames)
    {
        append(seekTable, blockStart, 4);
        append(seekTable, data.size(), 4);
        const std::size_t blockEnd = std::min(frames, blockStart + packing.blockFrames);
        for (std::size_t start = blockStart; start < blockEnd; start += chunkFrames, ++chunk)
            data += packChunk(samples.subspan(start * channels, std::min(chunkFrames, blockEnd - start) * channels),
                              channels, packing.modes[chunk % packing.modes.size()],
                              packing.widths[chunk % packing.widths.size()]);
    }

    std::string header = "ZRPSFv0.2";
    append(header, sampleRate, 4);
    append(header, frames, 4);
    append(header, channels, 1);
    append(header, std::bit_cast<std::uint32_t>(scale), 4);
    append(header, packing.chunkSizeLog2, 1);
    append(header, seekTable.size() / 8, 2);
    return header + seekTable + data;
}

std::string packAudio(const Audio& audio, const Packing& packing)
{
    constexpr float fullScale = 1 << 23;
    std::vector<std::int32_t> samples;
    for (const float sample : audio.samples)
        samples.push_back(static_cast<std::int32_t>(std::lround(sample * fullScale)));
    return packSamples(samples, audio.channels, audio.sampleRate, 1.0f / fullScale, packing);
}

} // namespace test
