// stb_vorbis can seek only in memory or in a FILE, so it is driven through its push interface: we find the pages,
// check them, and hand them over one by one.
#include "streaming/velmo_vorbis_decoder.h"

#include "runtime/velmo_memory.h"
#include "streaming/velmo_little_endian.h"
#include "streaming/velmo_ogg_pages.h"
#include "streaming/velmo_vorbis_setup.h"

#define STB_VORBIS_HEADER_ONLY
#include <stb_vorbis.h>

#include <algorithm>
#include <bit>
#include <cstring>

namespace
{

constexpr uint32_t header_packet_count = 3;
constexpr uint32_t comment_packet = 1;
constexpr uint32_t setup_packet = 2;
constexpr int max_channels = 4;
constexpr uint32_t signature_size = 7; ///< A header packet's type and "vorbis".
constexpr uint32_t max_arena_size = 64 << 20;
/// After a page, stb_vorbis may be this far beyond its granule position: a quarter of the longest block.
constexpr uint32_t max_frames_beyond_granule = 2048;
/// So short a way is quicker decoded than searched.
constexpr uint32_t max_frames_to_skip = 16384;

struct vorbis_decoder
{
    const velmo_memory_functions* memory;
    velmo_ogg_file file;
    uint64_t audio_start;    ///< Where the pages behind the headers begin.
    int64_t first_granule;   ///< The granule position of frame 0: above 0 in a piece of a longer stream.
    uint32_t dropped_frames; ///< What the first packets hold before granule position 0.
    uint32_t length;
    uint32_t sample_rate;
    uint8_t channels;

    char* arena; ///< All the memory that `stream` uses.
    uint32_t arena_size;
    stb_vorbis* stream;

    velmo_vector<uint8_t> input; ///< Whole pages.
    uint32_t input_used;
    uint64_t next_page;

