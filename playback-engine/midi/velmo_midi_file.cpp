/*
 * Loads MIDI files for a mixer and answers questions about their events. The bytes of a file go
 * through the SMF parser, which keeps only channel events. The tracks are then merged into one
 * array that is sorted by absolute time, and the parsed lists are freed. The mixer holds the
 * loaded files with a reference count, and their positions start at 1, so that 0 can mean failure.
 * The notes, controllers and pitch bend at some point are found by replaying a range of the array.
 */
#include "midi/velmo_midi_file.h"

#include "midi/smf.h"
#include "midi/velmo_midi_channel_state.h"
#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "runtime/velmo_memory.h"
#include "streaming/velmo_diagnostics.h"
#include "streaming/velmo_whole_file.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <tuple>

namespace
{

struct byte_source
{
    // Refers to the content of a velmo_whole_file, which has to outlive the parsing.
    std::span<const char> bytes;
    uint64_t position;
};

/// Events are numbered in the order in which they are read, one track after the other. If several events have the same
/// time, they are sorted by this number.
struct numbered_event
{
    velmo_midi_event event;
    uint32_t number;
};

// A seek beyond the end succeeds, but the next read then fails.
bool serve_bytes(smf_data_operation operation, uint64_t size, void* buffer, void* user_data)
{
    auto* source = static_cast<byte_source*>(user_data);
    if (operation == smf_data_seek)
    {
        source->position = size;
        return true;
    }
    if (operation != smf_data_read || source->position + size > source->bytes.size())
        return false;
    std::memcpy(buffer, source->bytes.data() + source->position, size);
    source->position += size;
    return true;
}

// Other events aren't created at all. The parser adds their delta times to the next channel event,
// so the timing is preserved.
bool is_channel_event(smf_event_kind kind, uint8_t, void*, uint32_t)
{
    return kind == smf_channel_event;
}

velmo_result collect_events(const smf_file& parsed, velmo_vector<numbered_event>* events)
{
    for (const smf_event* event : std::span(parsed.first_events, parsed.track_count))
    {
        // Each track starts again at 0, and the delta times are summed: 10 and 5 become the times
        // 10 and 15.
        for (uint64_t time = 0; event; event = event->next)
        {
            time += event->delta_time;
            // The merged events have 32-bit times. The parser limits only single delta times, so
            // their sum has to be checked here.
            if (time > UINT32_MAX)
                return velmo_error_forbidden;
            // The parser accepts data bytes above 127. They are masked, because the channel state
            // uses `data1` as an index. A missing second byte becomes 0.
            const auto data = [&](uint32_t i) -> uint8_t { return i < event->length ? event->data[i] & 0x7F : 0; };
            if (!velmo_vector_append(
                    events,
                    {{static_cast<uint32_t>(time), event->channel, event->type, data(0), data(1)}, events->size}))
                return velmo_error_outofmemory;
        }
    }
    return velmo_success;
}

velmo_result merge_tracks(const smf_file& parsed, velmo_midi_file* file)
{
    velmo_vector<numbered_event> events;
    velmo_vector_initialize(&events, parsed.memory_functions);
    velmo_result result = collect_events(parsed, &events);
    if (result == velmo_success && !velmo_vector_resize(&file->events, events.size))
        result = velmo_error_outofmemory;
    if (result == velmo_success)
    {
        // The sort alone doesn't preserve the order of equal times. With the number as second key,
        // a note-off stays before a note-on that follows it at the same time, and earlier tracks
        // come first.
        std::ranges::sort(events, {},
                          [](const numbered_event& each) { return std::tuple(each.event.time, each.number); });
        std::ranges::transform(events, file->events.begin(), &numbered_event::event);
        file->ticks_per_quarter_note = parsed.ticks_per_quarter_note;
    }
    // The temporary list is freed after a failure as well.
    velmo_vector_destroy(&events);
    return result;
}

velmo_result parse(velmo_mixer* mixer, const velmo_whole_file& content, velmo_midi_file* file)
{
    byte_source source{content.bytes};
    smf_file parsed;
    // This sets the whole structure, so the callbacks must be set afterwards.
    smf_initialize(&parsed, &mixer->allocator);
    smf_set_data_callback(&parsed, serve_bytes, &source);
    smf_set_event_filter_callback(&parsed, is_channel_event, nullptr);

    velmo_result result = velmo_success;
    // Apart from a lack of memory, all parser errors are reported as invalid input.
    if (const smf_result failure = smf_read(&parsed))
        result = failure == smf_error_out_of_memory ? velmo_error_outofmemory : velmo_error_invalidinput;
    else
        result = parsed.division_is_smpte ? velmo_error_unknownformat : merge_tracks(parsed, file);
    // This also resets the time format, so the result must be determined before.
    smf_free(&parsed);

    // A lack of memory is returned without a message from this function.
    if (result == velmo_error_invalidinput)
        velmo_mixer_report_file_failure(mixer, result, "Failed to parse MIDI file ", content.path);
    else if (result == velmo_error_unknownformat)
        velmo_mixer_report_file_failure(mixer, result, "Unsupported time format in MIDI file ", content.path);
    else if (result == velmo_error_forbidden)
        velmo_mixer_invoke_diagnostics_callback(mixer, result, {"The MIDI file \"", content.path, "\" is too long."});
    return result;
}

velmo_result velmo_midi_file_initialize(velmo_midi_file* file, velmo_mixer* mixer, const char* name)
{
    // Both vectors are initialized before the first return, because velmo_mixer_load_midi_file
    // destroys the file after any failure.
    velmo_vector_initialize(&file->name, &mixer->allocator);
    velmo_vector_initialize(&file->events, &mixer->allocator);
    // The terminating zero is included, as the name is later used as a C string.
    if (!velmo_vector_append_range(&file->name, name, static_cast<uint32_t>(std::strlen(name) + 1)))
        return velmo_error_outofmemory;

    velmo_whole_file content;
    velmo_result result = velmo_whole_file_read(&content, mixer, name, "MIDI file ");
    if (result == velmo_success)
        result = parse(mixer, content, file);
    velmo_whole_file_destroy(&content);
    return result;
}

// Replays the events from `first` up to but not including `end`, starting with no notes, no
// controllers and a centred pitch bend. An `end` beyond the last event is limited to the size. The
// time this takes grows with the length of the range.
velmo_midi_channel_state find_state(const velmo_midi_file* file, uint8_t channel, uint32_t first, uint32_t end)
{
    velmo_midi_channel_state state = velmo_midi_channel_state_make();
    for (uint32_t index = first; index < std::min(end, file->events.size); ++index)
        if (channel & velmo_midi_all_channels || file->events[index].channel == channel)
            velmo_midi_channel_state_apply(&state, file->events[index]);
    return state;
}

} // namespace

