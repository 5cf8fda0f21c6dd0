// Reads the packed-sample format. All numbers are little-endian, and there is no padding:
//
//   header      "ZRPSF" "v0.2", u32 sample rate, u32 number of frames, u8 channels (1 or 2), f32 scale, u8 log2 of the
//               chunk size in frames, u16 number of blocks
//   seek table  for each block: u32 first frame, u32 offset of its first chunk from the beginning of the data
//   data        the blocks, which consist of chunks. The last chunk of a block can be shorter than the others.
//   chunk       one byte: width in bits << 3 | mode. Then the frames: the first `mode` frames have 24-bit values, and
//               the others have values of the given width.
//
// The mode (0 to 4) is the number of times that the encoder has replaced each sample by its difference from the
// previous one. To decode a chunk, do the reverse the same number of times: replace each value by the sum of all values
// up to this one. Then multiply the results by the scale.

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

/// Thrown if the file ends too early, can't be read, or contains data that the format doesn't allow.
struct DamagedFileError : std::runtime_error
{
    DamagedFileError() : std::runtime_error("Damaged File") {}
};

/// Can be used by one thread at a time. After a DamagedFileError, you can continue to read or seek.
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

    /// Reads the header and the seek table. Only this constructor allocates memory. Throws the exceptions above, and
    /// std::bad_alloc.
    AudioUnpacker(Sampler::DecoderInput input, const velmo_memory_functions& memory);

    const Header& GetHeader() const { return header; }
    std::uint32_t GetSamplePosition() const { return position; }

    /// Decodes the next frames and writes them to `output`, interleaved. If `output` is null, discards them. After the
    /// last frame of the file, continues with the first one.
    void ReadSamples(float* output, std::uint32_t frames);
    /// Skips frames. They have to be decoded, because the frames that follow depend on them.
    void DecodeSamples(std::uint32_t frames) { ReadSamples(nullptr, frames); }

    /// `frame` must be less than the number of frames in the file.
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

    /// Decodes up to `frames` frames of the current chunk, and returns their number. The first frames of a chunk can
    /// have wider values than the others, and one call never decodes both kinds.
    std::uint32_t ReadRun(float* output, std::uint32_t frames);
    template <int Bytes>
    void Reconstruct(const std::uint8_t* values, float* output, std::uint32_t frames);

    void Require(bool condition);

    Sampler::DecoderInput input;
    Header header;
    std::unique_ptr<SeekEntry[], Release> seekTable;
    std::uint64_t dataStart = 0;

    /// -1 if the position in the file is unknown, because nothing has been read yet or an error has occurred.
    std::int32_t blockIndex = -1;
    std::uint32_t blockEnd = 0;
    std::uint32_t chunkStart = 0;
    std::uint32_t chunkEnd = 0;
    std::uint8_t mode = 0;
    std::uint8_t width = 0;
    std::uint32_t position = 0;
    /// Unsigned, because the sums may overflow, which isn't allowed for signed integers.
    std::array<std::array<std::uint32_t, maxMode>, maxChannels> sums{};
};

} // namespace audiocodec
