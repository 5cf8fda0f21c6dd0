// The SFZ player as the mixer sees it: its life, the steps of one render, and the hooks that keep it
// in step with the mixer's lists. Unless a function says otherwise, the caller holds the mixer lock.
//
// One render is: find the waiting events; combine; while more data is needed, issue and combine again;
// get the mixed buffer. Voices are mixed straight into the buses' buffers, so the bus tables are cleared
// before the first of these calls and only added to afterwards.
#pragma once

#include "velmo_result.h"

#include <cstdint>

struct velmo_buffer;
struct velmo_mixer;
struct velmo_sfz_player;

/// Makes a player without patches and fills the mixer's opcode table. 0, or 5 when memory runs out.
[[nodiscard]] velmo_result velmo_sfz_player_create(velmo_mixer* mixer, velmo_sfz_player** player);

/// Ends the voices, destroys the patches and releases the player. Null is harmless.
void velmo_sfz_player_destroy(velmo_sfz_player* player);

/// Closes every voice and forgets pending events, held notes, controller values, legato marks and the song position.
/// The tempo and each patch's own variation value stay: nobody sends them again.
void velmo_sfz_player_reset_runtime_state(velmo_sfz_player* player);

/// Audio files are about to be erased: the patches renumber theirs.
void velmo_sfz_player_hook_audio_file_removal(velmo_sfz_player* player);

/// Bus `bus_index` (0-based) goes: patches routed to it play on at the generator's bus.
void velmo_sfz_player_hook_bus_removal(velmo_sfz_player* player, uint32_t bus_index);

/// Queues a channel event (`type` is the status nibble, `channel` 1 to 16) for the patches that take
/// it at this moment. 4 for a bad channel, type or frame offset; 5 when the queue can't grow.
/// Audio thread: no locks, no allocation, no files.
[[nodiscard]] velmo_result velmo_sfz_player_buffer_midi_channel_event(velmo_sfz_player* player, uint16_t frame_offset,
                                                                      uint16_t port, uint8_t channel, uint8_t type,
                                                                      uint8_t data1, uint8_t data2);

/// Has the microphones of a stretched note wait for each other, as far as no note is lost by it. Audio thread.
void velmo_sfz_player_find_waiting_events(velmo_sfz_player* player);

/// Whether events of the current buffer still wait to be dispatched.
[[nodiscard]] bool velmo_sfz_player_need_more_data(const velmo_sfz_player* player);

/// Dispatches the pending events, each at its frame; voices read their samples up to there. A sample
/// that can't be read ends its voice and is no failure. Audio thread.
[[nodiscard]] velmo_result velmo_sfz_player_issue_read_requests(velmo_sfz_player* player);

/// Once no event is pending, mixes every voice to the end of the buffer. Harmless to repeat. Audio thread.
void velmo_sfz_player_attempt_to_combine_buffers(velmo_sfz_player* player);

/// Finishes the buffer. The pool buffer with the mix for the generator's own bus, or null when nothing
/// sounds there. Audio thread.
[[nodiscard]] velmo_buffer* velmo_sfz_player_get_mixed_buffer(velmo_sfz_player* player);
