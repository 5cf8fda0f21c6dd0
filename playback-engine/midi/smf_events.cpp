// Creates the events of a MIDI file, and adds them to the lists of its tracks.
#include "midi/smf.h"

#include "runtime/velmo_memory.h"

#include <cstring>

namespace
{

// Data that fits is stored inside the event itself, and longer data gets a block of its own. If
// `data` is null, the buffer is left for the caller to fill, as the reader does when it creates an
// event before reading its bytes. `*created` is written only on success.
smf_result create(smf_file* file, smf_event_kind kind, uint8_t type, const void* data, uint32_t length,
                  smf_event** created)
{
    if (!file || !created)
        return smf_error_invalid_argument;
    auto* event = velmo_allocate<smf_event>(file->memory_functions);
    if (!event)
        return smf_error_out_of_memory;

    *event = {.track = smf_no_track, .kind = kind, .type = type, .channel = smf_no_channel, .length = length};
    // A length of 0 also selects the inline buffer, so a null pointer after this line means that
    // an allocation has failed.
    event->data = length <= sizeof event->inline_data ? event->inline_data
                                                      : velmo_allocate<uint8_t>(file->memory_functions, length);
    if (!event->data)
    {
        smf_event_free(file, event);
        return smf_error_out_of_memory;
    }
    if (data)
        std::memcpy(event->data, data, length);
    *created = event;
    return smf_success;
}

// The bytes are copied as they lie in memory, so numbers keep the byte order of the machine: on a
// little-endian one, the tempo 0x07A120 is stored as 20 A1 07 00. `data` is a reference, so
// `sizeof` gives 4 for an array of four bytes, not the size of a pointer.
template <typename Data>
smf_result create_meta(smf_file* file, smf_meta_type type, const Data& data, smf_event** event)
{
    return create(file, smf_meta_event, type, &data, sizeof data, event);
}

bool has_track(const smf_file* file, uint16_t track)
{
    return file && track < file->track_count;
}

/// These two functions return the pointers that lead to `event` in the list of its track: forward from the previous
/// event, and backward from the next event.
smf_event*& forward_link_to(smf_file* file, const smf_event* event)
{
    // The first event has no previous one, so the link to it is the entry of its track in
    // `first_events`. `event->track` and `event->previous` must therefore be set before the call.
    return event->previous ? event->previous->next : file->first_events[event->track];
}

smf_event*& backward_link_to(smf_file* file, const smf_event* event)
{
    return event->next ? event->next->previous : file->last_events[event->track];
}

// `ends` selects the array of first or of last events. An empty track isn't an error: the result
// is success with a null event.
smf_result get_end(const smf_file* file, smf_event** smf_file::*ends, uint16_t track, smf_event** event)
{
    if (!has_track(file, track) || !event)
        return smf_error_invalid_argument;
    *event = (file->*ends)[track];
    return smf_success;
}

// A step past either end succeeds and sets `*event` to null. A further step from there is an
// invalid argument.
smf_result step(const smf_file* file, smf_event* smf_event::*link, smf_event** event)
{
    if (!file || !event || !*event)
        return smf_error_invalid_argument;
    *event = (*event)->*link;
    return smf_success;
}

} // namespace

// Overwrites all fields without freeing anything, so it must come before the callbacks are set and
// before events are added.
void smf_initialize(smf_file* file, const velmo_memory_functions* memory)
{
    *file = {.event_filter = smf_accept_all_events, .memory_functions = memory};
}

void smf_set_data_callback(smf_file* file, smf_data_callback callback, void* user_data)
{
    file->data_callback = callback;
    file->data_user_data = user_data;
}

void smf_set_event_filter_callback(smf_file* file, smf_event_filter_callback filter, void* user_data)
{
    // The filter is never left null, so the reader calls it without a check. The old user data may
    // remain after a reset, because the default filter ignores it.
    file->event_filter = filter ? filter : smf_accept_all_events;
    if (filter)
        file->event_filter_user_data = user_data;
}

bool smf_accept_all_events(smf_event_kind, uint8_t, void*, uint32_t)
{
    return true;
}

// The callbacks and the memory functions survive, so the file can be read again. The last
// statement lists them by position, so they must stay the first five members of `smf_file` in this
// order. Events that aren't on a track aren't freed.
void smf_free(smf_file* file)
{
    // The events are reached through the two arrays, so they have to be freed before the arrays.
    for (uint16_t track = 0; track < file->track_count; ++track)
        smf_clear_track(file, track);
    velmo_deallocate(file->memory_functions, file->first_events);
    velmo_deallocate(file->memory_functions, file->last_events);
    *file = {file->data_callback, file->data_user_data, file->event_filter, file->event_filter_user_data,
             file->memory_functions};
}

smf_result smf_event_create_channel_event(smf_file* file, uint8_t channel, uint8_t type, uint8_t data1, uint8_t data2,
                                          smf_event** event)
{
    // `type` is the upper half of a status byte: 0x93 is type 9 on channel 3. The value F belongs
    // to system and meta events, which have no channel.
    if (type < 0x8 || type > 0xE)
        return smf_error_invalid_argument;
    const uint8_t data[] = {data1, data2};
    // For a type with one data byte, such as a program change, the length is 1 and `data2` isn't
    // stored.
    const smf_result result = create(file, smf_channel_event, type, data, smf_get_channel_event_length(type), event);
    if (result == smf_success)
        (*event)->channel = channel;
    return result;
}

