#include "sfz/velmo_sfz_event_queue.h"

#include <algorithm>

namespace
{

// If a host ends all notes at once, it sends a note-off for each of the 128 keys, on all 16 channels of each MIDI port.
// The queue reserves enough memory for 8 ports, and for 16 patches that receive each note-off.
constexpr uint32_t reserved_events = 16 * 1024;
constexpr uint32_t reserved_receivers = 256 * 1024;

} // namespace

bool velmo_sfz_event_queue_initialize(velmo_sfz_event_queue* queue, const velmo_memory_functions* memory)
{
    velmo_vector_initialize(&queue->events, memory);
    velmo_vector_initialize(&queue->receivers, memory);
    return velmo_vector_reserve(&queue->events, reserved_events) &&
           velmo_vector_reserve(&queue->receivers, reserved_receivers);
}

void velmo_sfz_event_queue_destroy(velmo_sfz_event_queue* queue)
{
    velmo_vector_destroy(&queue->events);
    velmo_vector_destroy(&queue->receivers);
}

bool velmo_sfz_event_queue_make_room(velmo_sfz_event_queue* queue, uint32_t receiver_count)
{
    return velmo_vector_grow(&queue->events, uint64_t{queue->events.size} + 1) &&
           velmo_vector_grow(&queue->receivers, uint64_t{queue->receivers.size} + receiver_count);
}

velmo_sfz_event* velmo_sfz_event_queue_add(velmo_sfz_event_queue* queue, const velmo_sfz_event& event)
{
    const velmo_sfz_event* later = std::ranges::upper_bound(queue->events, event.frame, {}, &velmo_sfz_event::frame);
    const auto index = static_cast<uint32_t>(later - queue->events.begin());
    velmo_sfz_event* added = velmo_vector_insert_copy(&queue->events, index, &event);
    added->first_receiver = queue->receivers.size;
    added->receiver_count = 0;
    return added;
}

void velmo_sfz_event_queue_add_receiver(velmo_sfz_event_queue* queue, velmo_sfz_event* event,
                                        const velmo_sfz_receiver& receiver)
{
    if (velmo_vector_append(&queue->receivers, receiver))
        ++event->receiver_count;
}

std::span<velmo_sfz_receiver> velmo_sfz_event_queue_get_receivers(const velmo_sfz_event_queue* queue,
                                                                  const velmo_sfz_event& event)
{
    return {queue->receivers.data + event.first_receiver, event.receiver_count};
}

void velmo_sfz_event_queue_forget_patch(velmo_sfz_event_queue* queue, const velmo_sfz_patch* patch)
{
    for (velmo_sfz_receiver& receiver : queue->receivers)
        if (receiver.patch == patch)
            receiver.patch = nullptr;
}

void velmo_sfz_event_queue_clear(velmo_sfz_event_queue* queue)
{
    velmo_vector_clear(&queue->events);
    velmo_vector_clear(&queue->receivers);
}
