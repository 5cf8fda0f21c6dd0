// The events that wait for the next buffer, in the order of their frames. A channel event carries its receivers, since
// who hears it is decided when it is sent: a key switch later in the block must not take a note away from its patch.
#pragma once

#include "runtime/velmo_vector.h"
#include "sfz/velmo_sfz_controllers.h"
#include "sfz/velmo_sfz_patch_state.h"

#include <cstdint>
#include <span>

enum class velmo_sfz_event_kind : uint8_t
{
    to_channel,
    to_patch,
    tempo,
    time_signature,
    song_position
};

struct velmo_sfz_receiver
{
    velmo_sfz_patch* patch; ///< Null once the patch has been removed.
    bool is_active;
    bool leads_away;     ///< The caller has said so.
    velmo_sfz_zone zone; ///< A key switch later in the block may move the patch's.
};

struct velmo_sfz_event
{
    uint16_t frame;
    velmo_sfz_event_kind kind;
    velmo_midi_message message;
    uint32_t first_receiver;
    uint32_t receiver_count;
    double value; ///< Beats per minute, the time signature's denominator, or quarter notes.
};

struct velmo_sfz_event_queue
{
    velmo_vector<velmo_sfz_event> events;
    velmo_vector<velmo_sfz_receiver> receivers;
};

/// Reserves far more than a block brings, without touching it. False when memory runs out; destroy it all the same.
[[nodiscard]] bool velmo_sfz_event_queue_initialize(velmo_sfz_event_queue* queue, const velmo_memory_functions* memory);
void velmo_sfz_event_queue_destroy(velmo_sfz_event_queue* queue);

/// Makes sure of room for an event with so many receivers. Only a flood beyond the reserve allocates, which is better
/// than losing a note-off.
[[nodiscard]] bool velmo_sfz_event_queue_make_room(velmo_sfz_event_queue* queue, uint32_t receiver_count);

/// Puts the event after those of the same frame. Room has been made.
velmo_sfz_event* velmo_sfz_event_queue_add(velmo_sfz_event_queue* queue, const velmo_sfz_event& event);

/// For the event whose receivers came last. Room has been made.
void velmo_sfz_event_queue_add_receiver(velmo_sfz_event_queue* queue, velmo_sfz_event* event,
                                        const velmo_sfz_receiver& receiver);

std::span<velmo_sfz_receiver> velmo_sfz_event_queue_get_receivers(const velmo_sfz_event_queue* queue,
                                                                  const velmo_sfz_event& event);

void velmo_sfz_event_queue_forget_patch(velmo_sfz_event_queue* queue, const velmo_sfz_patch* patch);
void velmo_sfz_event_queue_clear(velmo_sfz_event_queue* queue);