smf_result smf_event_create_meta_sequence_number_event(smf_file* file, uint16_t number, smf_event** event)
{
    return create_meta(file, smf_meta_sequence_number, number, event);
}

smf_result smf_event_create_meta_tempo_event(smf_file* file, uint32_t microseconds_per_quarter_note, smf_event** event)
{
    return create_meta(file, smf_meta_tempo, microseconds_per_quarter_note, event);
}

smf_result smf_event_create_meta_data_event(smf_file* file, uint8_t type, const uint8_t* bytes, uint32_t length,
                                            smf_event** event)
{
    return smf_is_meta_data_type(type) ? create(file, smf_meta_event, type, bytes, length, event)
                                       : smf_error_invalid_argument;
}

smf_result smf_event_create_meta_midi_channel_prefix_event(smf_file* file, uint8_t channel, smf_event** event)
{
    return create_meta(file, smf_meta_channel_prefix, channel, event);
}

smf_result smf_event_create_meta_time_signature_event(smf_file* file, uint8_t numerator, uint8_t denominator_power,
                                                      uint8_t clocks_per_click, uint8_t notes_32nd_per_quarter,
                                                      smf_event** event)
{
    // The denominator is a power of two: 6, 3, 24, 8 means 6/8 time.
    const uint8_t data[] = {numerator, denominator_power, clocks_per_click, notes_32nd_per_quarter};
    return create_meta(file, smf_meta_time_signature, data, event);
}

smf_result smf_event_create_meta_key_signature_event(smf_file* file, int8_t sharps, uint8_t minor, smf_event** event)
{
    // Flats are negative, so three flats are stored as the byte 0xFD.
    const uint8_t data[] = {static_cast<uint8_t>(sharps), minor};
    return create_meta(file, smf_meta_key_signature, data, event);
}

smf_result smf_event_create_sysex_event(smf_file* file, const uint8_t* bytes, uint32_t length, bool complete,
                                        smf_event** event)
{
    const smf_result result = create(file, smf_sysex_event, 0, bytes, length, event);
    if (result == smf_success)
        (*event)->complete = complete;
    return result;
}

// The event must not be on a track, because its neighbours would keep pointing to it. For an event
// on a track, smf_remove_event_from_track unlinks it first.
void smf_event_free(smf_file* file, smf_event* event)
{
    // The inline buffer is part of the event's own block. For the same reason an event must not be
    // copied by value: the data pointer of the copy would still lead into the original.
    if (event && event->data != event->inline_data)
        velmo_deallocate(file->memory_functions, event->data);
    velmo_deallocate(file->memory_functions, event);
}

// A null `after` inserts at the beginning. The delta times of later events aren't adjusted, so
// inserting an event with a delta time of 2 delays them all by 2 ticks. On success the file owns
// the event; after an error it still belongs to the caller.
smf_result smf_add_event(smf_file* file, uint16_t track, smf_event* event, uint32_t delta_time, smf_event* after)
{
    if (!has_track(file, track) || !event || (after && after->track != track))
        return smf_error_invalid_argument;
    if (event->track != smf_no_track)
        return smf_error_already_on_track;

    event->track = track;
    event->delta_time = delta_time;
    event->previous = after;
    // The old successor must be read before the forward link is overwritten. The backward link
    // comes last because it is found through `event->next`.
    event->next = forward_link_to(file, event);
    forward_link_to(file, event) = event;
    backward_link_to(file, event) = event;
    return smf_success;
}

smf_result smf_add_event_to_beginning_of_track(smf_file* file, uint16_t track, smf_event* event, uint32_t delta_time)
{
    return smf_add_event(file, track, event, delta_time, nullptr);
}

smf_result smf_add_event_to_end_of_track(smf_file* file, uint16_t track, smf_event* event, uint32_t delta_time)
{
    // `last_events` may be indexed only if the track exists. Otherwise null is passed, and
    // smf_add_event reports the invalid track.
    return smf_add_event(file, track, event, delta_time, has_track(file, track) ? file->last_events[track] : nullptr);
}

smf_result smf_remove_event_from_track(smf_file* file, uint16_t track, smf_event* event)
{
    if (!has_track(file, track) || !event)
        return smf_error_invalid_argument;
    if (event->track != track)
        return event->track == smf_no_track ? smf_error_on_no_track : smf_error_on_another_track;

    // The neighbours are joined around the event. If it was the only one, both ends of the track
    // become null.
    forward_link_to(file, event) = event->next;
    backward_link_to(file, event) = event->previous;
    smf_event_free(file, event);
    return smf_success;
}

void smf_clear_track(smf_file* file, uint16_t track)
{
    // Each removal moves `first_events` on to the next event, so the loop ends with an empty list.
    while (has_track(file, track) && file->first_events[track])
        smf_remove_event_from_track(file, track, file->first_events[track]);
}

smf_result smf_get_first_event_on_track(const smf_file* file, uint16_t track, smf_event** event)
{
    return get_end(file, &smf_file::first_events, track, event);
}

smf_result smf_get_last_event_on_track(const smf_file* file, uint16_t track, smf_event** event)
{
    return get_end(file, &smf_file::last_events, track, event);
}

smf_result smf_get_next_event_on_track(const smf_file* file, smf_event** event)
{
    return step(file, &smf_event::next, event);
}

smf_result smf_get_previous_event_on_track(const smf_file* file, smf_event** event)
{
    return step(file, &smf_event::previous, event);
}
