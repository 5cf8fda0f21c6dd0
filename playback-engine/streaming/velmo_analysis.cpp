#include "streaming/velmo_analysis.h"

#include "mixer/velmo_mixer.h"
#include "streaming/velmo_audio_file.h"
#include "streaming/velmo_cache_configuration.h"
#include "streaming/velmo_file_access.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

namespace
{

constexpr float silence_threshold = 9.999e-5f;
constexpr uint64_t frames_per_step = 256;

struct silence_finder
{
    uint64_t sample_rate;
    uint64_t min_milliseconds;
    uint64_t silence_start;
    velmo_vector<velmo_silent_section> sections;
};

/// Call this for each frame that isn't silent, and for the end of the file. If there was a long enough silence before
/// `frame`, stores this silence. Returns false if there isn't enough memory.
bool end_silence(silence_finder* finder, uint64_t frame)
{
    const uint64_t start = std::exchange(finder->silence_start, frame + 1);
    const uint64_t rate = finder->sample_rate;
    if ((frame - start) * 1000 <= finder->min_milliseconds * rate)
        return true;
    return velmo_vector_append(&finder->sections, {static_cast<uint32_t>((start * 1000 + rate - 1) / rate),
                                                   static_cast<uint32_t>((frame - start) * 1000 / rate)});
}

bool is_silent(std::span<const float> frame)
{
    return std::ranges::all_of(frame, [](float sample) { return std::abs(sample) <= silence_threshold; });
}

velmo_result find_silence(velmo_file_access* access, silence_finder* finder, velmo_progress_callback progress,
                          void* user_data)
{
    const uint64_t length = access->file->facts.length;
    const uint8_t channels = access->file->mixer->channels;
    float samples[frames_per_step * velmo_max_channels];
    for (uint64_t frame = 0; frame < length;)
    {
        const uint64_t count = std::min(frames_per_step, length - frame);
        if (const velmo_result result = velmo_file_access_decode(access, frame, count, samples))
            return result;
        for (uint64_t i = 0; i < count; ++i, ++frame)
            if (!is_silent({samples + i * channels, channels}) && !end_silence(finder, frame))
                return velmo_error_outofmemory;
        if (progress && !progress(static_cast<double>(frame) / static_cast<double>(length), user_data))
            return velmo_error_usercancelled;
    }
    return end_silence(finder, length) ? velmo_success : velmo_error_outofmemory;
}

} // namespace

velmo_result velmo_audio_file_analyze(velmo_audio_file* file, bool detect_silence, uint32_t min_milliseconds,
                                      velmo_progress_callback progress, void* user_data)
{
    if (file->open_count > 0)
        return velmo_error_forbidden;
    if (const velmo_result result = velmo_mixer_ensure_caches_are_initialized(file->mixer, true, false))
        return result;
    velmo_file_access access(file);
    if (const velmo_result result = velmo_file_access_find_facts(&access); result != velmo_success || !detect_silence)
        return result;

    silence_finder finder{file->facts.sample_rate, min_milliseconds};
    velmo_vector_initialize(&finder.sections, &file->mixer->allocator);
    const velmo_result result = find_silence(&access, &finder, progress, user_data);
    if (result == velmo_success)
        std::swap(file->silent_sections, finder.sections);
    velmo_vector_destroy(&finder.sections);
    return result;
}
