#include "sfz/velmo_sfz_playhead.h"

#include "dsp/velmo_interpolation.h"
#include "mixer/velmo_mixer.h"
#include "sfz/velmo_sfz_patch_output.h"
#include "sfz/velmo_sfz_ramp.h"
#include "sfz/velmo_sfz_workspace.h"

namespace
{

// A sample can be played at most eight octaves higher, and sixteen octaves lower. Without the upper limit, a voice
// could need a huge number of frames for a single block.
constexpr double highest_speed = 256;
constexpr double lowest_speed = 1.0 / 65536;

// If the frames of a sample aren't loaded in time, the sound fades out, and later fades in again. The level is
// multiplied by this factor in each frame, so the sound becomes inaudible within about 10 ms.
constexpr float gap_decay = 0.98f;
constexpr float inaudible = 1e-4f;
constexpr uint64_t gap_decay_frames = 512;

int64_t loop_length(const velmo_sfz_playhead_path& path)
{
    return path.loop_end - path.loop_start;
}

/// Returns how many times the playhead jumps back to the start of the loop before it reaches `position`. Positions also
/// count the repeated frames (see velmo_sfz_playhead.h).
int64_t jumps_before(const velmo_sfz_playhead_path& path, int64_t position)
{
    if (path.repeats == 0 || position < path.loop_end)
        return 0;
    return std::min(path.repeats, (position - path.loop_start) / loop_length(path));
}

void set_repeats(velmo_sfz_playhead* playhead, int64_t repeats)
{
    playhead->path.repeats = repeats;
    playhead->finish = playhead->path.end + repeats * loop_length(playhead->path);
}

void fit_path_to_file(velmo_sfz_playhead* playhead, int64_t length)
{
    velmo_sfz_playhead_path& path = playhead->path;
    path.end = std::min(path.end, length);
    path.loop_end = std::min(path.loop_end, path.end);
    const bool loops = path.loop_start < path.loop_end && path.start < path.loop_end;
    set_repeats(playhead, loops ? std::min(path.repeats, velmo_sfz_never / loop_length(path)) : 0);
}

velmo_stream_status read_file(velmo_sfz_playhead* playhead, velmo_sfz_workspace* workspace, uint32_t frame,
                              uint32_t frames, float* stereo)
{
    const size_t channels = playhead->channels;
    if (channels == 2)
        return velmo_audio_stream_read(&playhead->stream, frame, frames, stereo);

    const float* cached = workspace->cached_frames;
    const auto status = velmo_audio_stream_read(&playhead->stream, frame, frames, workspace->cached_frames);
    for (size_t index = 0; index < frames; ++index)
    {
        stereo[2 * index] = cached[index * channels];
        stereo[2 * index + 1] = cached[index * channels + (channels > 1)];
    }
    return status;
}

/// A part of the file that is played without a jump.
struct run
{
    uint32_t frame;
    int64_t frames;
};

/// Returns the part of the file that is played from `position` on, until the playhead jumps back to the start of the
/// loop or reaches the end. `position` must lie between the start and the end of the sound.
run enter_run(velmo_sfz_playhead* playhead, int64_t position)
{
    const velmo_sfz_playhead_path& path = playhead->path;
    const int64_t jumps = jumps_before(path, position);
    const bool will_jump = jumps < path.repeats;
    playhead->stream.loop_start = will_jump ? static_cast<uint32_t>(path.loop_start) : 0;
    playhead->stream.loop_end = will_jump ? static_cast<uint32_t>(path.loop_end) : 0;
    const int64_t frame = position - jumps * loop_length(path);
    return {static_cast<uint32_t>(frame), (will_jump ? path.loop_end : path.end) - frame};
}

/// Copies `frames` frames to `stereo`, beginning at `position`. Before the start and after the end of the sound, writes
/// silence. Returns false if frames aren't loaded or can't be read.
bool gather(velmo_sfz_playhead* playhead, velmo_sfz_workspace* workspace, int64_t position, uint32_t frames,
            float* stereo)
{
    const velmo_sfz_playhead_path& path = playhead->path;
    const int64_t last = position + frames;
    while (position < last && !playhead->is_unreadable)
    {
        int64_t count = last - position;
        if (position < path.start || position >= playhead->finish)
        {
            count = position < path.start ? std::min(count, path.start - position) : count;
            std::fill_n(stereo, 2 * count, 0.0f);
        }
        else
        {
            const run run = enter_run(playhead, position);
            count = std::min(count, run.frames);
            const velmo_stream_status status =
                read_file(playhead, workspace, run.frame, static_cast<uint32_t>(count), stereo);
            if (status == velmo_stream_status::missing)
                return false;
            playhead->is_unreadable = status == velmo_stream_status::unreadable;
        }
        position += count;
        stereo += 2 * count;
    }
    return !playhead->is_unreadable;
}

/// Returns a pointer to `frames` frames, beginning at `position`, so that they needn't be copied. Returns null if they
/// aren't stereo, or if they don't lie next to each other in memory.
const float* borrow(velmo_sfz_playhead* playhead, int64_t position, uint32_t frames)
{
    if (playhead->channels != 2 || playhead->is_unreadable || position < playhead->path.start ||
        position >= playhead->finish)
        return nullptr;
    const run run = enter_run(playhead, position);
    return run.frames < frames ? nullptr : velmo_audio_stream_borrow(&playhead->stream, run.frame, frames);
}

/// Returns how many output frames can be calculated at once, but at most `frames`. The number is limited by the end of
/// the sample, and by the size of the window from which the resampler reads its input.
uint32_t limit_to_window(const velmo_sfz_playhead& playhead, uint32_t frames)
{
    constexpr uint64_t room = (velmo_sfz_window_frames - velmo_interpolation_taps) * velmo_position_one;
    if (frames * playhead.step > room)
        frames = static_cast<uint32_t>(room / playhead.step);
    if (playhead.finish - playhead.position <= velmo_sfz_window_frames)
        frames = static_cast<uint32_t>(std::min<int64_t>(frames, velmo_sfz_playhead_frames_left(playhead)));
    return frames;
}

bool resample(velmo_sfz_playhead* playhead, velmo_sfz_workspace* workspace, float* stereo, uint32_t frames)
{
    if (playhead->step == velmo_position_one && playhead->fraction == 0)
        return gather(playhead, workspace, playhead->position, frames, stereo);

    const uint32_t reach = velmo_position_whole_frames(playhead->fraction + (frames - 1) * playhead->step);
    const int64_t first = playhead->position - velmo_interpolation_frames_before;
    const uint32_t count = reach + velmo_interpolation_taps;
    const float* borrowed = borrow(playhead, first, count);
    if (!borrowed && !gather(playhead, workspace, first, count, workspace->window))
        return false;
    const float* window = borrowed ? borrowed : workspace->window;
    velmo_interpolate(window + 2 * velmo_interpolation_frames_before, 2, playhead->fraction, playhead->step, stereo,
                      frames);
    if (borrowed)
        velmo_audio_stream_give_back(&playhead->stream);
    return true;
}

void bridge_gap(velmo_sfz_playhead* playhead, bool is_missing, float* stereo, uint32_t frames)
{
    if (is_missing)
    {
        std::fill_n(stereo, 2 * frames, 0.0f);
        playhead->absence = 1;
        playhead->echo = playhead->last_frame;
    }
    // Use local copies, because the compiler can keep them in registers. This makes the loop faster.
    float absence = playhead->absence;
    std::array<float, 2> echo = playhead->echo;
    for (float* frame = stereo; frame != stereo + 2 * frames; frame += 2)
    {
        absence *= is_missing ? 1 : gap_decay;
        for (int side = 0; side < 2; ++side)
        {
            echo[side] *= gap_decay;
            frame[side] = frame[side] * (1 - absence) + echo[side];
        }
    }
    playhead->absence = absence;
    playhead->echo = echo;
}

void advance(velmo_sfz_playhead* playhead, uint32_t frames)
{
    if (playhead->is_unreadable)
    {
        const uint32_t echo_length = velmo_position_whole_frames(gap_decay_frames * playhead->step) + 1;
        playhead->finish = std::min(playhead->finish, playhead->position + echo_length);
    }
    const uint64_t moved = playhead->fraction + frames * playhead->step;
    playhead->position += velmo_position_whole_frames(moved);
    playhead->fraction = static_cast<uint32_t>(moved);
}

} // namespace

