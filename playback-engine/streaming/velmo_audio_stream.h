// A voice's view of an audio file: frames at any position, interleaved in the mixer's channel count, at the file's
// own sample rate. Reading is all a voice has to do to keep its next pages coming.
//
// Every function is called under the mixer lock. With a preloader pool, and unless the mixer is offline, none of them
// locks, allocates or touches a file. Otherwise they read what is missing on the spot and never answer `missing`.
#pragma once

#include <cstdint>

struct velmo_audio_file;
struct velmo_mixer;

struct velmo_audio_facts
{
    uint32_t sample_rate = 0;
    uint32_t length = 0;  ///< In frames.
    uint8_t channels = 0; ///< Those of the file; what is read always has the mixer's.

    bool operator==(const velmo_audio_facts&) const = default;
};

enum class velmo_stream_status : uint8_t
{
    ready,
    missing,   ///< Not there yet, and asked for: try again in the next block.
    unreadable ///< It will not come. The diagnostics callback has been told why.
};

/// A plain value that may be moved with its voice. While it is open its file stays valid, whatever happens to the
/// file table and the patches.
struct velmo_audio_stream
{
    velmo_audio_file* file = nullptr;

    // Hints for reading ahead, which the voice may change at any time. Jumping back is the voice's own business.
    float speed = 1.0f;      ///< File frames consumed for each rendered frame, roughly.
    uint32_t loop_start = 0; ///< The frame that follows `loop_end - 1`.
    uint32_t loop_end = 0;   ///< 0 when the voice doesn't loop (any more).

    uint32_t requested_page = 0;
    uint64_t next_request_at = 0; ///< On the preloader pool's clock.
};

/// Audio thread. `file_index` counts from 0 and names a file of the table.
void velmo_audio_stream_open(velmo_audio_stream* stream, velmo_mixer* mixer, uint32_t file_index);

/// Audio thread. Harmless for a stream that isn't open.
void velmo_audio_stream_close(velmo_audio_stream* stream);

/// Audio thread. Asks for the file from `frame` on. `ready` means that this frame is there and `facts` is filled.
/// A voice that has not started reading calls it in every block: requests that aren't repeated lapse.
[[nodiscard]] velmo_stream_status velmo_audio_stream_prepare(velmo_audio_stream* stream, uint32_t frame,
                                                             velmo_audio_facts* facts);

/// Audio thread. Always fills all of `samples`: frames beyond the file's end, missing and unreadable ones are zeros.
[[nodiscard]] velmo_stream_status velmo_audio_stream_read(velmo_audio_stream* stream, uint32_t frame,
                                                          uint32_t frame_count, float* samples);
