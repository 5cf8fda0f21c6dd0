#include "streaming/velmo_file_access.h"

#include "DriveTimeLimit.h"
#include "mixer/velmo_mixer.h"
#include "runtime/velmo_memory.h"
#include "streaming/velmo_decoder_context.h"
#include "streaming/velmo_diagnostics.h"
#include "streaming/velmo_sample_store.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr uint32_t frames_per_read = 1024;

bool has_given_up()
{
    const Sampler::DriveTimeLimit* time_limit = Sampler::DriveTimeLimit::ofThisThread();
    return time_limit && time_limit->hasGivenUp();
}

velmo_result open_decoder(velmo_file_access* access)
{
    velmo_audio_file* file = access->file;
    // If the file has an idle decoder, use it. But if the encoded bytes have to be preloaded, close the idle decoder
    // and open a new one. The header of the file has to be preloaded, too, and only a new decoder reads it.
    if (!access->context)
        access->context = velmo_mixer_take_idle_decoder(file);
    if (access->context && access->preloads_byte_pages != access->context->reader.preloads_pages)
        velmo_mixer_close_decoder(file->mixer, std::exchange(access->context, nullptr));
    if (access->context)
    {
        access->context->reader.permits = access->permits;
        return velmo_success;
    }

    velmo_result result =
        velmo_mixer_open_decoder(file, access->permits, access->preloads_byte_pages, &access->context);
    // If the drive hasn't responded, some decoders don't report an error, because they think that they have reached the
    // end of the file.
    if (result == velmo_success && has_given_up())
        result = velmo_error_reading;
    if (result != velmo_success)
        return velmo_file_access_fail(access, result, velmo_audio_file_open_failure);
    if (!file->has_facts)
    {
        file->facts = access->context->facts;
        file->has_facts = true;
    }
    // If the sample rate, the length or the channels have changed, the file was replaced after it was first opened. Its
    // new frames don't match the pages that are already in memory.
    if (file->facts != access->context->facts)
        return velmo_file_access_fail(access, velmo_error_invalidformat, velmo_audio_file_open_failure);
    return velmo_success;
}

velmo_result read_exactly(velmo_file_access* access, uint32_t frame_count, float* samples)
{
    uint32_t delivered = frame_count;
    if (const velmo_result result =
            access->context->decoder.read(access->context->decoder_instance, samples, &delivered))
        return velmo_file_access_fail(access, result, velmo_audio_file_read_failure);
    if (delivered != frame_count || has_given_up())
        return velmo_file_access_fail(access, velmo_error_reading, "Retrieved too few frames from audio file ");
    return velmo_success;
}

velmo_result read_converted(velmo_file_access* access, uint32_t frame_count, float* samples)
{
    const uint8_t from = access->file->facts.channels;
    const uint8_t to = access->file->mixer->channels;
    if (from == to)
        return read_exactly(access, frame_count, samples);

    velmo_channel_converter* converter = &access->context->converter;
    float* input = velmo_channel_converter_prepare_conversion(converter, from, to, frames_per_read * from);
    if (!input)
        return velmo_file_access_fail(access, velmo_error_outofmemory, velmo_audio_file_read_failure);
    if (const velmo_result result = read_exactly(access, frame_count, input))
        return result;
    const float* output = velmo_channel_converter_convert(converter, frame_count);
    if (!output)
        return velmo_file_access_fail(access, velmo_error_unsupportedchannelmapping, velmo_audio_file_read_failure);
    std::copy_n(output, frame_count * to, samples);
    return velmo_success;
}

velmo_result seek(velmo_file_access* access, uint32_t frame)
{
    const velmo_decoder& decoder = access->context->decoder;
    void* instance = access->context->decoder_instance;
    if (decoder.get_position(instance) == frame)
        return velmo_success;
    const velmo_result result = decoder.seek(instance, frame);
    return result == velmo_success ? result : velmo_file_access_fail(access, result, "Failed to seek in audio file ");
}

uint32_t count_absent_pages(velmo_audio_file* file, uint32_t first_page, uint32_t limit)
{
    const uint32_t end = std::min(file->page_count, file->first_bad_page.load());
    uint32_t count = 0;
    while (count < limit && first_page + count < end && !file->pages.load()[first_page + count])
        ++count;
    return count;
}

