// Reads a MIDI file and creates a list of events for each track.
#include "midi/smf.h"

#include "runtime/velmo_memory.h"

namespace
{

constexpr uint32_t header_id = 0x4D546864; // "MThd"
constexpr uint32_t track_id = 0x4D54726B;  // "MTrk"

// A smaller byte in the place of a status byte is already the first data byte of an event that
// repeats the previous status.
constexpr uint8_t first_status = 0x80;
constexpr uint8_t sysex_start = 0xF0;
// This byte ends a message, but as a status byte it starts a continuation or an escape packet.
constexpr uint8_t sysex_end = 0xF7;
constexpr uint8_t meta_status = 0xFF;

/// Reads the bytes of a MIDI file. `result` is the first error that has occurred. After an error, nothing more is read,
/// and the functions that read numbers return 0.
struct reader
{
    smf_file* file;
    // Counted from the start of the data, because the callback seeks to absolute positions.
    uint64_t position;
    smf_result result;
};

// Starts from zero for each track, so neither a status nor an unfinished message carries over to
// the next one.
struct track_state
{
    uint64_t delta_time; ///< The time since the last event that was kept by the event filter.
    uint8_t running_status;
    bool sysex_continuation;
    bool has_ended;
};

// Later errors are often consequences of the first one, so they don't replace it.
void note(reader* in, smf_result result)
{
    if (in->result == smf_success)
        in->result = result;
}

void call(reader* in, smf_data_operation operation, uint64_t size, void* buffer)
{
    if (in->result == smf_success && !in->file->data_callback(operation, size, buffer, in->file->data_user_data))
        in->result = smf_error_data_callback;
}

void read_bytes(reader* in, uint8_t* bytes, uint32_t count)
{
    if (count > 0)
        call(in, smf_data_read, count, bytes);
    // The position also advances after an error, which has no effect because `call` then no longer
    // uses the callback.
    in->position += count;
}

void skip_ahead(reader* in, uint32_t count)
{
    in->position += count;
    call(in, smf_data_seek, in->position, nullptr);
}

// `size` can be at most 4. The first byte is the most significant one: 01 E0 gives 480.
uint32_t read_big_endian(reader* in, uint32_t size)
{
    uint8_t bytes[4] = {};
    read_bytes(in, bytes, size);
    uint32_t value = 0;
    for (uint32_t i = 0; i < size; ++i)
        value = value << 8 | bytes[i];
    return in->result == smf_success ? value : 0;
}

uint8_t read_byte(reader* in)
{
    return static_cast<uint8_t>(read_big_endian(in, 1));
}

// Each byte holds seven bits, and its top bit says that another byte follows: 81 48 gives 1 * 128
// + 72 = 200. A fourth byte with the top bit set is an error, so the largest value is 0x0FFFFFFF.
// After a read error the bytes are 0, which ends the loop.
uint32_t read_variable_number(reader* in)
{
    uint32_t value = 0;
    for (int i = 0; i < 4; ++i)
    {
        const uint8_t byte = read_byte(in);
        value = value << 7 | (byte & 0x7F);
        if (byte < 0x80)
            return value;
    }
    note(in, smf_error_invalid_track);
    return 0;
}

// The filter isn't called after an error, so it doesn't see values that couldn't be read.
bool keeps(const reader* in, smf_event_kind kind, uint8_t type, uint32_t value = 0)
{
    return in->result == smf_success && in->file->event_filter(kind, type, in->file->event_filter_user_data, value);
}

// These functions return the new event, or null if the event filter has rejected it. If there is an error while the
// data is read, they may still return an event. The caller must add it to the track, so that it is freed later.

smf_event* read_channel_event(reader* in, track_state* track, uint8_t first_byte)
{
    // After 93 60 100, the bytes 60 0 that follow the next delta time are another event with
    // status 93, and `first_byte` is its first data byte.
    const bool is_running = first_byte < first_status;
    if (!is_running)
        track->running_status = first_byte;
    const uint8_t status = track->running_status;
    // The status is still 0 if a track starts with a data byte. The values F1 to FE aren't
    // accepted either. No return is needed here, as the error stops all further reading and
    // creation.
    if (status < first_status || status >= sysex_start)
        note(in, smf_error_invalid_track);

    const uint8_t type = status >> 4;
    const uint8_t data1 = is_running ? first_byte : read_byte(in);
    // Reading a second byte for a type that has only one would consume the delta time of the next
    // event.
    const uint8_t data2 = smf_get_channel_event_length(type) == 2 ? read_byte(in) : 0;
    smf_event* event = nullptr;
    // The filter is asked after the data bytes have been read, so a rejected event is still
    // consumed.
    if (keeps(in, smf_channel_event, type))
        note(in, smf_event_create_channel_event(in->file, status & 0x0F, type, data1, data2, &event));
    return event;
}

/// Reads a meta event that always has `size` bytes. `create` receives these bytes as one number.
template <typename Create>
smf_event* read_fixed_meta_event(reader* in, uint8_t type, uint32_t size, Create create)
{
    const uint32_t value = read_big_endian(in, size);
    const bool is_number = type == smf_meta_sequence_number || type == smf_meta_tempo;
    smf_event* event = nullptr;
    if (keeps(in, smf_meta_event, type, is_number ? value : 0))
        note(in, create(in->file, value, &event));
    return event;
}

smf_result create_time_signature(smf_file* file, uint32_t bytes, smf_event** event)
{
    // The four bytes arrive as one number, and each conversion to uint8_t keeps the lowest eight
    // bits: from 0x06031808 the arguments are 6, 3, 24 and 8.
    return smf_event_create_meta_time_signature_event(file, bytes >> 24, bytes >> 16, bytes >> 8, bytes, event);
}

smf_result create_key_signature(smf_file* file, uint32_t bytes, smf_event** event)
{
    // In 0xFD01, the upper byte becomes -3, which is three flats, and the lower byte 1 means a
    // minor key.
    return smf_event_create_meta_key_signature_event(file, static_cast<int8_t>(bytes >> 8), bytes, event);
}

// Without an event the data is skipped, so that reading goes on at the next delta time.
void read_data(reader* in, smf_event* event, uint32_t length)
{
    if (event)
        read_bytes(in, event->data, length);
    else
        skip_ahead(in, length);
}

smf_event* read_meta_event(reader* in, track_state* track)
{
    const uint8_t type = read_byte(in);
    const uint32_t length = read_variable_number(in);
    switch (type)
    {
    case smf_meta_sequence_number:
        return read_fixed_meta_event(in, type, 2, smf_event_create_meta_sequence_number_event);
    case smf_meta_channel_prefix:
        return read_fixed_meta_event(in, type, 1, smf_event_create_meta_midi_channel_prefix_event);
    case smf_meta_tempo: return read_fixed_meta_event(in, type, 3, smf_event_create_meta_tempo_event);
    case smf_meta_time_signature: return read_fixed_meta_event(in, type, 4, create_time_signature);
    case smf_meta_key_signature: return read_fixed_meta_event(in, type, 2, create_key_signature);
    // No event is created, so the delta time of the offset is added to the next event that is
    // kept.
    case smf_meta_smpte_offset: skip_ahead(in, 5); return nullptr;
    case smf_meta_end_of_track: track->has_ended = true; return nullptr;
    }

    smf_event* event = nullptr;
    // The event is created without data, which is then read directly into its buffer. Types that
    // aren't accepted here are passed over by their length.
    if (smf_is_meta_data_type(type) && keeps(in, smf_meta_event, type))
        note(in, smf_event_create_meta_data_event(in->file, type, nullptr, length, &event));
    read_data(in, event, length);
    return event;
}

/// Reads one packet of a system-exclusive message. The last packet of a message ends with F7. If `is_escape` is true,
/// the packet isn't part of such a message, but contains any other MIDI bytes.
smf_event* read_sysex_event(reader* in, track_state* track, bool is_escape)
{
    const uint32_t length = read_variable_number(in);
    smf_event* event = nullptr;
    if (length == 0)
        return event;
    if (keeps(in, smf_sysex_event, 0))
        note(in, smf_event_create_sysex_event(in->file, nullptr, length, true, &event));
    // The last byte is read separately because it decides whether the message continues, even if
    // the filter has rejected the packet.
    read_data(in, event, length - 1);
    const uint8_t last_byte = read_byte(in);
    if (!is_escape)
        track->sysex_continuation = last_byte != sysex_end;

    if (event)
    {
        event->data[length - 1] = last_byte;
        event->complete = !track->sysex_continuation;
        // The final F7 isn't part of the message: F0 3 1 2 F7 leaves the data 1 2. An escape
        // packet keeps all its bytes. Only the count changes, not the buffer.
        if (!is_escape && event->complete)
            --event->length;
    }
    return event;
}

smf_event* read_event(reader* in, track_state* track)
{
    track->delta_time += read_variable_number(in);
    // The sum has 64 bits and is checked after each addition, so it can't wrap around before it is
    // found to be too large.
    if (track->delta_time > UINT32_MAX)
        note(in, smf_error_delta_time_overflow);

    const uint8_t status = read_byte(in);
    if (status == meta_status)
        return read_meta_event(in, track);
    // F7 continues a message only if the previous packet left one open. Otherwise it is an escape.
    if (status == sysex_start || status == sysex_end)
        return read_sysex_event(in, track, status == sysex_end && !track->sysex_continuation);
    return read_channel_event(in, track, status);
}

void read_track(reader* in, uint16_t index)
{
    // Only a length of 0 is rejected. The loop below is ended by the end-of-track event or by an
    // error, not by the length.
    if (read_big_endian(in, 4) != track_id || read_big_endian(in, 4) == 0)
        note(in, smf_error_invalid_track);

    for (track_state track{}; in->result == smf_success && !track.has_ended;)
    {
        if (smf_event* event = read_event(in, &track))
        {
            // An event that was returned despite an error is added as well, so that smf_free finds
            // it.
            note(in, smf_add_event_to_end_of_track(in->file, index, event, static_cast<uint32_t>(track.delta_time)));
            track.delta_time = 0;
        }
    }
}

// If the top bit is clear, the value is the ticks per quarter note, such as 0x01E0 for 480.
// Otherwise the upper byte is the negative frame rate: 0xE728 means 25 frames per second with 40
// ticks each. The rate 29 stands for 30 drop-frame. Returns false if the division can't be used.
bool store_division(smf_file* file, uint32_t division)
{
    file->division_is_smpte = (division & 0x8000) != 0;
    if (!file->division_is_smpte)
    {
        file->ticks_per_quarter_note = static_cast<uint16_t>(division);
        return division != 0;
    }
    const auto rate = static_cast<uint8_t>(-static_cast<int8_t>(division >> 8));
    file->smpte_frames_per_second = rate;
    file->ticks_per_frame = static_cast<uint8_t>(division);
    return (rate == 24 || rate == 25 || rate == 29 || rate == 30) && file->ticks_per_frame != 0;
}

/// Returns the number of tracks.
uint16_t read_header(reader* in)
{
    if (read_big_endian(in, 4) != header_id || read_big_endian(in, 4) != 6)
        note(in, smf_error_invalid_header);
    const uint32_t format = read_big_endian(in, 2);
    const uint32_t track_count = read_big_endian(in, 2);
    if (!store_division(in->file, read_big_endian(in, 2)) || format > 2 || track_count == 0)
        note(in, smf_error_invalid_header);
    // The fields may be set from an invalid header, but smf_read then clears them through
    // smf_free.
    in->file->format = static_cast<uint8_t>(format);
    return static_cast<uint16_t>(track_count);
}

smf_result allocate_tracks(smf_file* file, uint16_t count)
{
    file->first_events = velmo_allocate_zeroed<smf_event*>(file->memory_functions, count);
    file->last_events = velmo_allocate_zeroed<smf_event*>(file->memory_functions, count);
    if (!file->first_events || !file->last_events)
        return smf_error_out_of_memory;
    // The count is set only when both arrays exist, because smf_free uses it to index them. If one
    // allocation fails, smf_free releases the other array.
    file->track_count = count;
    return smf_success;
}

} // namespace

smf_result smf_read(smf_file* file)
{
    if (!file)
        return smf_error_invalid_argument;
    if (!file->data_callback)
        return smf_error_no_data_callback;
    // Removes the events of an earlier read but keeps the callbacks.
    smf_free(file);

    // The other members become zero, so the position is 0 and the result is smf_success.
    reader in{file};
    const uint16_t track_count = read_header(&in);
    if (in.result == smf_success)
        in.result = allocate_tracks(file, track_count);
    for (uint16_t track = 0; track < track_count && in.result == smf_success; ++track)
        read_track(&in, track);

    // A file is loaded completely or not at all: an error in the last track also discards the
    // tracks before it.
    if (in.result == smf_success)
        file->loaded = true;
    else
        smf_free(file);
    return in.result;
}
