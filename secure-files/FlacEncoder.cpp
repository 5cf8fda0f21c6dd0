/*
 * Turns interleaved integers into a complete FLAC stream in memory. An empty seek table and a
 * configured encoder are prepared first, then libFLAC sends its bytes through callbacks into one
 * string stream. It needs seeking as well as writing, because it returns to the headers at the end
 * to fill in what is only known by then. Failed allocation, initialisation, encoding or finishing
 * leaves as a `WriteError`.
 */
#include "FlacEncoder.h"

#include "SecureFileErrors.h"

#include <FLAC/metadata.h>
#include <FLAC/stream_encoder.h>

#include <memory>
#include <sstream>

namespace securefilesystem
{
namespace
{

using Encoder = std::unique_ptr<FLAC__StreamEncoder, decltype(&FLAC__stream_encoder_delete)>;
using Metadata = std::unique_ptr<FLAC__StreamMetadata, decltype(&FLAC__metadata_object_delete)>;

void require(bool condition)
{
    if (!condition)
        throw WriteError("The sample can't be encoded.");
}

FLAC__StreamEncoderWriteStatus write(const FLAC__StreamEncoder*, const FLAC__byte* bytes, std::size_t length, unsigned,
                                     unsigned, void* output)
{
    // A stream that has failed once stays failed, so the encoder can't continue after an error and
    // leave a gap in the output.
    return static_cast<std::ostream*>(output)->write(reinterpret_cast<const char*>(bytes),
                                                     static_cast<std::streamsize>(length))
               ? FLAC__STREAM_ENCODER_WRITE_STATUS_OK
               : FLAC__STREAM_ENCODER_WRITE_STATUS_FATAL_ERROR;
}

FLAC__StreamEncoderSeekStatus seek(const FLAC__StreamEncoder*, FLAC__uint64 position, void* output)
{
    // Positions count from the start of `output`. This matches the encoder's own count, because
    // nothing else is written to that stream.
    return static_cast<std::ostream*>(output)->seekp(static_cast<std::streamoff>(position))
               ? FLAC__STREAM_ENCODER_SEEK_STATUS_OK
               : FLAC__STREAM_ENCODER_SEEK_STATUS_ERROR;
}

FLAC__StreamEncoderTellStatus tell(const FLAC__StreamEncoder*, FLAC__uint64* position, void* output)
{
    *position = static_cast<FLAC__uint64>(static_cast<std::ostream*>(output)->tellp());
    return FLAC__STREAM_ENCODER_TELL_STATUS_OK;
}

/// Creates an empty seek table. The encoder fills it in at the end.
Metadata makeSeekTable(std::uint64_t frames, unsigned blockSize)
{
    Metadata table(FLAC__metadata_object_new(FLAC__METADATA_TYPE_SEEKTABLE), FLAC__metadata_object_delete);
    require(table != nullptr);
    // An empty sample keeps a table without points. Otherwise, 10000 frames in blocks of 4096 get
    // points at 0, 4096 and 8192.
    if (frames > 0)
        require(
            FLAC__metadata_object_seektable_template_append_spaced_points_by_samples(table.get(), blockSize, frames));
    return table;
}

Encoder makeEncoder(const FlacSettings& settings, std::uint64_t frames)
{
    Encoder encoder(FLAC__stream_encoder_new(), FLAC__stream_encoder_delete);
    require(encoder != nullptr);

    // Set the level first, because it also changes the block size and the stereo mode.
    FLAC__stream_encoder_set_compression_level(encoder.get(), settings.compressionLevel);
    FLAC__stream_encoder_set_blocksize(encoder.get(), settings.blockSize);
    FLAC__stream_encoder_set_do_mid_side_stereo(encoder.get(), settings.channels == 2);
    // With the subset on, initialisation would refuse settings that canEncodeFlac() accepts, such
    // as blocks of 8192 at 48000 Hz.
    FLAC__stream_encoder_set_streamable_subset(encoder.get(), false);
    FLAC__stream_encoder_set_channels(encoder.get(), settings.channels);
    FLAC__stream_encoder_set_bits_per_sample(encoder.get(), settings.bitsPerSample);
    FLAC__stream_encoder_set_sample_rate(encoder.get(), settings.sampleRate);
    FLAC__stream_encoder_set_total_samples_estimate(encoder.get(), frames);
    return encoder;
}

} // namespace

bool canEncodeFlac(const FlacSettings& settings)
{
    // The test for at least one channel also protects the division in encodeFlac(). The bit depth
    // isn't tested here, but an unsupported one makes the initialisation of the encoder fail.
    return settings.channels >= 1 && settings.channels <= FLAC__MAX_CHANNELS && settings.sampleRate > 0 &&
           FLAC__format_sample_rate_is_valid(settings.sampleRate) && settings.blockSize >= FLAC__MIN_BLOCK_SIZE &&
           settings.blockSize <= FLAC__MAX_BLOCK_SIZE;
}

std::string encodeFlac(std::span<const std::int32_t> interleaved, const FlacSettings& settings)
{
    require(canEncodeFlac(settings));
    // Rounds down, so 7 values in 2 channels count as 3 frames.
    const auto frames = interleaved.size() / settings.channels;

    // Declare these two before the encoder, because it uses them until it is destroyed.
    std::ostringstream output;
    const auto seekTable = makeSeekTable(frames, settings.blockSize);

    const auto encoder = makeEncoder(settings, frames);
    auto* metadata = seekTable.get();
    require(FLAC__stream_encoder_set_metadata(encoder.get(), &metadata, 1));
    // The callbacks receive this pointer as `void*` and cast it to `std::ostream*`, so it must
    // have exactly that type before the conversion. Settings and metadata must be complete by now,
    // because an initialised encoder refuses changes.
    require(FLAC__stream_encoder_init_stream(encoder.get(), write, seek, tell, nullptr,
                                             static_cast<std::ostream*>(&output)) ==
            FLAC__STREAM_ENCODER_INIT_STATUS_OK);
    require(frames == 0 ||
            FLAC__stream_encoder_process_interleaved(encoder.get(), interleaved.data(), static_cast<unsigned>(frames)));
    // Writes the last block, which may be shorter, and then updates the headers and the seek
    // table. Before this call, `output` is incomplete.
    require(FLAC__stream_encoder_finish(encoder.get()));
    return std::move(output).str();
}

} // namespace securefilesystem
