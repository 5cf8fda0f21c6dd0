// Reads the packed-sample format. All numbers are little-endian, and nothing is padded:
//
//   header      "ZRPSF" "v0.2", u32 sample rate, u32 frames, u8 channels (1 or 2), f32 scale, u8 log2 of the chunk
//               size, u16 number of blocks
//   seek table  for each block: u32 first frame, u32 offset of its first chunk within the data
//   data        each block cut into chunks, of which the last may be short
//   chunk       one byte, width in bits << 3 | mode; `mode` frames of 24-bit values; the other frames in `width` bits
//
// The values are signed differences of order `mode` (0 to 4), which start from silence in every chunk. A sample is
// their running sum, times the scale.

#pragma once

#include "Decoders/DecoderInput.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>

namespace audiocodec
{

struct InvalidFileTypeError : std::runtime_error
{
    InvalidFileTypeError() : std::runtime_error("Invalid File Type") {}
};

struct UnsupportedFileTypeVersionError : std::runtime_error
{
    explicit UnsupportedFileTypeVersionError(const std::string& version)
        : std::runtime_error("Unsupported File Type Version: " + version)
    {
    }
};

/// The stream ends early, can't be read, or holds what the format doesn't allow.
struct DamagedFileError : std::runtime_error
{
    DamagedFileError() : std::runtime_error("Damaged File") {}
};

/// One thread at a time. After a DamagedFileError it stays usable: the next call finds its place again.
class AudioUnpacker
{
public:
    struct Header
    {
        std::uint32_t sampleRate = 0;
        std::uint32_t frameCount = 0;
        std::uint8_t channelCount = 0;
        float scale = 0.0f;
        std::uint32_t chunkSize = 0;
        std::uint16_t seekEntryCount = 0;
    };

    /// Reads the header and the seek table, which is all that it allocates. Throws the errors above, and bad_alloc.
    AudioUnpacker(Sampler::DecoderInput input, const velmo_memory_functions& memory);

    const Header& GetHeader() const { return header; }
    std::uint32_t GetSamplePosition() const { return position; }

    /// Writes interleaved frames; null discards them. After the last frame comes the first again.
    void ReadSamples(float* output, std::uint32_t frames);
    /// Passes over frames, which have to be decoded for the sake of those after them.
    void DecodeSamples(std::uint32_t frames) { ReadSamples(nullptr, frames); }

    /// `frame` is below the frame count.
    void SetSamplePosition(std::uint32_t frame);

private:
    struct SeekEntry
    {
        std::uint32_t frame;
        std::uint32_t offset;
    };
    struct Release
    {
        void operator()(SeekEntry* table) const { memory.free(table, memory.user_data); }
        velmo_memory_functions memory;
    };
    static constexpr std::uint8_t maxMode = 4;
    static constexpr std::uint8_t maxChannels = 2;

    void ReadFileHeader();
    void ReadSeekTable();
    std::span<SeekEntry> SeekEntries() const { return {seekTable.get(), header.seekEntryCount}; }

    void EnterBlock(std::int32_t index);
    void EnterChunk();
    void SkipRestOfChunk();
    std::uint32_t LeadInFramesLeft() const;

    /// Decodes frames of one width from the current chunk; returns how many, which may be fewer than asked.
    std::uint32_t ReadRun(float* output, std::uint32_t frames);
    template <int Bytes>
    void Reconstruct(const std::uint8_t* values, float* output, std::uint32_t frames);

    void Require(bool condition);

    Sampler::DecoderInput input;
    Header header;
    std::unique_ptr<SeekEntry[], Release> seekTable;
    std::uint64_t dataStart = 0;

    /// -1 while the reader doesn't stand at `position`.
    std::int32_t blockIndex = -1;
    std::uint32_t blockEnd = 0;
    std::uint32_t chunkStart = 0;
    std::uint32_t chunkEnd = 0;
    std::uint8_t mode = 0;
    std::uint8_t width = 0;
    std::uint32_t position = 0;
    /// Unsigned, because the sums wrap.
    std::array<std::array<std::uint32_t, maxMode>, maxChannels> sums{};
};

} // namespace audiocodec
