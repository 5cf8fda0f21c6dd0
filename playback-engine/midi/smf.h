// Reads Standard MIDI Files in formats 0 to 2. Each track becomes a linked list of events. The bytes of the file come
// from a callback. Only one thread at a time may use a file and its events.
//
// Some lengths in the file are ignored: a track ends with its end-of-track event, and meta events that have a fixed
// length are always read with this length. Running status still applies after meta events and system-exclusive events.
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
    smf_meta_cue_point = 0x07, ///< The types from `smf_meta_text` to this one contain text.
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
    smf_data_read = 0,  ///< Reads exactly `size` bytes into `buffer`.
    smf_data_write = 1, ///< Writes exactly `size` bytes from `buffer`.
    smf_data_seek = 2   ///< Moves to the position `size`. `buffer` is null.
};

using smf_data_callback = bool (*)(smf_data_operation operation, uint64_t size, void* buffer, void* user_data);
/// Returns true to keep the event. `value` is only used for sequence numbers and tempos.
using smf_event_filter_callback = bool (*)(smf_event_kind kind, uint8_t type, void* user_data, uint32_t value);

inline constexpr uint16_t smf_no_track = 0xFFFF;
inline constexpr uint8_t smf_no_channel = 0xFF;

struct smf_event
{
    uint16_t track;
    uint32_t delta_time; ///< Ticks since the previous event on this track.
    smf_event_kind kind;
    uint8_t type; ///< For channel events, the upper four bits of the status byte. For meta events, the `smf_meta_type`.
    uint8_t channel;
    /// The data as it is stored in the file, with three exceptions: a sequence number is a 2-byte integer, a tempo is a
    /// 4-byte integer, and the F7 at the end of a system-exclusive message is left out.
    uint8_t* data;
    uint32_t length;
    bool complete; ///< Only for system-exclusive events. True if this is the last packet of the message.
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

/// Returns true for the types of meta events that can have any length: texts, and data for a certain sequencer.
constexpr bool smf_is_meta_data_type(uint8_t type)
{
    return (type >= smf_meta_text && type <= smf_meta_cue_point) || type == smf_meta_sequencer_specific;
}

/// Returns the number of data bytes. `type` must be from 8 to 14.
constexpr uint32_t smf_get_channel_event_length(uint8_t type)
{
    return type == 0xC || type == 0xD ? 1 : 2;
}

// Files

void smf_initialize(smf_file* file, const velmo_memory_functions* memory);
void smf_set_data_callback(smf_file* file, smf_data_callback callback, void* user_data);
/// If `filter` is null, all events are kept.
void smf_set_event_filter_callback(smf_file* file, smf_event_filter_callback filter, void* user_data);
bool smf_accept_all_events(smf_event_kind kind, uint8_t type, void* user_data, uint32_t value);
/// Reads a MIDI file with the data callback. The result replaces the content of `file`. If reading fails, `file` is
/// empty afterwards. If the filter removes an event, its delta time is added to the next event.
[[nodiscard]] smf_result smf_read(smf_file* file);
/// Frees the content, but keeps the callbacks.
void smf_free(smf_file* file);

// These functions create events. A new event doesn't belong to a track yet. The caller owns it until it is added to a
// track.

[[nodiscard]] smf_result smf_event_create_channel_event(smf_file* file, uint8_t channel, uint8_t type, uint8_t data1,
                                                        uint8_t data2, smf_event** event);
[[nodiscard]] smf_result smf_event_create_meta_sequence_number_event(smf_file* file, uint16_t number,
                                                                     smf_event** event);
[[nodiscard]] smf_result smf_event_create_meta_tempo_event(smf_file* file, uint32_t microseconds_per_quarter_note,
                                                           smf_event** event);
/// If `bytes` is null, the data isn't initialised, and the caller has to fill it in. The same applies to
/// smf_event_create_sysex_event.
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
/// The event must not belong to a track. `event` may be null.
void smf_event_free(smf_file* file, smf_event* event);

/// Inserts `event` into the track, directly after the event `after`. If `after` is null, inserts it at the beginning of
/// the track.
[[nodiscard]] smf_result smf_add_event(smf_file* file, uint16_t track, smf_event* event, uint32_t delta_time,
                                       smf_event* after);
[[nodiscard]] smf_result smf_add_event_to_beginning_of_track(smf_file* file, uint16_t track, smf_event* event,
                                                             uint32_t delta_time);
[[nodiscard]] smf_result smf_add_event_to_end_of_track(smf_file* file, uint16_t track, smf_event* event,
                                                       uint32_t delta_time);
/// Removes the event from the track and frees it.
smf_result smf_remove_event_from_track(smf_file* file, uint16_t track, smf_event* event);
void smf_clear_track(smf_file* file, uint16_t track);

/// These functions set `event` to null if there is no such event.
[[nodiscard]] smf_result smf_get_first_event_on_track(const smf_file* file, uint16_t track, smf_event** event);
[[nodiscard]] smf_result smf_get_last_event_on_track(const smf_file* file, uint16_t track, smf_event** event);
[[nodiscard]] smf_result smf_get_next_event_on_track(const smf_file* file, smf_event** event);
[[nodiscard]] smf_result smf_get_previous_event_on_track(const smf_file* file, smf_event** event);
