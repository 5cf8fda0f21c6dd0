#include "streaming/velmo_decoder_context.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_memory.h"
#include "streaming/velmo_sample_store.h"

#include <algorithm>
#include <cassert>

namespace
{

velmo_result try_decoder(velmo_mixer* mixer, const velmo_decoder& decoder, velmo_decoder_context* context)
{
    const velmo_memory_functions* memory = &mixer->pool.memory_functions;
    void* instance = decoder.create_instance(memory, decoder.user_data);
    if (!instance)
        return velmo_error_outofmemory;

    context->reader.position = 0;
    if (const velmo_result result = decoder.open(instance, &velmo_cache_reader_functions, &context->reader))
    {
        decoder.free_instance(instance, memory);
        return result;
    }
    context->decoder = decoder;
    context->decoder_instance = instance;
    context->facts = {decoder.get_sample_rate(instance), decoder.get_length(instance), decoder.get_channels(instance)};
    return velmo_success;
}

velmo_result find_decoder(velmo_mixer* mixer, velmo_decoder_context* context)
{
    for (uint32_t index = mixer->decoders.size; index-- > 0;)
    {
        const velmo_result result = try_decoder(mixer, mixer->decoders[index], context);
        if (result == velmo_success || result == velmo_error_outofmemory || result == velmo_error_reading ||
            result == velmo_error_unsupportedchannelmapping)
            return result;
    }
    return velmo_error_unknownformat;
}

velmo_result check_facts(const velmo_mixer* mixer, const velmo_audio_facts& facts)
{
    if (facts.sample_rate == 0 || facts.channels == 0)
        return velmo_error_invalidformat;
    return velmo_channel_converter_supports(facts.channels, mixer->channels) ? velmo_success
                                                                             : velmo_error_unsupportedchannelmapping;
}

/// Removes the decoder with this index from the list of idle decoders, and returns it. The caller must hold the lock of
/// the store.
velmo_decoder_context* remove_idle_decoder(velmo_sample_store* store, uint32_t index)
{
    velmo_decoder_context* context = store->idle_decoders[index];
    velmo_decoder_context* last = *velmo_vector_back(&store->idle_decoders);
    store->idle_decoders[index] = last;
    last->reader.file->idle_decoder = index + 1;
    context->reader.file->idle_decoder = 0;
    velmo_vector_pop_back(&store->idle_decoders);
    return context;
}

/// Searches the list of idle decoders for a decoder whose file isn't being played. Removes this decoder from the list
/// and returns it, or returns null if the search finds nothing.
///
/// The search goes backwards from `*end`, and stores the position at which the next call has to continue. Between two
/// calls, other threads can change the list. But no decoder is missed, because a removal only moves decoders towards
/// the beginning of the list.
velmo_decoder_context* take_unused_decoder(velmo_sample_store* store, uint32_t* end)
{
    const velmo_lock_guard lock(&store->lock);
    for (*end = std::min(*end, store->idle_decoders.size); *end > 0;)
        if (store->idle_decoders[--*end]->reader.file->open_count == 0)
            return remove_idle_decoder(store, *end);
    return nullptr;
}

} // namespace

velmo_result velmo_mixer_open_decoder(velmo_audio_file* file, velmo_work_permits* permits, bool preloads_pages,
                                      velmo_decoder_context** opened)
{
    assert(velmo_mutex_is_held(&file->mutex));
    velmo_mixer* mixer = file->mixer;
    if (mixer->decoders.size == 0)
        return velmo_error_nodecoders;
    auto* context = velmo_allocate_zeroed<velmo_decoder_context>(&mixer->allocator);
    if (!context)
        return velmo_error_outofmemory;
    velmo_channel_converter_initialize(&context->converter, &mixer->allocator);

    velmo_result result = velmo_cache_reader_initialize(&context->reader, file, permits);
    context->reader.preloads_pages = preloads_pages;
    if (result == velmo_success)
        result = find_decoder(mixer, context);
    if (result == velmo_success)
        result = check_facts(mixer, context->facts);

    if (result == velmo_success)
        *opened = context;
    else
        velmo_mixer_close_decoder(mixer, context);
    return result;
}

void velmo_mixer_close_decoder(velmo_mixer* mixer, velmo_decoder_context* context)
{
    if (!context)
        return;
    if (context->decoder_instance)
        context->decoder.free_instance(context->decoder_instance, &mixer->pool.memory_functions);
    velmo_cache_reader_destroy(&context->reader, &mixer->allocator);
    velmo_channel_converter_destroy(&context->converter);
    velmo_deallocate(&mixer->allocator, context);
}

velmo_decoder_context* velmo_mixer_take_idle_decoder(velmo_audio_file* file)
{
    const velmo_lock_guard lock(&file->mixer->store->lock);
    return file->idle_decoder != 0 ? remove_idle_decoder(file->mixer->store, file->idle_decoder - 1) : nullptr;
}

void velmo_mixer_leave_idle_decoder(velmo_mixer* mixer, velmo_decoder_context* context)
{
    velmo_audio_file* file = context->reader.file;
    velmo_cache_reader_limit_open_files(&context->reader);
    {
        // Check `open_count` and add the decoder to the list while you hold the lock. Otherwise the last voice of the
        // file could end between these two steps, and the decoder would stay open for ever.
        velmo_sample_store* store = mixer->store;
        const velmo_lock_guard lock(&store->lock);
        if (file->open_count > 0 && velmo_vector_append(&store->idle_decoders, context))
        {
            file->idle_decoder = store->idle_decoders.size;
            return;
        }
    }
    velmo_mixer_close_decoder(mixer, context);
}

void velmo_mixer_close_unused_decoders(velmo_mixer* mixer)
{
    uint32_t end = UINT32_MAX;
    while (velmo_decoder_context* context = take_unused_decoder(mixer->store, &end))
        velmo_mixer_close_decoder(mixer, context);
}
