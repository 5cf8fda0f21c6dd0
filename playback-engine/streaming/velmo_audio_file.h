// One audio file of the mixer's table. The record is allocated by itself and never moves, so voices and workers keep
// pointers to it; its members are grouped by what guards them.
#pragma once

#include "runtime/velmo_thread.h"
#include "runtime/velmo_uuid.h"
#include "runtime/velmo_vector.h"
#include "streaming/velmo_audio_stream.h"

#include <atomic>
#include <cstdint>

inline constexpr uint32_t velmo_no_page = UINT32_MAX;

struct velmo_preloaded_byte_page
{
    uint32_t page;
    uint8_t* bytes; ///< Owned.
};

struct velmo_silent_section
{
    uint32_t start_milliseconds;
    uint32_t length_milliseconds;
};

struct velmo_audio_file
{
    // Never changed.
    velmo_mixer* mixer;
    char* path;

    // Written once under `mutex`, and published by the atomic that follows.
    velmo_audio_facts facts;
    std::atomic<bool> has_facts;
    uint32_t page_count;
    /// The entries change under the store's lock. Behind the last page's comes one that stays null.
    std::atomic<velmo_page_entry*> pages;

    /// From this page on, what is absent won't come. Every new voice tries again.
    std::atomic<uint32_t> first_bad_page;
    std::atomic<velmo_result> last_failure; ///< Why; written before `first_bad_page`.
    std::atomic<uint32_t> open_count;       ///< Streams. Changed under the mixer lock.
    std::atomic<uint32_t> busy_count;       ///< Threads that work on the file without the mixer lock.

    // The mixer lock.
    uint32_t index;
    uint32_t reference_count;
    uint32_t segment_count; ///< Those of the references that segments of tracks hold.
    bool is_being_removed;
    velmo_audio_file* next_retired;
    velmo_uuid uuid;
    double saved_length; ///< In seconds: what a project said, which counts until the facts are known.
    velmo_vector<velmo_silent_section> silent_sections;

    // The preloader pool's lock.
    bool has_worker;

    // The store's lock.
    uint32_t idle_decoder;                   ///< Its place among the store's + 1, or 0.
    velmo_vector<float*> preloaded_sections; ///< Owned blocks of consecutive pages.
    uint32_t preloaded_page_count;
    velmo_vector<velmo_preloaded_byte_page> preloaded_byte_pages; ///< Sorted by page.

    /// Held while the file is read and decoded, so never taken by a render that must not wait. Guards what follows.
    velmo_mutex mutex;
    uint8_t* whole_data; ///< Owned: all of the encoded file, or null.
    uint64_t whole_size;
};

/// Reads nothing. Errors: invalidinput (no path), outofmemory, threading.
[[nodiscard]] velmo_result velmo_audio_file_create(velmo_mixer* mixer, const char* path, velmo_audio_file** file);
/// The store must have forgotten the file, or be going itself.
void velmo_audio_file_destroy(velmo_audio_file* file);

/// In seconds, as far as it is known without opening the file; else 0.
inline double velmo_audio_file_get_known_length(const velmo_audio_file* file)
{
    return file->has_facts ? static_cast<double>(file->facts.length) / file->facts.sample_rate : file->saved_length;
}

/// Forgets the preloaded sections and byte pages. The caller holds the mixer lock.
void velmo_audio_file_unload_all_preloaded_pages(velmo_audio_file* file);
