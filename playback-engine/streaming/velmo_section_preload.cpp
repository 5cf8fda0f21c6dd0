#include "streaming/velmo_section_preload.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_memory.h"
#include "streaming/velmo_file_access.h"
#include "streaming/velmo_sample_store.h"

#include <algorithm>
#include <cmath>

namespace
{

/// Searches the pages from `page` to `end`. If `preloaded` is true, returns the first page that is preloaded. Otherwise
/// returns the first page that isn't preloaded. Returns `end` if the search finds nothing.
uint32_t find_page(velmo_audio_file* file, uint32_t page, uint32_t end, bool preloaded)
{
    velmo_sample_store* store = file->mixer->store;
    const velmo_lock_guard lock(&store->lock);
    while (page < end && velmo_sample_store_is_preloaded(store, file->pages.load()[page]) != preloaded)
        ++page;
    return page;
}

bool hand_over(velmo_audio_file* file, uint32_t first_page, uint32_t page_count, float* section)
{
    velmo_sample_store* store = file->mixer->store;
    const velmo_lock_guard lock(&store->lock);
    if (!velmo_vector_append(&file->preloaded_sections, section))
        return false;

    // The sample cache may already contain copies of these pages. They needn't be removed here: they are no longer
    // used, and other pages will replace them later.
    const uint64_t samples_per_page = uint64_t{store->frames_per_page} * file->mixer->channels;
    for (uint32_t i = page_count; i-- > 0;)
        file->pages.load()[first_page + i] = section + i * samples_per_page;
    file->preloaded_page_count += page_count;
    store->preloaded_page_count += page_count;
    return true;
}

velmo_result preload_pages(velmo_file_access* access, uint32_t first_page, uint32_t page_count)
{
    velmo_mixer* mixer = access->file->mixer;
    const uint64_t frames_per_page = mixer->store->frames_per_page;
    float* section = velmo_allocate<float>(&mixer->allocator, page_count * frames_per_page * mixer->channels);
    if (!section)
        return velmo_error_outofmemory;

    velmo_result result =
        velmo_file_access_decode(access, first_page * frames_per_page, page_count * frames_per_page, section);
    if (result == velmo_success && !hand_over(access->file, first_page, page_count, section))
        result = velmo_error_outofmemory;
    if (result != velmo_success)
        velmo_deallocate(&mixer->allocator, section);
    return result;
}

velmo_result preload_samples(velmo_file_access* access, uint32_t start_frame, uint32_t end_frame)
{
    velmo_audio_file* file = access->file;
    const uint32_t frames_per_page = file->mixer->store->frames_per_page;
    const uint32_t end = (end_frame - 1) / frames_per_page + 1;
    velmo_result result = velmo_file_access_create_pages(access);
    for (uint32_t page = start_frame / frames_per_page; result == velmo_success;)
    {
        const uint32_t first = find_page(file, page, end, false);
        if (first == end)
            break;
        page = find_page(file, first, end, true);
        result = preload_pages(access, first, page - first);
    }
    return result;
}

/// Loads the encoded bytes of these frames, so that they stay in memory. Only the decoder knows which bytes belong to
/// the frames. So this function decodes the frames and ignores the result: all bytes that the decoder reads are stored.
velmo_result preload_bytes(velmo_file_access* access, uint32_t start_frame, uint32_t end_frame)
{
    constexpr uint64_t frames_per_step = 256;
    float discarded[frames_per_step * velmo_max_channels];
    velmo_result result = velmo_success;
    for (uint64_t frame = start_frame; frame < end_frame && result == velmo_success; frame += frames_per_step)
        result = velmo_file_access_decode(access, frame, std::min(frames_per_step, end_frame - frame), discarded);
    return result;
}

} // namespace

velmo_result velmo_audio_file_preload_section(velmo_audio_file* file, uint32_t start_frame, uint32_t flags,
                                              double seconds)
{
    velmo_file_access access(file);
    access.preloads_byte_pages = !(flags & velmo_preload_flag_samples);
    if (const velmo_result result = velmo_file_access_find_facts(&access))
        return result;

    const double wanted_end = start_frame + std::ceil(seconds * file->facts.sample_rate);
    const auto end_frame = static_cast<uint32_t>(std::min<double>(wanted_end, file->facts.length));
    if (end_frame <= start_frame)
        return velmo_success;
    return access.preloads_byte_pages ? preload_bytes(&access, start_frame, end_frame)
                                      : preload_samples(&access, start_frame, end_frame);
}
