// Standard MIDI Files (formats 0 to 2) as linked lists of events, one for each track. Bytes come through a callback
// and memory through a table. A file and its events belong to one thread at a time.
//
// A track ends with its end-of-track event, whatever its chunk's length says. The meta events of a fixed length are
// read with that length, whatever the file says. Running status survives meta and system-exclusive events.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

enum smf_result : int32_t
{
    smf_success = 0,
    smf_error_invalid_argument = 1,
    smf_error_out_of_memory = 2,
    smf_error_already_on_track = 3,
    smf_error_on_no_track = 4,
    smf_error_on_another_track = 5,
    smf_error_no_data_callback = 6,
    smf_error_invalid_track = 7,
    smf_error_data_callback = 9,
    smf_error_invalid_header = 11,
    smf_error_delta_time_overflow = 12
};

enum smf_event_kind : uint8_t
{
    smf_channel_event = 1,
    smf_meta_event = 2,
    smf_sysex_event = 3
};

enum smf_meta_type : uint8_t
{
    smf_meta_sequence_number = 0x00,
    smf_meta_text = 0x01,
    smf_meta_cue_point = 0x07, ///< The last of the texts.
    smf_meta_channel_prefix = 0x20,
    smf_meta_end_of_track = 0x2F,
    smf_meta_tempo = 0x51,
    smf_meta_smpte_offset = 0x54,
    smf_meta_time_signature = 0x58,
    smf_meta_key_signature = 0x59,
    smf_meta_sequencer_specific = 0x7F
};

enum smf_data_operation : uint8_t
{
    smf_data_read = 0,  ///< Exactly `size` bytes.
    smf_data_write = 1, ///< Exactly `size` bytes.
    smf_data_seek = 2   ///< To the offset `size`; there is no buffer.
};

using smf_data_callback = bool (*)(smf_data_operation operation, uint64_t size, void* buffer, void* user_data);
/// True keeps the event. `value` is that of a sequence number or a tempo.
using smf_event_filter_callback = bool (*)(smf_event_kind kind, uint8_t type, void* user_data, uint32_t value);

inline constexpr uint16_t smf_no_track = 0xFFFF;
inline constexpr uint8_t smf_no_channel = 0xFF;

struct smf_event
{
    uint16_t track;
    uint32_t delta_time; ///< Ticks since the event before it on its track.
    smf_event_kind kind;
    uint8_t type; ///< The high nibble of a channel event's status, or the meta type.
    uint8_t channel;
    /// As in the file, but a sequence number and a tempo are integers of 2 and 4 bytes, and a packet's last F7 is left
    /// out.
    uint8_t* data;
    uint32_t length;
    bool complete; ///< No further packet continues this system-exclusive one.
    uint8_t inline_data[2];
    smf_event* previous;
    smf_event* next;
};

struct smf_file
{
    smf_data_callback data_callback;
    void* data_user_data;
    smf_event_filter_callback event_filter;
    void* event_filter_user_data;
    const velmo_memory_functions* memory_functions;

    uint16_t track_count;
    uint8_t format;
    bool division_is_smpte;
    uint16_t ticks_per_quarter_note;
    uint8_t smpte_frames_per_second;
    uint8_t ticks_per_frame;
    bool loaded;
    smf_event** first_events;
    smf_event** last_events;
};

/// Whether the type's data is as long as the file says: a text, or something for one sequencer.
constexpr bool smf_is_meta_data_type(uint8_t type)
{
    return (type >= smf_meta_text && type <= smf_meta_cue_point) || type == smf_meta_sequencer_specific;
}

/// `type` is 8 to 14.
constexpr uint32_t smf_get_channel_event_length(uint8_t type)
{
    return type == 0xC || type == 0xD ? 1 : 2;
}

// Files

void smf_initialize(smf_file* file, const velmo_memory_functions* memory);
void smf_set_data_callback(smf_file* file, smf_data_callback callback, void* user_data);
/// Null keeps every event.
void smf_set_event_filter_callback(smf_file* file, smf_event_filter_callback filter, void* user_data);
bool smf_accept_all_events(smf_event_kind kind, uint8_t type, void* user_data, uint32_t value);
/// Replaces the content; nothing is left of it after a failure. The time of a rejected event goes to the next one.
[[nodiscard]] smf_result smf_read(smf_file* file);
/// Releases the content. The callbacks stay.
void smf_free(smf_file* file);

// Events. A new one is on no track, and is the caller's until it is added.

[[nodiscard]] smf_result smf_event_create_channel_event(smf_file* file, uint8_t channel, uint8_t type, uint8_t data1,
                                                        uint8_t data2, smf_event** event);
[[nodiscard]] smf_result smf_event_create_meta_sequence_number_event(smf_file* file, uint16_t number,
                                                                     smf_event** event);
[[nodiscard]] smf_result smf_event_create_meta_tempo_event(smf_file* file, uint32_t microseconds_per_quarter_note,
                                                           smf_event** event);
/// Null for `bytes` leaves the data to the caller, here and for a system-exclusive event.
[[nodiscard]] smf_result smf_event_create_meta_data_event(smf_file* file, uint8_t type, const uint8_t* bytes,
                                                          uint32_t length, smf_event** event);
[[nodiscard]] smf_result smf_event_create_meta_midi_channel_prefix_event(smf_file* file, uint8_t channel,
                                                                         smf_event** event);
[[nodiscard]] smf_result smf_event_create_meta_time_signature_event(smf_file* file, uint8_t numerator,
                                                                    uint8_t denominator_power, uint8_t clocks_per_click,
                                                                    uint8_t notes_32nd_per_quarter, smf_event** event);
[[nodiscard]] smf_result smf_event_create_meta_key_signature_event(smf_file* file, int8_t sharps, uint8_t minor,
                                                                   smf_event** event);
[[nodiscard]] smf_result smf_event_create_sysex_event(smf_file* file, const uint8_t* bytes, uint32_t length,
                                                      bool complete, smf_event** event);
/// For an event that is on no track. Null is harmless.
void smf_event_free(smf_file* file, smf_event* event);

// Tracks

/// Null for `after` adds at the beginning.
[[nodiscard]] smf_result smf_add_event(smf_file* file, uint16_t track, smf_event* event, uint32_t delta_time,
                                       smf_event* after);
[[nodiscard]] smf_result smf_add_event_to_beginning_of_track(smf_file* file, uint16_t track, smf_event* event,
                                                             uint32_t delta_time);
[[nodiscard]] smf_result smf_add_event_to_end_of_track(smf_file* file, uint16_t track, smf_event* event,
                                                       uint32_t delta_time);
/// Releases the event.
smf_result smf_remove_event_from_track(smf_file* file, uint16_t track, smf_event* event);
void smf_clear_track(smf_file* file, uint16_t track);

/// `event` becomes null where there is none.
[[nodiscard]] smf_result smf_get_first_event_on_track(const smf_file* file, uint16_t track, smf_event** event);
[[nodiscard]] smf_result smf_get_last_event_on_track(const smf_file* file, uint16_t track, smf_event** event);
[[nodiscard]] smf_result smf_get_next_event_on_track(const smf_file* file, smf_event** event);
[[nodiscard]] smf_result smf_get_previous_event_on_track(const smf_file* file, smf_event** event);
