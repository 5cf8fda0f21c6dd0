// Reads a FLAC stream with libFLAC, which always decodes whole blocks. If a request needs only a part of a block, the
// block is kept for the next request.

#pragma once

#include "Decoders/DecoderInput.h"

#include <FLAC/stream_decoder.h>

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Sampler
{

/// Can be used by one thread at a time. The destructor doesn't access the input.
class FlacStream
{
public:
    struct Info
    {
        /// 0 if the stream doesn't contain its length.
        std::uint64_t frames = 0;
        std::uint32_t sampleRate = 0;
        std::uint8_t channels = 0;
        std::uint32_t maxBlockFrames = 0;
        /// Always true for FLAC in an Ogg file, because the pages of the file can be used to seek.
        bool hasSeekPoints = false;
    };

    FlacStream();

    /// Reads the metadata. Call this once, before any other function. Returns false if the metadata can't be read.
    /// Throws std::bad_alloc if there isn't enough memory.
    bool open(DecoderInput newInput, bool isInOgg);

    const Info& getInfo() const { return info; }

    /// Returns the interleaved samples from this frame to the end of its block. They are valid until the next call.
    /// Returns an empty span if the block is damaged or can't be read.
    std::span<const float> samplesFrom(std::uint64_t frame);

private:
    /// The functions that libFLAC calls.
    struct Callbacks;

    void readOggInfo();
    bool holds(std::uint64_t frame) const { return frame >= blockStart && frame < blockEnd; }
    bool decodeBlockWith(std::uint64_t frame);

    std::unique_ptr<FLAC__StreamDecoder, decltype(&FLAC__stream_decoder_delete)> decoder;
    DecoderInput input;
    Info info;

    std::vector<float> block;
    std::uint64_t blockStart = 0;
    std::uint64_t blockEnd = 0;
    /// True if libFLAC has found damaged data. Then the next block that it decodes may not be the one that follows
    /// `block`.
    bool hasLostSync = false;
};

} // namespace Sampler
