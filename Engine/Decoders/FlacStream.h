// A FLAC stream behind libFLAC, which decodes whole blocks.

#pragma once

#include "Decoders/DecoderInput.h"

#include <FLAC/stream_decoder.h>

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Sampler
{

/// One thread at a time. Destroying one doesn't touch its input again.
class FlacStream
{
public:
    struct Info
    {
        /// 0 when the stream doesn't say.
        std::uint64_t frames = 0;
        std::uint32_t sampleRate = 0;
        std::uint8_t channels = 0;
        std::uint32_t maxBlockFrames = 0;
        /// In Ogg the pages serve as such.
        bool hasSeekPoints = false;
    };

    /// Throws bad_alloc.
    FlacStream();

    /// Once, before anything else: reads the metadata. False when that fails; throws bad_alloc.
    bool open(DecoderInput newInput, bool isInOgg);

    const Info& getInfo() const { return info; }

    /// The interleaved samples from that frame to the end of its block, valid until the next call. Empty when the
    /// block is damaged or can't be read.
    std::span<const float> samplesFrom(std::uint64_t frame);

private:
    /// What libFLAC calls back.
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
    /// libFLAC met damage, so its next block isn't the one after ours.
    bool lostTrack = false;
};

} // namespace Sampler