// Doesn't look for a file of the same name; velmo_mixer_find_or_add_midi_file does that first. On
// failure, `*loaded` isn't changed.
velmo_result velmo_mixer_load_midi_file(velmo_mixer* mixer, const char* name, velmo_midi_file** loaded)
{
    if (!name || !*name)
        return velmo_error_invalidinput;
    // The reference count starts at 0, so a file that is loaded directly counts as unreferenced.
    auto* file = velmo_allocate_zeroed<velmo_midi_file>(&mixer->allocator);
    if (!file)
        return velmo_error_outofmemory;

    velmo_result result = velmo_midi_file_initialize(file, mixer, name);
    // The file is appended only after it has loaded completely, so the mixer holds no partly
    // loaded file. If this fails, nothing else refers to the file and it can be destroyed.
    if (result == velmo_success && !velmo_vector_append(&mixer->midi_files, file))
        result = velmo_error_outofmemory;
    if (result == velmo_success)
        *loaded = file;
    else
        velmo_midi_file_destroy(&file);
    return result;
}

void velmo_midi_file_destroy(velmo_midi_file** file)
{
    // The pointer is stored in the file itself, so it must be read before the file is freed.
    const velmo_memory_functions* memory = (*file)->name.memory_functions;
    velmo_vector_destroy(&(*file)->name);
    velmo_vector_destroy(&(*file)->events);
    velmo_deallocate(memory, *file);
}

velmo_midi_values velmo_midi_file_get_active_notes_or_controllers(const velmo_midi_file* file, uint8_t channel,
                                                                  uint32_t first, uint32_t end, bool controllers)
{
    const velmo_midi_channel_state state = find_state(file, channel, first, end);
    return controllers ? state.controllers : state.notes;
}

uint16_t velmo_midi_file_get_current_pitch_bend(const velmo_midi_file* file, uint8_t channel, uint32_t first,
                                                uint32_t end)
{
    return find_state(file, channel, first, end).bend;
}

// Returns the position counted from 1, or 0 if there is no such file. The path must match the name
// exactly, and a null path matches nothing.
uint32_t velmo_mixer_find_midi_file(const velmo_mixer* mixer, const char* path)
{
    return velmo_find_position(mixer->midi_files, [path](const velmo_midi_file* file)
                               { return path && std::strcmp(file->name.data, path) == 0; });
}

uint32_t velmo_mixer_find_or_add_midi_file(velmo_mixer* mixer, const char* path, velmo_result* error, bool* added)
{
    const uint32_t position = velmo_mixer_find_midi_file(mixer, path);
    // Positions start at 1, but the array starts at 0.
    velmo_midi_file* file = position ? mixer->midi_files[position - 1] : nullptr;
    const velmo_result result = file ? velmo_success : velmo_mixer_load_midi_file(mixer, path, &file);
    if (error)
        *error = result;
    if (added)
        *added = file && !position;
    if (!file)
        return 0;
    // Each successful call adds a reference, also when the file was already there.
    ++file->reference_count;
    // A new file was appended at the end, so its position equals the new size.
    return position ? position : mixer->midi_files.size;
}

uint32_t velmo_mixer_get_midi_file_count(const velmo_mixer* mixer)
{
    return mixer->midi_files.size;
}

const char* velmo_mixer_get_midi_file_name(const velmo_mixer* mixer, uint32_t index)
{
    // Unlike the positions above, this index starts at 0.
    return index < mixer->midi_files.size ? mixer->midi_files[index]->name.data : nullptr;
}

velmo_result velmo_mixer_remove_unreferenced_midi_files(velmo_mixer* mixer)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    velmo_vector_erase_if(&mixer->midi_files, [](const velmo_midi_file* file) { return file->reference_count == 0; });
    return velmo_success;
}