void velmo_sfz_playhead_open(velmo_sfz_playhead* playhead, velmo_mixer* mixer, uint32_t file_index,
                             const velmo_sfz_playhead_path& path)
{
    *playhead = {.path = path, .position = path.start, .step = velmo_position_one, .channels = mixer->channels};
    velmo_audio_stream_open(&playhead->stream, mixer, file_index);
}

void velmo_sfz_playhead_close(velmo_sfz_playhead* playhead)
{
    velmo_audio_stream_close(&playhead->stream);
}

velmo_stream_status velmo_sfz_playhead_prepare(velmo_sfz_playhead* playhead, double sample_rate)
{
    const auto frame = static_cast<uint32_t>(std::min<int64_t>(playhead->path.start, UINT32_MAX));
    velmo_audio_facts facts;
    const velmo_stream_status status = velmo_audio_stream_prepare(&playhead->stream, frame, &facts);
    if (status == velmo_stream_status::ready)
    {
        playhead->rate_ratio = facts.sample_rate / sample_rate;
        fit_path_to_file(playhead, facts.length);
    }
    return status;
}

void velmo_sfz_playhead_set_pitch(velmo_sfz_playhead* playhead, double ratio)
{
    const double speed = std::clamp(ratio * playhead->rate_ratio, lowest_speed, highest_speed);
    playhead->step = velmo_position_from_frames(speed);
    playhead->stream.speed = static_cast<float>(speed);
}