/// Decodes one page after the other, and stops if a page can't be decoded. Returns how many pages were decoded.
uint32_t decode_pages(velmo_file_access* access, uint32_t first_page, uint32_t page_count, velmo_vector<float>* samples)
{
    const uint64_t frames_per_page = access->file->mixer->store->frames_per_page;
    const uint64_t samples_per_page = frames_per_page * access->file->mixer->channels;
    if (!velmo_vector_reserve(samples, page_count * samples_per_page))
    {
        velmo_file_access_fail(access, velmo_error_outofmemory, velmo_audio_file_read_failure);
        return 0;
    }
    for (uint32_t i = 0; i < page_count; ++i)
        if (velmo_file_access_decode(access, (first_page + i) * frames_per_page, frames_per_page,
                                     samples->data + i * samples_per_page) != velmo_success)
            return i;
    return page_count;
}

} // namespace

velmo_file_access::velmo_file_access(velmo_audio_file* accessed_file, velmo_work_permits* worker_permits)
    : file(accessed_file), permits(worker_permits)
{
    velmo_mutex_lock(&file->mutex);
}

velmo_file_access::~velmo_file_access()
{
    if (context && failure == velmo_success && !preloads_byte_pages)
        velmo_mixer_leave_idle_decoder(file->mixer, context);
    else
        velmo_mixer_close_decoder(file->mixer, context);
    velmo_mutex_unlock(&file->mutex);

    if (failure != velmo_success && !is_late)
        velmo_mixer_report_file_failure(file->mixer, failure, failure_prefix, file->path);
}

velmo_result velmo_file_access_fail(velmo_file_access* access, velmo_result code, const char* prefix)
{
    access->file->last_failure = code;
    access->failure = code;
    access->failure_prefix = prefix;
    const Sampler::DriveTimeLimit* time_limit = Sampler::DriveTimeLimit::ofThisThread();
    access->is_late = time_limit && time_limit->isWorthAnotherTry();
    return code;
}

velmo_result velmo_file_access_find_facts(velmo_file_access* access)
{
    return access->file->has_facts ? velmo_success : open_decoder(access);
}

velmo_result velmo_file_access_create_pages(velmo_file_access* access)
{
    velmo_audio_file* file = access->file;
    if (file->pages)
        return velmo_success;
    if (const velmo_result result = velmo_file_access_find_facts(access))
        return result;

    const uint64_t frames_per_page = file->mixer->store->frames_per_page;
    file->page_count = static_cast<uint32_t>((file->facts.length + frames_per_page - 1) / frames_per_page);
    file->pages = velmo_allocate_zeroed<velmo_page_entry>(&file->mixer->allocator, uint64_t{file->page_count} + 1);
    return file->pages ? velmo_success
                       : velmo_file_access_fail(access, velmo_error_outofmemory, velmo_audio_file_open_failure);
}

velmo_result velmo_file_access_decode(velmo_file_access* access, uint64_t frame, uint64_t frame_count, float* samples)
{
    if (const velmo_result result = open_decoder(access))
        return result;

    // Don't ask a decoder for frames after the end of the file, because some decoders would continue at the beginning.
    const uint8_t channels = access->file->mixer->channels;
    const uint64_t length = access->file->facts.length;
    const uint64_t available = frame < length ? std::min(frame_count, length - frame) : 0;
    std::fill(samples + available * channels, samples + frame_count * channels, 0.0f);

    velmo_result result = available > 0 ? seek(access, static_cast<uint32_t>(frame)) : velmo_success;
    for (uint64_t done = 0; done < available && result == velmo_success; done += frames_per_read)
        result = read_converted(access, static_cast<uint32_t>(std::min<uint64_t>(frames_per_read, available - done)),
                                samples + done * channels);
    return result;
}

bool velmo_audio_file_fetch(velmo_audio_file* file, uint32_t first_page, uint32_t page_count,
                            velmo_vector<float>* scratch, velmo_work_permits* permits)
{
    velmo_file_access access(file, permits);
    if (first_page >= file->first_bad_page)
        return true;
    if (velmo_file_access_create_pages(&access) != velmo_success)
    {
        if (!access.is_late)
            file->first_bad_page = 0;
        return !access.is_late;
    }

    const uint32_t wanted = count_absent_pages(file, first_page, page_count);
    const uint32_t decoded = decode_pages(&access, first_page, wanted, scratch);
    velmo_sample_store_cache_sample_pages(file->mixer->store, {file, first_page}, decoded, scratch->data);
    if (decoded < wanted && !access.is_late)
        file->first_bad_page = first_page + decoded;
    return !access.is_late;
}
