#include "music/velmo_segment_cursor.h"

#include "dsp/velmo_interpolation.h"
#include "mixer/velmo_mixer.h"
#include "music/velmo_musical_time.h"
#include "music/velmo_segment_search.h"
#include "streaming/velmo_audio_file.h"

#include <algorithm>

namespace
{

/// The maximum number of samples that are resampled at a time.
constexpr uint32_t window_size = 4096;
static_assert(window_size / velmo_max_channels > velmo_interpolation_taps);

/// Returns how many frames of the file correspond to one frame of the mixer, in fixed point. The result is rounded
/// down, so that no position lies beyond the end of the file.
uint64_t get_step(const velmo_audio_file* file)
{
    return file->facts.sample_rate * velmo_position_one / file->mixer->sample_rate;
}

/// Returns the first frame of the file that is needed to calculate this frame of the mixer.
uint32_t get_first_file_frame(const velmo_audio_file* file, uint64_t frame)
{
    const uint64_t step = get_step(file);
    const uint32_t whole = velmo_position_whole_frames(frame * step);
    return step == velmo_position_one ? whole : whole - std::min(whole, velmo_interpolation_frames_before);
}

/// Calculates each position in the file from the frame's number, not from the previous position. So the result doesn't
/// depend on the length of the blocks.
velmo_stream_status read_resampled(velmo_audio_stream* stream, uint64_t frame, uint32_t frames, float* output)
{
    const uint8_t channels = stream->file->mixer->channels;
    const uint64_t step = get_step(stream->file);
    const uint64_t most_frames =
        1 + (window_size / channels - velmo_interpolation_taps - 1) * velmo_position_one / step;

    velmo_stream_status status = velmo_stream_status::ready;
    while (frames > 0)
    {
        const auto count = static_cast<uint32_t>(std::min<uint64_t>(frames, most_frames));
        const uint64_t fraction = frame * step % velmo_position_one;
        const uint32_t whole = velmo_position_whole_frames(frame * step);
        const uint32_t window_frames =
            velmo_position_whole_frames(fraction + (count - 1) * step) + velmo_interpolation_taps;

        // The resampler also needs a few frames before the current one. Before the beginning of the file, these are
        // silent.
        float window[window_size];
        const uint32_t first = get_first_file_frame(stream->file, frame);
        const uint32_t padding = velmo_interpolation_frames_before - (whole - first);
        float* const content = std::fill_n(window, padding * channels, 0.0f);
        status = std::max(status, velmo_audio_stream_read(stream, first, window_frames - padding, content));
        velmo_interpolate(window + velmo_interpolation_frames_before * channels, channels, fraction, step, output,
                          count);

        frame += count;
        frames -= count;
        output += count * channels;
    }
    return status;
}

velmo_stream_status read(velmo_segment_cursor* cursor, uint32_t frames, float* output)
{
    const velmo_audio_file* file = cursor->stream.file;
    if (!file->has_facts)
        return velmo_stream_status::unreadable;
    if (get_step(file) == velmo_position_one)
        return velmo_audio_stream_read(&cursor->stream, static_cast<uint32_t>(cursor->next_frame), frames, output);
    return read_resampled(&cursor->stream, cursor->next_frame, frames, output);
}

} // namespace

void velmo_segment_cursor_open(velmo_segment_cursor* cursor, velmo_audio_file* file, uint64_t frame)
{
    velmo_audio_stream_open(&cursor->stream, file->mixer, file->index);
    cursor->next_frame = frame;
    if (file->has_facts)
        cursor->stream.speed =
            static_cast<float>(file->facts.sample_rate) / static_cast<float>(file->mixer->sample_rate);
}

void velmo_segment_cursor_close(velmo_segment_cursor* cursor)
{
    velmo_audio_stream_close(&cursor->stream);
}

uint64_t velmo_segment_cursor_get_remaining_frames(const velmo_segment_cursor* cursor)
{
    const uint64_t length =
        velmo_segment_cursor_is_open(cursor) ? velmo_audio_file_get_length_in_mixer_frames(cursor->stream.file) : 0;
    return length - std::min(length, cursor->next_frame);
}

void velmo_segment_cursor_prepare(velmo_segment_cursor* cursor, uint32_t ahead)
{
    const velmo_audio_file* file = cursor->stream.file;
    if (ahead >= velmo_segment_cursor_get_remaining_frames(cursor) || !file->has_facts)
        return;
    // Ignore errors here. velmo_segment_cursor_mix reports them when it reads the file.
    velmo_audio_facts facts;
    static_cast<void>(
        velmo_audio_stream_prepare(&cursor->stream, get_first_file_frame(file, cursor->next_frame + ahead), &facts));
}

velmo_result velmo_segment_cursor_mix(velmo_segment_cursor* cursor, velmo_segment_mix* mix)
{
    const uint64_t remaining = velmo_segment_cursor_get_remaining_frames(cursor);
    if (const auto frames = static_cast<uint32_t>(std::min<uint64_t>(mix->frames, remaining)))
    {
        const velmo_audio_file* file = cursor->stream.file;
        const velmo_stream_status status = read(cursor, frames, mix->scratch);
        if (status == velmo_stream_status::unreadable)
            return file->last_failure != velmo_success ? file->last_failure.load() : velmo_error_reading;
        mix->is_incomplete |= status == velmo_stream_status::missing;

        std::transform(mix->output, mix->output + frames * file->mixer->channels, mix->scratch, mix->output,
                       [gain = mix->gain](float sum, float sample) { return sum + gain * sample; });
        cursor->next_frame += frames;
    }
    if (remaining <= mix->frames)
        velmo_segment_cursor_close(cursor);
    return velmo_success;
}
