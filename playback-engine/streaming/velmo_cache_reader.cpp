#include "streaming/velmo_cache_reader.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_memory.h"
#include "streaming/velmo_paths.h"
#include "streaming/velmo_sample_store.h"
#include "streaming/velmo_work_permits.h"

#include <algorithm>
#include <cstring>

namespace
{

/// Reading this many bytes from a disk takes hardly longer than reading a single page.
constexpr uint32_t preferred_read_size = 64 * 1024;

constexpr uint32_t max_kept_sources = 128;
std::atomic<uint32_t> kept_source_count;

bool claim_kept_source()
{
    uint32_t count = kept_source_count;
    while (count < max_kept_sources)
        if (kept_source_count.compare_exchange_weak(count, count + 1))
            return true;
    return false;
}

velmo_cache_reader* self(void* instance)
{
    return static_cast<velmo_cache_reader*>(instance);
}

uint32_t buffer_size(const velmo_cache_reader* reader)
{
    return std::max(preferred_read_size, reader->page_size);
}

velmo_page_key key_at(const velmo_cache_reader* reader, uint64_t position)
{
    return {reader->file, static_cast<uint32_t>(position / reader->page_size)};
}

/// Fills the buffer of the reader with bytes that are already in memory: they were preloaded, or are in the byte cache.
/// Begins at the file position `start`, and stops at the first page that isn't in memory. Returns how many bytes were
/// copied.
uint64_t fill_from_store(velmo_cache_reader* reader, uint64_t start, uint64_t size)
{
    velmo_sample_store* store = reader->file->mixer->store;
    const velmo_lock_guard lock(&store->lock);
    for (uint64_t done = 0; done < size; done += reader->page_size)
    {
        const uint8_t* page = velmo_sample_store_find_byte_page(store, key_at(reader, start + done));
        if (!page)
            return done;
        std::memcpy(reader->buffer + done, page, reader->page_size);
    }
    return size;
}

/// Opens the file again after it was closed. Returns false if this fails. Also returns false if the size of the file
/// has changed, because the file must have been replaced, and the decoder can't continue in a different file.
bool reopen_source(velmo_cache_reader* reader)
{
    uint64_t size = 0;
    reader->source_position = 0;
    if (velmo_audio_file_construct_reader(reader->file, &reader->source, &size) == velmo_success &&
        size != reader->size)
        velmo_reader_destroy(&reader->source);
    return reader->source.instance != nullptr;
}

bool fill_from_source(velmo_cache_reader* reader, uint64_t start, uint64_t size)
{
    const auto read = [&]
    {
        if (!reader->source.instance && !reopen_source(reader))
            return false;
        return reader->source_position == start ? velmo_reader_read_exactly(&reader->source, reader->buffer, size)
                                                : velmo_reader_read_at(&reader->source, start, reader->buffer, size);
    };
    const bool succeeded = velmo_with_reading_permit(reader->permits, read);
    reader->source_position = succeeded ? start + size : UINT64_MAX;
    // Only the workers of the preloader pool have `permits`. They cache the decoded frames, so don't cache the encoded
    // bytes too.
    if (!succeeded || reader->permits)
        return succeeded;

    velmo_sample_store* store = reader->file->mixer->store;
    const velmo_lock_guard lock(&store->lock);
    for (uint64_t done = 0; done < size; done += reader->page_size)
        velmo_sample_store_cache_byte_page(store, key_at(reader, start + done), reader->buffer + done);
    return true;
}

bool move_window_to_position(velmo_cache_reader* reader)
{
    const uint64_t start = reader->position - reader->position % reader->page_size;
    const uint64_t size = std::min<uint64_t>(buffer_size(reader), reader->size - start);
    reader->window_start = start;
    reader->window_size = fill_from_store(reader, start, size);
    if (reader->window_size == 0 && fill_from_source(reader, start, size))
        reader->window_size = size;
    return reader->window_size > 0;
}

/// Stores the pages that contain the next `size` bytes permanently in memory. The `window` of the reader must already
/// contain these bytes.
bool preload_pages(velmo_cache_reader* reader, uint64_t size)
{
    velmo_sample_store* store = reader->file->mixer->store;
    const velmo_lock_guard lock(&store->lock);
    const uint64_t end = reader->position + size;
    for (uint64_t start = reader->position - reader->position % reader->page_size; start < end;
         start += reader->page_size)
        if (!velmo_sample_store_preload_byte_page(store, key_at(reader, start),
                                                  reader->window + (start - reader->window_start)))
            return false;
    return true;
}

int64_t velmo_cache_reader_read(void* instance, void* destination, int64_t size, uint8_t blocking_allowed)
{
    velmo_cache_reader* reader = self(instance);
    const uint64_t wanted = std::min<uint64_t>(std::max<int64_t>(size, 0), reader->size - reader->position);
    const bool is_in_memory = !reader->buffer;
    if (wanted > 0 && !blocking_allowed && !is_in_memory)
        return velmo_read_would_block;

    for (uint64_t done = 0; done < wanted;)
    {
        // If the position is before the window, this unsigned subtraction returns a very large number. So the window is
        // moved in this case, too.
        if (reader->position - reader->window_start >= reader->window_size && !move_window_to_position(reader))
            return velmo_read_error;
        const uint64_t offset = reader->position - reader->window_start;
        const uint64_t count = std::min(wanted - done, reader->window_size - offset);
        if (reader->preloads_pages && !is_in_memory && !preload_pages(reader, count))
            return velmo_read_error;
        std::memcpy(static_cast<uint8_t*>(destination) + done, reader->window + offset, count);
        reader->position += count;
        done += count;
    }
    return static_cast<int64_t>(wanted);
}

bool velmo_cache_reader_seek(void* instance, uint64_t position)
{
    if (position > self(instance)->size)
        return false;
    self(instance)->position = position;
    return true;
}

} // namespace

