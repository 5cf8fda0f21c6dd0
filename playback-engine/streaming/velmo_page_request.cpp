#include "streaming/velmo_page_request.h"

#include "mixer/velmo_mixer.h"
#include "streaming/velmo_sample_store.h"

#include <algorithm>

namespace
{

/// Skips the preloaded pages that begin at `page`, but at most 32. Returns the page after them. Reading ahead begins
/// there, even if the voice hasn't finished the preloaded pages yet. So there is more time for the first read, which
/// takes longest because the file has to be opened.
uint32_t skip_preloaded_pages(const velmo_audio_file* file, uint32_t page)
{
    constexpr uint32_t most_skipped = 32;
    const uint32_t end = std::min(page + most_skipped, file->page_count);
    while (page < end && velmo_sample_store_is_preloaded(file->mixer->store, file->pages.load()[page]))
        ++page;
    return page;
}

/// Returns the first missing page, and the time when the voice will need it. Begins with the page that contains
/// `frame`, skips preloaded pages, and then searches `count` pages. The voice will play `distance` other frames before
/// it reaches `frame`.
velmo_missing_page find_first_missing_page(const velmo_page_request* request, uint32_t frame, uint32_t count,
                                           uint32_t distance)
{
    velmo_audio_file* file = request->file;
    velmo_sample_store* store = file->mixer->store;
    const uint32_t first = skip_preloaded_pages(file, frame / store->frames_per_page);
    const uint32_t first_bad = file->first_bad_page;

    // This loop marks pages as just used. Go backwards, so that the page that the voice needs first is marked last. The
    // cache then keeps it longer than the other pages.
    uint32_t missing = velmo_no_page;
    for (uint32_t page = std::min(first + count, file->page_count); page-- > first;)
        if (!velmo_sample_store_touch_sample_page(store, {file, page}) && page < first_bad)
            missing = page;
    if (missing == velmo_no_page)
        return {velmo_no_page, UINT64_MAX};

    const uint64_t frames_ahead =
        std::max<uint64_t>(uint64_t{missing} * store->frames_per_page, frame) - frame + distance;
    return {missing, request->sent_at + static_cast<uint64_t>(static_cast<float>(frames_ahead) / request->speed)};
}

} // namespace

velmo_missing_page velmo_page_request_find_missing_page(const velmo_page_request* request)
{
    const velmo_audio_file* file = request->file;
    const uint32_t frames_per_page = file->mixer->store->frames_per_page;
    const uint32_t page = request->frame / frames_per_page;
    if (!file->pages)
        return {page < file->first_bad_page ? page : velmo_no_page, request->sent_at};

    // If a voice plays a loop, it needs the pages at the start of the loop when it jumps back. It also needs the pages
    // after the loop, because the loop can end at any time.
    const velmo_missing_page ahead = find_first_missing_page(request, request->frame, request->reach, 0);
    if (request->frame >= request->loop_end)
        return ahead;
    const uint32_t pages_to_jump = (request->loop_end - 1) / frames_per_page - page + 1;
    if (pages_to_jump >= request->reach)
        return ahead;
    const velmo_missing_page behind_jump = find_first_missing_page(
        request, request->loop_start, request->reach - pages_to_jump, request->loop_end - request->frame);
    return behind_jump.deadline <= ahead.deadline ? behind_jump : ahead;
}

bool velmo_missing_page_can_be_loaded(const velmo_audio_file* file, velmo_missing_page need)
{
    const velmo_page_entry* pages = file->pages;
    return need.page < file->first_bad_page && (!pages || (need.page < file->page_count && !pages[need.page]));
}
