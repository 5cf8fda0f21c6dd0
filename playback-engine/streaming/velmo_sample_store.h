// What all audio files share: the cache of encoded bytes, the cache of decoded frames, and the decoders kept open.
//
// Voices read decoded pages without a lock. They find them in their file's page entries, and since they all run under
// the mixer lock, one announcement (`entry_in_use`) is enough to keep a page from being replaced while it is copied.
// Pages are freed under the mixer lock only; their memory is returned to the system while no stream is open.
#pragma once

#include "runtime/velmo_hash_table.h"
#include "streaming/velmo_audio_file.h"
#include "streaming/velmo_cache.h"

struct velmo_decoder_context;

/// What the voices write stands well apart from what the workers write, so that neither wait for the other's processor
/// to hand over its cache line.
struct velmo_sample_store
{
    // The mixer lock.
    std::atomic<const velmo_page_entry*> entry_in_use;
    std::atomic<uint32_t> open_stream_count; ///< Changed under that lock.
    velmo_vector<float> scratch;             ///< For decoding on the thread that holds the mixer lock.

    uint32_t frames_per_page; ///< 0 without a sample cache. Once set it cannot change while files are known.
    velmo_cache byte_cache;
    velmo_cache sample_cache;

    /// Comes after a file's mutex and the preloader pool's lock. Never held over a read or while frames are copied,
    /// never taken by a render that must not wait. The caches are replaced under the mixer lock as well.
    velmo_mutex lock;
    HashTable byte_cache_slots;        ///< From a key that lies in `byte_cache` to its slot + 1.
    uint32_t lent_page_count;          ///< Of the sample cache: they are being filled.
    std::atomic<bool> has_used_memory; ///< The sample cache, since its memory was last returned. Set under the lock.
    bool is_recalling_pages;
    velmo_condition_variable lending_changed;
    velmo_vector<velmo_decoder_context*> idle_decoders; ///< Owned. At most one for each open file.
    std::atomic<uint64_t> preloaded_page_count;
    std::atomic<bool> is_abandoned; ///< No render waits for a drive any more.
};

/// Errors: outofmemory, threading.
[[nodiscard]] velmo_result velmo_sample_store_create(const velmo_memory_functions* memory, velmo_sample_store** store);
/// Its decoders have been closed. Null is harmless.
void velmo_sample_store_destroy(velmo_sample_store* store, const velmo_memory_functions* memory);

/// Drops the cached pages of the files that `selects` accepts. The caller holds the mixer lock and the store's.
void velmo_sample_store_drop_byte_pages(velmo_sample_store* store, bool (*selects)(const velmo_audio_file*));
void velmo_sample_store_drop_sample_pages(velmo_sample_store* store, bool (*selects)(const velmo_audio_file*));

/// Copies consecutive pages of frames into the cache, in the place of those that have not been wanted for longest.
/// The caller holds the file's mutex, and not the store's lock.
void velmo_sample_store_cache_sample_pages(velmo_sample_store* store, velmo_page_key first, uint32_t count,
                                           const float* samples);

/// Empties the caches and gives their memory back to the system, the sample cache's unless somebody plays or fills a
/// page. The caller holds neither lock: a voice or a worker that comes meanwhile ends it.
void velmo_sample_store_return_memory(velmo_sample_store* store);

// For everything below the caller holds the store's lock.

/// Waits for the copies in progress, after which the sample cache may be replaced. The caller holds the mixer lock too.
void velmo_sample_store_recall_pages(velmo_sample_store* store);

/// The preloaded or cached bytes of that page, or null.
const uint8_t* velmo_sample_store_find_byte_page(velmo_sample_store* store, velmo_page_key key);
/// Copies one page of bytes into the cache.
void velmo_sample_store_cache_byte_page(velmo_sample_store* store, velmo_page_key key, const uint8_t* bytes);
/// Copies one page of bytes to the file's preloaded ones. False when memory runs out.
[[nodiscard]] bool velmo_sample_store_preload_byte_page(velmo_sample_store* store, velmo_page_key key,
                                                        const uint8_t* bytes);

/// Whether the page is there. If it is in the cache, it becomes the last to be given up.
bool velmo_sample_store_keep_sample_page(velmo_sample_store* store, velmo_page_key key);
/// Whether what a page entry holds lies in a preloaded section.
bool velmo_sample_store_is_preloaded(const velmo_sample_store* store, const float* samples);
