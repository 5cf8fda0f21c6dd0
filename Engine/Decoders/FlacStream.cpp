#include "Decoders/FlacStream.h"

#include "Decoders/OggPages.h"

#include <cmath>
#include <new>

namespace Sampler
{

struct FlacStream::Callbacks
{
    using Decoder = const FLAC__StreamDecoder*;

    static FlacStream& streamOf(void* self) { return *static_cast<FlacStream*>(self); }

    static FLAC__StreamDecoderReadStatus read(Decoder, FLAC__byte* buffer, std::size_t* size, void* self) noexcept
    {
        const std::int64_t count = streamOf(self).input.read(buffer, *size);
        *size = count > 0 ? static_cast<std::size_t>(count) : 0;
        if (count < 0)
            return FLAC__STREAM_DECODER_READ_STATUS_ABORT;
        return count == 0 ? FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM : FLAC__STREAM_DECODER_READ_STATUS_CONTINUE;
    }

    static FLAC__StreamDecoderSeekStatus seek(Decoder, FLAC__uint64 position, void* self) noexcept
    {
        return streamOf(self).input.seek(position) ? FLAC__STREAM_DECODER_SEEK_STATUS_OK
                                                   : FLAC__STREAM_DECODER_SEEK_STATUS_ERROR;
    }

    static FLAC__StreamDecoderTellStatus tell(Decoder, FLAC__uint64* position, void* self) noexcept
    {
        *position = streamOf(self).input.getPosition();
        return FLAC__STREAM_DECODER_TELL_STATUS_OK;
    }

    static FLAC__StreamDecoderLengthStatus length(Decoder, FLAC__uint64* size, void* self) noexcept
    {
        *size = streamOf(self).input.getSize();
        return FLAC__STREAM_DECODER_LENGTH_STATUS_OK;
    }

    static FLAC__bool atEnd(Decoder, void* self) noexcept
    {
        const DecoderInput& input = streamOf(self).input;
        return input.getPosition() >= input.getSize();
    }

    static FLAC__StreamDecoderWriteStatus write(Decoder, const FLAC__Frame* frame, const FLAC__int32* const* planes,
                                                void* self) noexcept
    {
        FlacStream& stream = streamOf(self);
        const FLAC__FrameHeader& header = frame->header;
        // After damaged data, libFLAC returns silence. Stop here, so that the silence isn't played as part of the
        // sample.
        if (stream.hasLostSync || header.channels != stream.info.channels ||
            header.blocksize > stream.info.maxBlockFrames)
            return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;

        const float scale = std::ldexp(1.0f, 1 - static_cast<int>(header.bits_per_sample));
        for (std::uint32_t channel = 0; channel < header.channels; ++channel)
            for (std::uint32_t i = 0; i < header.blocksize; ++i)
                stream.block[i * header.channels + channel] = static_cast<float>(planes[channel][i]) * scale;
        stream.blockStart = header.number.sample_number;
        stream.blockEnd = stream.blockStart + header.blocksize;
        return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
    }

    static void metadata(Decoder, const FLAC__StreamMetadata* metadata, void* self) noexcept
    {
        Info& info = streamOf(self).info;
        if (metadata->type == FLAC__METADATA_TYPE_SEEKTABLE)
        {
            info.hasSeekPoints = metadata->data.seek_table.num_points > 0;
            return;
        }
        const FLAC__StreamMetadata_StreamInfo& streamInfo = metadata->data.stream_info;
        info.frames = streamInfo.total_samples;
        info.sampleRate = streamInfo.sample_rate;
        info.channels = static_cast<std::uint8_t>(streamInfo.channels);
        info.maxBlockFrames = streamInfo.max_blocksize;
    }

    static void error(Decoder, FLAC__StreamDecoderErrorStatus, void* self) noexcept
    {
        streamOf(self).hasLostSync = true;
    }
};

FlacStream::FlacStream() : decoder(FLAC__stream_decoder_new(), FLAC__stream_decoder_delete)
{
    if (decoder == nullptr)
        throw std::bad_alloc();
}

bool FlacStream::open(DecoderInput newInput, bool isInOgg)
{
    const auto initialize = isInOgg ? FLAC__stream_decoder_init_ogg_stream : FLAC__stream_decoder_init_stream;
    input = newInput;
    FLAC__stream_decoder_set_metadata_respond(decoder.get(), FLAC__METADATA_TYPE_SEEKTABLE);
    if (initialize(decoder.get(), Callbacks::read, Callbacks::seek, Callbacks::tell, Callbacks::length,
                   Callbacks::atEnd, Callbacks::write, Callbacks::metadata, Callbacks::error,
                   this) != FLAC__STREAM_DECODER_INIT_STATUS_OK ||
        !FLAC__stream_decoder_process_until_end_of_metadata(decoder.get()) || hasLostSync)
        return false;

    if (isInOgg)
        readOggInfo();
    block.resize(std::size_t{info.maxBlockFrames} * info.channels);
    return true;
}

void FlacStream::readOggInfo()
{
    info.hasSeekPoints = true;
    // Some encoders don't write the length of the stream into the metadata. In this case, find it in the last page of
    // the file.
    if (info.frames > 0)
        return;
    const auto position = input.getPosition();
    info.frames = findLengthInOgg(input);
    input.seek(position);
}

std::span<const float> FlacStream::samplesFrom(std::uint64_t frame)
{
    if (!holds(frame) && !decodeBlockWith(frame))
        return {};
    return std::span(block).subspan((frame - blockStart) * info.channels, (blockEnd - frame) * info.channels);
}

bool FlacStream::decodeBlockWith(std::uint64_t frame)
{
    const bool isNextBlock = frame == blockEnd && !hasLostSync;
    hasLostSync = false;
    const bool decoded = isNextBlock ? FLAC__stream_decoder_process_single(decoder.get())
                                     : FLAC__stream_decoder_seek_absolute(decoder.get(), frame);
    if (decoded && holds(frame))
        return true;

    // Without this flush, libFLAC would stay in its error state, and the next seek would fail too.
    FLAC__stream_decoder_flush(decoder.get());
    hasLostSync = true;
    return false;
}

} // namespace Sampler
