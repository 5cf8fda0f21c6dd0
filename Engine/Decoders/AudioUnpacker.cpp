#include "Decoders/AudioUnpacker.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <new>
#include <string_view>

namespace audiocodec
{
namespace
{

// The seek table is read directly into an array of integers. This only works if the processor is little-endian, like
// the file.
static_assert(std::endian::native == std::endian::little);

constexpr std::uint32_t leadInBytes = 3;
constexpr std::uint32_t maxRunFrames = 1024;

template <int Bytes>
std::uint32_t loadUnsigned(const std::uint8_t* bytes)
{
    std::uint32_t value = 0;
    for (int i = 0; i < Bytes; ++i)
        value |= std::uint32_t{bytes[i]} << (8 * i);
    return value;
}

template <int Bytes>
std::int32_t loadSigned(const std::uint8_t* bytes)
{
    constexpr int unusedBits = 32 - 8 * Bytes;
    return static_cast<std::int32_t>(loadUnsigned<Bytes>(bytes) << unusedBits) >> unusedBits;
}

} // namespace

AudioUnpacker::AudioUnpacker(Sampler::DecoderInput input, const velmo_memory_functions& memory)
    : input(input), seekTable(nullptr, Release{memory})
{
    ReadFileHeader();
    ReadSeekTable();
}

void AudioUnpacker::ReadFileHeader()
{
    char magic[5];
    if (!input.readExactly(magic, sizeof magic) || std::string_view(magic, sizeof magic) != "ZRPSF")
        throw InvalidFileTypeError();

    std::string version(4, '\0');
    Require(input.readExactly(version.data(), version.size()));
    if (version != "v0.2")
        throw UnsupportedFileTypeVersionError(version);

    std::uint8_t fields[16];
    Require(input.readExactly(fields, sizeof fields));
    header = {.sampleRate = loadUnsigned<4>(fields),
              .frameCount = loadUnsigned<4>(fields + 4),
              .channelCount = fields[8],
              .scale = std::bit_cast<float>(loadUnsigned<4>(fields + 9)),
              .chunkSize = 1u << (fields[13] & 31),
              .seekEntryCount = static_cast<std::uint16_t>(loadUnsigned<2>(fields + 14))};
    Require(header.sampleRate > 0 && header.channelCount >= 1 && header.channelCount <= maxChannels &&
            std::isfinite(header.scale) && header.seekEntryCount > 0);
}

void AudioUnpacker::ReadSeekTable()
{
    const velmo_memory_functions& memory = seekTable.get_deleter().memory;
    const std::size_t bytes = header.seekEntryCount * sizeof(SeekEntry);
    seekTable.reset(static_cast<SeekEntry*>(memory.malloc(bytes, memory.user_data)));
    if (seekTable == nullptr)
        throw std::bad_alloc();
    Require(input.readExactly(seekTable.get(), bytes));
    dataStart = input.getPosition();

    const auto entries = SeekEntries();
    const bool ascending =
        std::ranges::adjacent_find(entries, std::greater_equal(), &SeekEntry::frame) == entries.end();
    Require(ascending && entries.front().frame == 0 && entries.back().frame < header.frameCount);
}

void AudioUnpacker::ReadSamples(float* output, std::uint32_t frames)
{
    if (blockIndex < 0)
        SetSamplePosition(position % header.frameCount);

    while (frames > 0)
    {
        if (position == blockEnd)
            EnterBlock((blockIndex + 1) % header.seekEntryCount);
        else if (position == chunkEnd)
            EnterChunk();

        const std::uint32_t run = ReadRun(output, frames);
        frames -= run;
        if (output != nullptr)
            output += run * header.channelCount;
    }
}

void AudioUnpacker::SetSamplePosition(std::uint32_t frame)
{
    if (blockIndex < 0 || frame < position || frame >= blockEnd)
    {
        const auto entries = SeekEntries();
        const auto above = std::ranges::upper_bound(entries, frame, {}, &SeekEntry::frame);
        EnterBlock(static_cast<std::int32_t>(above - entries.begin()) - 1);
    }
    while (chunkEnd <= frame)
    {
        SkipRestOfChunk();
        EnterChunk();
    }
    DecodeSamples(frame - position);
}

void AudioUnpacker::EnterBlock(std::int32_t index)
{
    Require(input.seek(dataStart + seekTable[index].offset));
    blockIndex = index;
    position = seekTable[index].frame;
    blockEnd = index + 1 < header.seekEntryCount ? seekTable[index + 1].frame : header.frameCount;
    EnterChunk();
}

void AudioUnpacker::EnterChunk()
{
    std::uint8_t chunkByte = 0;
    Require(input.readExactly(&chunkByte, 1));
    mode = chunkByte & 7;
    width = chunkByte >> 3;
    chunkStart = position;
    chunkEnd = position + std::min(header.chunkSize, blockEnd - position);
    sums = {};
    Require(mode <= maxMode && mode <= chunkEnd - chunkStart && (width == 8 || width == 16 || width == 24));
}

void AudioUnpacker::SkipRestOfChunk()
{
    const std::uint64_t leadIn = LeadInFramesLeft();
    const std::uint64_t others = chunkEnd - position - leadIn;
    Require(input.seek(input.getPosition() + header.channelCount * (leadInBytes * leadIn + width / 8 * others)));
    position = chunkEnd;
}

std::uint32_t AudioUnpacker::LeadInFramesLeft() const
{
    return std::max(chunkStart + mode, position) - position;
}

std::uint32_t AudioUnpacker::ReadRun(float* output, std::uint32_t frames)
{
    const std::uint32_t leadIn = LeadInFramesLeft();
    const std::uint32_t valueBytes = leadIn > 0 ? leadInBytes : width / 8;
    const std::uint32_t run = std::min({frames, maxRunFrames, leadIn > 0 ? leadIn : chunkEnd - position});

    std::uint8_t values[maxRunFrames * maxChannels * leadInBytes];
    Require(input.readExactly(values, run * header.channelCount * valueBytes));
    switch (valueBytes)
    {
    case 1: Reconstruct<1>(values, output, run); break;
    case 2: Reconstruct<2>(values, output, run); break;
    default: Reconstruct<3>(values, output, run); break;
    }
    position += run;
    return run;
}

template <int Bytes>
void AudioUnpacker::Reconstruct(const std::uint8_t* values, float* output, std::uint32_t frames)
{
    const std::uint32_t channels = header.channelCount;
    const float scale = header.scale;
    for (std::uint32_t channel = 0; channel < channels; ++channel)
    {
        // Always calculate all four sums, even if the mode needs fewer. They fit into registers, so this is faster than
        // an inner loop over the sums that are needed.
        auto [first, second, third, fourth] = sums[channel];
        for (std::uint32_t i = channel; i < frames * channels; i += channels)
        {
            const auto value = static_cast<std::uint32_t>(loadSigned<Bytes>(values + i * Bytes));
            first += value;
            second += first;
            third += second;
            fourth += third;
            const std::uint32_t byMode[] = {value, first, second, third, fourth};
            if (output != nullptr)
                output[i] = static_cast<float>(static_cast<std::int32_t>(byMode[mode])) * scale;
        }
        sums[channel] = {first, second, third, fourth};
    }
}

void AudioUnpacker::Require(bool condition)
{
    if (condition)
        return;
    blockIndex = -1;
    throw DamagedFileError();
}

} // namespace audiocodec