void velmo_sfz_playhead_leave_loop(velmo_sfz_playhead* playhead)
{
    // The resampler reads a few frames ahead. If it has already read across the end of the loop, the playhead must jump
    // back to the start of the loop once more.
    set_repeats(playhead, jumps_before(playhead->path, playhead->position + velmo_interpolation_frames_after));
}

int64_t velmo_sfz_playhead_frames_left(const velmo_sfz_playhead& playhead)
{
    const int64_t distance = playhead.finish - playhead.position;
    if (distance <= 0)
        return 0;
    if (distance > INT32_MAX)
        return velmo_sfz_never;
    const uint64_t way = static_cast<uint64_t>(distance) * velmo_position_one - playhead.fraction;
    return static_cast<int64_t>((way + playhead.step - 1) / playhead.step);
}

uint32_t velmo_sfz_playhead_read(velmo_sfz_playhead* playhead, velmo_sfz_workspace* workspace, float* stereo,
                                 uint32_t frames)
{
    uint32_t done = 0;
    while (const uint32_t count = limit_to_window(*playhead, frames - done))
    {
        float* piece = stereo + 2 * done;
        const bool is_missing = !resample(playhead, workspace, piece, count);
        if (is_missing || playhead->absence > inaudible)
            bridge_gap(playhead, is_missing, piece, count);
        playhead->last_frame = {piece[2 * count - 2], piece[2 * count - 1]};
        advance(playhead, count);
        done += count;
    }
    return done;
}

uint32_t velmo_sfz_playhead_skip(velmo_sfz_playhead* playhead, velmo_sfz_workspace* workspace, uint32_t frames)
{
    const auto count = static_cast<uint32_t>(std::min<int64_t>(frames, velmo_sfz_playhead_frames_left(*playhead)));
    gather(playhead, workspace, playhead->position, 1, workspace->window);
    playhead->last_frame = {};
    advance(playhead, count);
    return count;
}

float velmo_sfz_playhead_measure_peak(velmo_sfz_playhead* playhead, velmo_sfz_workspace* workspace, uint32_t frames)
{
    float peak = 0;
    for (uint32_t done = 0; done < frames; done += velmo_sfz_chunk_frames)
    {
        const uint32_t count = std::min(frames - done, velmo_sfz_chunk_frames);
        if (!gather(playhead, workspace, playhead->position + done, count, workspace->window))
            break;
        peak = std::max(peak, velmo_sfz_peak(workspace->window, 2 * count));
    }
    return peak;
}

void velmo_sfz_playhead_prefetch_frames(const velmo_sfz_playhead& playhead, uint32_t frames)
{
    const velmo_sfz_playhead_path& path = playhead.path;
    const int64_t first = std::max(playhead.position - velmo_interpolation_frames_before, path.start);
    const int64_t frame = first - jumps_before(path, first) * loop_length(path);
    const uint32_t count = velmo_position_whole_frames(frames * playhead.step) + velmo_interpolation_taps;
    velmo_audio_stream_prefetch_frames(&playhead.stream, static_cast<uint32_t>(frame), count);
}
