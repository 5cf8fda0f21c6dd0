// Audio files are read in pages, which have a fixed number of frames. While a voice plays a file, it regularly sends a
// request to the preloader pool. The worker threads of the pool then read the pages that the voice will need next.
//
// All times in this file are numbers of frames that the mixer has rendered.
#pragma once

#include <cstdint>

struct velmo_audio_file;
struct velmo_preloader_threadpool;

/// A request expires after this time. Voices that are still playing send a new request before that. So if the disk is
/// slow, the workers don't waste time on pages that no voice needs any more.
inline constexpr uint32_t velmo_request_lifetime = 1024;

struct velmo_page_request
{
    velmo_audio_file* file;
    uint32_t frame;
    uint32_t loop_start;
    uint32_t loop_end;
    float speed;
    uint32_t reach;       ///< How many pages should be in memory, beginning with the page that contains `frame`.
    uint32_t batch_pages; ///< How many pages a worker reads at once.
    /// How many times a worker may read for this request. The number is limited because a short note may end before it
    /// needs the later pages.
    uint32_t batch_count;
    uint64_t sent_at;   ///< The time when the voice sent the request.
    uint64_t opened_at; ///< The time when the voice opened the file.
};

struct velmo_missing_page
{
    uint32_t page;     ///< The number of the missing page, or `velmo_no_page` if no page is missing.
    uint64_t deadline; ///< The time when the voice will need the page.
};

/// Returns the missing page that the voice will need first. Also makes sure that the cache keeps the loaded pages that
/// the voice will need soon: it marks them as just used. The caller must hold the lock of the sample store.
velmo_missing_page velmo_page_request_find_missing_page(const velmo_page_request* request);

/// Returns true if the page is still missing, and hasn't turned out to be unreadable. The caller needs no lock.
bool velmo_missing_page_can_be_loaded(const velmo_audio_file* file, velmo_missing_page need);

// Voices call the functions below on the audio thread. The caller must hold the mixer lock. The functions don't lock,
// allocate or access files.

/// Returns how many frames have been rendered since the pool was created.
uint64_t velmo_preloader_threadpool_get_clock(const velmo_preloader_threadpool* pool);
/// Sends a copy of the request to the worker threads. They read the request when the current block is finished, or
/// earlier if you call velmo_preloader_threadpool_wake. Returns false if too many requests are waiting.
[[nodiscard]] bool velmo_preloader_threadpool_send(velmo_preloader_threadpool* pool, const velmo_page_request* request);
void velmo_preloader_threadpool_wake(velmo_preloader_threadpool* pool);
/// Call this when the last voice that plays a file has ended. A worker thread then closes the decoders of all files
/// that no voice is playing.
void velmo_preloader_threadpool_note_closed_file(velmo_preloader_threadpool* pool);
