// One of the mixer's audio files. The address of the object never changes, so voices and worker threads can keep
// pointers to it. Several threads use the object at the same time. The comments between the members say which lock
// protects them.
//
// Files are read and stored in pages. A page is a fixed number of consecutive frames.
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
    uint8_t* bytes; ///< The encoded bytes, as they are in the file. Owned.
};

struct velmo_silent_section
{
    uint32_t start_milliseconds;
    uint32_t length_milliseconds;
};

struct velmo_audio_file
{
    // These members never change after the object has been created.
    velmo_mixer* mixer;
    char* path;

    // These members are written only once, by a thread that holds `mutex`. Other threads can read them without a lock
    // if they first check an atomic member: `facts` is valid if `has_facts` is true, and `page_count` is valid if
    // `pages` isn't null.
    velmo_audio_facts facts;
    std::atomic<bool> has_facts;
    uint32_t page_count;
    /// An array with one pointer for each page. The pointer is null if the page isn't in memory. An additional null
    /// pointer at the end lets streams look at the pointer after the last page. To change the pointers, a thread must
    /// hold the lock of the sample store (velmo_sample_store.h).
    std::atomic<velmo_page_entry*> pages;

    /// The first page that couldn't be read, or `velmo_no_page`. From this page on, nothing is loaded any more. Each
    /// new voice resets this value, so that the engine tries to read the file again.
    std::atomic<uint32_t> first_bad_page;
    /// The reason why a page couldn't be read. Written before `first_bad_page`, so threads that notice the bad page
    /// also find the reason.
    std::atomic<velmo_result> last_failure;
    /// How many streams (`velmo_audio_stream`) are reading this file. Changed only by threads that hold the mixer lock.
    std::atomic<uint32_t> open_count;
    /// How many threads are using the file without the mixer lock. The object isn't freed before this is 0.
    std::atomic<uint32_t> busy_count;

    // These members are protected by the mixer lock.
    uint32_t index;
    uint32_t reference_count;
    uint32_t segment_count; ///< How many of the references come from music tracks. The others come from patches.
    bool is_being_removed;
    velmo_audio_file* next_retired;
    velmo_uuid uuid;
    double saved_length; ///< The length from the project file, in seconds. Used until the audio file has been opened.
    velmo_vector<velmo_silent_section> silent_sections;

    // True while a worker thread of the preloader pool is reading this file. Protected by the lock of the pool.
    bool has_worker;

    // These members are protected by the lock of the sample store.
    /// If a decoder for this file is open but not in use, this is its index in the sample store's `idle_decoders`, plus
    /// 1. Otherwise it is 0.
    uint32_t idle_decoder;
    /// The decoded pages that always stay in memory. Each element is the address of a block of one or more consecutive
    /// pages. Owned.
    velmo_vector<float*> preloaded_sections;
    uint32_t preloaded_page_count;
    /// The parts of the encoded file that always stay in memory, sorted by `page`.
    velmo_vector<velmo_preloaded_byte_page> preloaded_byte_pages;

    /// Held while the file is read and decoded, which can take a long time. So the audio thread must never lock this
    /// mutex during live playing. The mutex also protects the members below.
    velmo_mutex mutex;
    uint8_t* whole_data; ///< All bytes of the encoded file if it was loaded completely, otherwise null. Owned.
    uint64_t whole_size;
};

/// Creates the object, but doesn't open the file. Errors: invalidinput (`path` is null or empty), outofmemory,
/// threading (the mutex can't be created).
[[nodiscard]] velmo_result velmo_audio_file_create(velmo_mixer* mixer, const char* path, velmo_audio_file** file);
/// Before you call this, remove the pages of the file from the sample store. This isn't necessary if you destroy the
/// sample store next.
void velmo_audio_file_destroy(velmo_audio_file* file);

/// Returns the length in seconds. If the file hasn't been opened yet, this is the length from the project file, or 0 if
/// the project contains no length.
inline double velmo_audio_file_get_known_length(const velmo_audio_file* file)
{
    return file->has_facts ? static_cast<double>(file->facts.length) / file->facts.sample_rate : file->saved_length;
}

/// Frees all parts of the file that were preloaded, both decoded frames and encoded bytes. The caller must hold the
/// mixer lock.
void velmo_audio_file_unload_all_preloaded_pages(velmo_audio_file* file);