// A reader can't change to another file, and opens its file itself. So `open` and `close` only set the position to 0.
constinit const velmo_data_reader_functions velmo_cache_reader_functions{
    .open = [](void* instance, const char*) { return velmo_cache_reader_seek(instance, 0); },
    .close = [](void* instance) { self(instance)->position = 0; },
    .read = velmo_cache_reader_read,
    .seek = velmo_cache_reader_seek,
    .get_size = [](void* instance) { return self(instance)->size; },
    .get_position = [](void* instance) { return self(instance)->position; },
};

velmo_result velmo_cache_reader_initialize(velmo_cache_reader* reader, velmo_audio_file* file,
                                           velmo_work_permits* permits)
{
    *reader = {.file = file, .permits = permits};
    if (file->whole_data)
    {
        reader->window = file->whole_data;
        reader->size = reader->window_size = file->whole_size;
        return velmo_success;
    }

    const auto open = [&] { return velmo_audio_file_construct_reader(file, &reader->source, &reader->size); };
    if (const velmo_result result = velmo_with_reading_permit(permits, open))
        return result;
    {
        const velmo_lock_guard lock(&file->mixer->store->lock);
        reader->page_size = file->mixer->store->byte_cache.page_size;
    }
    reader->window = reader->buffer = velmo_allocate<uint8_t>(&file->mixer->allocator, buffer_size(reader));
    return reader->buffer ? velmo_success : velmo_error_outofmemory;
}

void velmo_cache_reader_destroy(velmo_cache_reader* reader, const velmo_memory_functions* memory)
{
    velmo_reader_destroy(&reader->source);
    kept_source_count -= reader->keeps_source;
    velmo_deallocate(memory, reader->buffer);
    *reader = {};
}

void velmo_cache_reader_limit_open_files(velmo_cache_reader* reader)
{
    if (!reader->source.instance || reader->keeps_source)
        return;
    reader->keeps_source = claim_kept_source();
    if (!reader->keeps_source)
        velmo_reader_destroy(&reader->source);
}

velmo_result velmo_audio_file_construct_reader(velmo_audio_file* file, velmo_reader* reader, uint64_t* size)
{
    velmo_mixer* mixer = file->mixer;
    velmo_vector<char> buffer;
    velmo_vector_initialize(&buffer, &mixer->allocator);
    const char* path = velmo_mixer_resolve_path(mixer, file->path, &buffer);
    const velmo_result result = path ? velmo_mixer_construct_reader(mixer, path, &mixer->pool.memory_functions, reader)
                                     : velmo_error_outofmemory;
    velmo_vector_destroy(&buffer);
    if (result != velmo_success)
        return result;

    *size = velmo_reader_get_size(reader);
    if (*size > 0)
        return velmo_success;
    velmo_reader_destroy(reader);
    return velmo_error_invalidinput;
}