    float** output; ///< The channels of the packet decoded last.
    uint32_t output_size;
    uint32_t output_used;
    uint32_t position;
};

vorbis_decoder* self(void* instance)
{
    return static_cast<vorbis_decoder*>(instance);
}

void continue_at(vorbis_decoder* decoder, uint64_t page_start)
{
    velmo_vector_clear(&decoder->input);
    decoder->next_page = page_start;
    decoder->input_used = decoder->output_size = decoder->output_used = 0;
}

velmo_result append_next_page(vorbis_decoder* decoder, velmo_ogg_page* page)
{
    do
    {
        if (const velmo_result result = velmo_ogg_read_page(&decoder->file, decoder->next_page, page))
            return result;
        decoder->next_page = page->end;
    } while (page->serial != decoder->file.serial);

    velmo_vector_erase(&decoder->input, 0, decoder->input_used);
    decoder->input_used = 0;
    const velmo_vector<uint8_t>& bytes = decoder->file.page_bytes;
    return velmo_vector_append_range(&decoder->input, bytes.data, bytes.size) ? velmo_success : velmo_error_outofmemory;
}

/// There is no asking how much memory a stream needs: the arena grows until it is enough.
velmo_result parse_headers(vorbis_decoder* decoder)
{
    const uint64_t first_guess = std::bit_ceil(128 * 1024 + 4 * uint64_t{decoder->input.size});
    for (uint64_t size = std::max<uint64_t>(decoder->arena_size, first_guess); size <= max_arena_size; size *= 2)
    {
        if (size != decoder->arena_size)
        {
            velmo_deallocate(decoder->memory, decoder->arena);
            decoder->arena = velmo_allocate<char>(decoder->memory, size);
            decoder->arena_size = decoder->arena ? static_cast<uint32_t>(size) : 0;
            if (!decoder->arena)
                return velmo_error_outofmemory;
        }
        const stb_vorbis_alloc arena{decoder->arena, static_cast<int>(size)};
        int used = 0;
        int error = 0;
        decoder->stream =
            stb_vorbis_open_pushdata(decoder->input.data, static_cast<int>(decoder->input.size), &used, &error, &arena);
        decoder->input_used = static_cast<uint32_t>(used);
        if (decoder->stream)
            return velmo_success;
        if (error != VORBIS_outofmem)
            break;
    }
    return velmo_error_invalidformat;
}

/// stb_vorbis trusts the lengths in the comment header, and writes out of bounds when they lie.
bool are_comments_sound(std::span<const uint8_t> packet)
{
    uint64_t position = signature_size;
    const auto take_number = [&]() -> uint64_t
    {
        position += 4;
        return position <= packet.size() ? velmo_load_little_endian<uint32_t>(&packet[position - 4]) : 0;
    };
    const uint64_t vendor_size = take_number();
    position += vendor_size;
    for (uint64_t count = take_number(); count > 0 && position <= packet.size(); --count)
    {
        const uint64_t comment_size = take_number();
        position += comment_size;
    }
    return position <= packet.size();
}

/// The identification has the first page to itself; the comments and the setup begin on the second.
velmo_result read_headers(vorbis_decoder* decoder, velmo_vector<uint8_t>* comments, velmo_vector<uint8_t>* setup)
{
    velmo_ogg_page page;
    for (uint32_t packets = 0; packets < header_packet_count; packets += page.packet_ends)
    {
        if (const velmo_result result = append_next_page(decoder, &page))
            return result;
        if (decoder->input.size > max_arena_size)
            return velmo_error_invalidformat;
        const auto collect = [&](uint32_t number, velmo_vector<uint8_t>* packet)
        {
            if (packets > number)
                return true;
            const std::span<const uint8_t> part = velmo_ogg_get_packet(&decoder->file, number - packets);
            return velmo_vector_append_range(packet, part.data(), static_cast<uint32_t>(part.size()));
        };
        if (!collect(comment_packet, comments) || !collect(setup_packet, setup))
            return velmo_error_outofmemory;
    }
    decoder->audio_start = decoder->next_page;
    return are_comments_sound(*comments) ? velmo_success : velmo_error_invalidformat;
}

/// stb_vorbis mixes up what is coded in several submaps, and surround sound that is coded as one vector: that would
/// play as loud noise.
velmo_result check_channels(const vorbis_decoder& decoder, std::span<const uint8_t> setup)
{
    const int channels = stb_vorbis_get_info(decoder.stream).channels;
    const bool is_safe = channels <= max_channels && !velmo_vorbis_has_submaps(setup, static_cast<uint8_t>(channels));
    return is_safe ? velmo_success : velmo_error_unsupportedchannelmapping;
}

/// Also the only way back to the first frames: they come out right only directly after the headers.
velmo_result start_stream(vorbis_decoder* decoder)
{
    decoder->stream = nullptr;
    decoder->position = 0;
    continue_at(decoder, 0);

    velmo_vector<uint8_t> comments, setup;
    velmo_vector_initialize(&comments, decoder->memory);
    velmo_vector_initialize(&setup, decoder->memory);
    velmo_result result = read_headers(decoder, &comments, &setup);
    if (result == velmo_success)
        result = parse_headers(decoder);
    if (result == velmo_success)
        result = check_channels(*decoder, setup);
    velmo_vector_destroy(&setup);
    velmo_vector_destroy(&comments);
    return result;
}

/// A packet may give no frames.
velmo_result decode_packet(vorbis_decoder* decoder)
{
    for (;;)
    {
        int frames = 0;
        const int used = stb_vorbis_decode_frame_pushdata(decoder->stream, decoder->input.data + decoder->input_used,
                                                          static_cast<int>(decoder->input.size - decoder->input_used),
                                                          nullptr, &decoder->output, &frames);
        const int error = stb_vorbis_get_error(decoder->stream);
        if (error != VORBIS__no_error && error != VORBIS_need_more_data)
            return velmo_error_invalidformat;
        if (used > 0)
        {
            decoder->input_used += static_cast<uint32_t>(used);
            decoder->output_size = static_cast<uint32_t>(std::max(frames, 0));
            decoder->output_used = 0;
            return velmo_success;
        }
        velmo_ogg_page page;
        if (const velmo_result result = append_next_page(decoder, &page))
            return result;
    }
}

/// Vorbis has the centre between left and right; Wave, whose order the engine uses, has it behind them.
int source_channel(uint8_t channels, uint8_t channel)
{
    return channels == 3 && channel > 0 ? 3 - channel : channel;
}

/// Null for `samples` skips the frames.
velmo_result advance(vorbis_decoder* decoder, uint32_t frames, float* samples)
{
    while (frames > 0)
    {
        while (decoder->output_used == decoder->output_size)
            if (const velmo_result result = decode_packet(decoder))
                return result;

        const uint32_t count = std::min(frames, decoder->output_size - decoder->output_used);
        const uint8_t channels = decoder->channels;
        for (uint8_t channel = 0; samples && channel < channels; ++channel)
        {
            const float* source = decoder->output[source_channel(channels, channel)] + decoder->output_used;
            for (size_t i = 0; i < count; ++i)
                samples[i * channels + channel] = source[i];
        }
        if (samples)
            samples += size_t{count} * channels;
        decoder->output_used += count;
        decoder->position += count;
        frames -= count;
    }
    return velmo_success;
}

velmo_result return_to_start(vorbis_decoder* decoder)
{
    velmo_result result = start_stream(decoder);
    if (result == velmo_success)
        result = advance(decoder, decoder->dropped_frames, nullptr);
    decoder->position = 0;
    return result;
}

/// A page tells the position at its end only, so the first one has to be decoded to learn where the stream begins.
velmo_result find_beginning(vorbis_decoder* decoder, const velmo_ogg_page& last)
{
    velmo_ogg_page first{};
    while (first.packet_ends == 0)
        if (const velmo_result result = append_next_page(decoder, &first))
            return result;
    // What an only page has too much is dropped at its end.
    if (first.start == last.start)
        return velmo_success;

    int64_t frames = 0;
    for (uint32_t packet = 0; packet < first.packet_ends; ++packet, frames += decoder->output_size)
        if (const velmo_result result = decode_packet(decoder))
            return result;
    const int64_t beginning = stb_vorbis_get_sample_offset(decoder->stream) - frames;
    decoder->first_granule = std::max<int64_t>(beginning, 0);
    decoder->dropped_frames = static_cast<uint32_t>(decoder->first_granule - beginning);
    return return_to_start(decoder);
}

/// Decodes through the page, at whose end the position is known again.
velmo_result resume_behind(vorbis_decoder* decoder, const velmo_ogg_page& page)
{
    // After a flush stb_vorbis swallows one page to find its feet: it gets a blank one.
    const auto blank = velmo_ogg_make_blank_page();
    int frames = 0;
    stb_vorbis_flush_pushdata(decoder->stream);
    stb_vorbis_decode_frame_pushdata(decoder->stream, blank.data(), static_cast<int>(blank.size()), nullptr,
                                     &decoder->output, &frames);

    continue_at(decoder, page.start);
    while (stb_vorbis_get_sample_offset(decoder->stream) < 0)
        if (const velmo_result result = decode_packet(decoder))
            return result;
    decoder->output_used = decoder->output_size;
    decoder->position = static_cast<uint32_t>(stb_vorbis_get_sample_offset(decoder->stream) - decoder->first_granule);
    return velmo_success;
}

/// Gets to a position at or before the frame, and usually near it.
velmo_result approach(vorbis_decoder* decoder, uint32_t frame)
{
    const bool is_ahead = frame >= decoder->position;
    if (is_ahead && frame - decoder->position <= max_frames_to_skip)
        return velmo_success;

    velmo_ogg_page page;
    const int64_t granule = decoder->first_granule + frame - max_frames_beyond_granule;
    const velmo_result found = velmo_ogg_find_page(&decoder->file, decoder->audio_start, granule, &page);
    if (found != velmo_success && found != velmo_error_invalidformat)
        return found;
    if (is_ahead && (found != velmo_success || page.granule <= decoder->first_granule + decoder->position))
        return velmo_success;
    if (found == velmo_success && resume_behind(decoder, page) == velmo_success && decoder->position <= frame)
        return velmo_success;
    return return_to_start(decoder);
}

void velmo_vorbis_decoder_close(void* instance)
{
    // A stream that lives in an arena holds nothing else.
    vorbis_decoder* decoder = self(instance);
    velmo_deallocate(decoder->memory, decoder->arena);
    velmo_vector_destroy(&decoder->input);
    velmo_vector_destroy(&decoder->file.page_bytes);
    *decoder = {decoder->memory};
}

velmo_result identify(velmo_ogg_file* file)
{
    constexpr uint64_t identification_offset = 28;
    char start[identification_offset + signature_size];
    if (file->size < sizeof start)
        return velmo_error_unknownformat;
    if (!velmo_reader_read_at(&file->reader, 0, start, sizeof start))
        return velmo_error_reading;
    if (std::memcmp(start, "OggS", 4) != 0 ||
        std::memcmp(start + identification_offset, "\1vorbis", signature_size) != 0)
        return velmo_error_unknownformat;

    velmo_ogg_page first{};
    const velmo_result result = velmo_ogg_read_page(file, 0, &first);
    file->serial = first.serial;
    return result;
}

velmo_result velmo_vorbis_decoder_open(void* instance, const velmo_data_reader_functions* reader, void* reader_instance)
{
    velmo_vorbis_decoder_close(instance);
    vorbis_decoder* decoder = self(instance);
    decoder->file = {{reader, reader_instance}, reader->get_size(reader_instance)};
    velmo_vector_initialize(&decoder->file.page_bytes, decoder->memory);
    velmo_vector_initialize(&decoder->input, decoder->memory);

    velmo_ogg_page last;
    velmo_result result = identify(&decoder->file);
    if (result == velmo_success)
        result = start_stream(decoder);
    if (result == velmo_success)
        result = velmo_ogg_find_last_page(&decoder->file, decoder->audio_start, &last);
    if (result != velmo_success)
        return result;
    if (last.granule > INT32_MAX)
        return velmo_error_invalidformat;

    const stb_vorbis_info info = stb_vorbis_get_info(decoder->stream);
    decoder->sample_rate = info.sample_rate;
    decoder->channels = static_cast<uint8_t>(info.channels);
    result = find_beginning(decoder, last);
    decoder->length = static_cast<uint32_t>(std::max<int64_t>(last.granule - decoder->first_granule, 0));
    return result;
}

velmo_result velmo_vorbis_decoder_read(void* instance, float* samples, uint32_t* frames)
{
    vorbis_decoder* decoder = self(instance);
    const uint32_t start = decoder->position;
    const velmo_result result =
        decoder->stream ? advance(decoder, std::min(*frames, decoder->length - start), samples) : velmo_error_reading;
    *frames = decoder->position - start;
    return result;
}

velmo_result velmo_vorbis_decoder_seek(void* instance, uint32_t frame)
{
    vorbis_decoder* decoder = self(instance);
    if (frame > decoder->length)
        return velmo_error_invalidinput;
    if (!decoder->stream)
        return velmo_error_reading;
    if (const velmo_result result = approach(decoder, frame))
        return result;
    return advance(decoder, frame - decoder->position, nullptr);
}

void* velmo_vorbis_decoder_create_instance(const velmo_memory_functions* memory, void*)
{
    auto* decoder = velmo_allocate_zeroed<vorbis_decoder>(memory);
    if (decoder)
        decoder->memory = memory;
    return decoder;
}

void velmo_vorbis_decoder_free_instance(void* instance, const velmo_memory_functions* memory)
{
    velmo_vorbis_decoder_close(instance);
    velmo_deallocate(memory, instance);
}

} // namespace

constinit const velmo_decoder velmo_vorbis_decoder{
    .name = "Ogg Vorbis",
    .create_instance = velmo_vorbis_decoder_create_instance,
    .open = velmo_vorbis_decoder_open,
    .close = velmo_vorbis_decoder_close,
    .read = velmo_vorbis_decoder_read,
    .seek = velmo_vorbis_decoder_seek,
    .get_position = [](void* instance) { return self(instance)->position; },
    .get_length = [](void* instance) { return self(instance)->length; },
    .get_sample_rate = [](void* instance) { return self(instance)->sample_rate; },
    .get_channels = [](void* instance) { return self(instance)->channels; },
    .free_instance = velmo_vorbis_decoder_free_instance,
};
