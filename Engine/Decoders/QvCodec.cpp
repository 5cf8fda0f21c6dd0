#include "Decoders/QvCodec.h"

#include "Decoders/DecoderTable.h"

namespace
{

template <typename Operation>
velmo_result resultOf(velmo_result failure, Operation operation) noexcept
{
    try
    {
        operation();
        return velmo_success;
    }
    catch (const std::exception&)
    {
        return failure;
    }
}

} // namespace

velmo_result QvCodec::open(Sampler::DecoderInput input) noexcept
{
    return resultOf(velmo_error_unknownformat, [&] { unpacker = audiocodec::AudioUnpacker(input, memory); });
}

velmo_result QvCodec::read(float* samples, std::uint32_t& frames) noexcept
{
    const velmo_result result = resultOf(velmo_error_reading, [&] { unpacker->ReadSamples(samples, frames); });
    if (result != velmo_success)
        frames = 0;
    return result;
}

velmo_result QvCodec::seek(std::uint32_t frame) noexcept
{
    if (frame >= getLength())
        return velmo_error_invalidinput;
    return resultOf(velmo_error_reading, [&] { unpacker->SetSamplePosition(frame); });
}

void Sampler::velmo_qv_codec_decoder_populate_struct(velmo_decoder* table)
{
    *table = makeDecoderTable<QvCodec>("qv_audio");
}
