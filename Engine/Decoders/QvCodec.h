// The decoder "qv_audio", with which the engine reads packed samples. AudioUnpacker.h describes their format.

#pragma once

#include "Decoders/AudioUnpacker.h"

#include <cstdint>
#include <optional>

/// Can be used by one thread at a time. All functions except `open` and `close` need an open stream.
class QvCodec
{
public:
    explicit QvCodec(const velmo_memory_functions& memory) : memory(memory) {}

    /// Returns velmo_error_unknownformat if the new stream can't be opened. In this case, the previous stream stays
    /// open.
    velmo_result open(Sampler::DecoderInput input) noexcept;
    void close() noexcept { unpacker.reset(); }

    /// Reads `frames` frames. After the last frame of the file, continues with the first one, so the caller has to stop
    /// at the end of the file. If the file is damaged or can't be read, sets `frames` to 0 and returns
    /// velmo_error_reading.
    velmo_result read(float* samples, std::uint32_t& frames) noexcept;
    /// Returns velmo_error_invalidinput if the frame is beyond the end, and velmo_error_reading if the file is damaged
    /// or can't be read.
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
