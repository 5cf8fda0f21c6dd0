// Legato lines that go back to a key that is still down, as in a trill over a held note. Audio thread.
#pragma once

#include <cstdint>
#include <span>

struct velmo_midi_message;
struct velmo_sfz_player;
struct velmo_sfz_receiver;

/// After the present event. If it has ended the sounding note of a line, all patches that have heard it take part in
/// what follows, also those that never had the keys to which the line may go back.
void velmo_sfz_player_join_line_return(const velmo_sfz_player& player, std::span<const velmo_sfz_receiver> receivers);

/// Whoever prepares the next note-on thinks that the line sounds in the zone of the last one. So this marks the patches
/// in which it really is, and those in which it goes on.
void velmo_sfz_follow_returned_lines(std::span<velmo_sfz_receiver> receivers, const velmo_midi_message& note_on);

/// Lets the lines go back whose time comes up to `until`. Call it before anything later happens.
void velmo_sfz_player_lead_lines_back(velmo_sfz_player* player, int64_t until);
