// The decoder "qv_audio": packed samples for the engine.

#pragma once

#include "Decoders/AudioUnpacker.h"

#include <cstdint>
#include <optional>

/// One thread at a time. Everything but `open` and `close` needs an open stream.
class QvCodec
{
public:
    explicit QvCodec(const velmo_memory_functions& memory) : memory(memory) {}

    /// A failure, always unknownformat, leaves the stream that was open before.
    velmo_result open(Sampler::DecoderInput input) noexcept;
    void close() noexcept { unpacker.reset(); }

    /// Delivers every frame asked for, going on with the first after the last: the caller clamps to the length.
    /// Errors: reading.
    velmo_result read(float* samples, std::uint32_t& frames) noexcept;
    /// Errors: invalidinput (at or beyond the length), reading.
    velmo_result seek(std::uint32_t frame) noexcept;

    std::uint32_t getPosition() const noexcept { return unpacker->GetSamplePosition(); }
    std::uint32_t getLength() const noexcept { return unpacker->GetHeader().frameCount; }
    std::uint32_t getSampleRate() const noexcept { return unpacker->GetHeader().sampleRate; }
    std::uint8_t getChannels() const noexcept { return unpacker->GetHeader().channelCount; }

private:
    velmo_memory_functions memory;
    std::optional<audiocodec::AudioUnpacker> unpacker;
};

namespace Sampler
{

void velmo_qv_codec_decoder_populate_struct(velmo_decoder* table);

} // namespace Sampler
