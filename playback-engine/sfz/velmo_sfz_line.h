// Legato lines that go back to a key that is still down, as in a trill over a held note. Audio thread.
#pragma once

#include <cstdint>
#include <span>

struct velmo_sfz_player;
struct velmo_sfz_receiver;

/// After the present event. If it has ended the sounding note of a line, all patches that have heard it take part in
/// what follows, also those that never had the keys to which the line may go back.
void velmo_sfz_player_join_line_return(const velmo_sfz_player& player, std::span<const velmo_sfz_receiver> receivers);

/// Lets the lines go back whose time comes up to `until`. Call it before anything later happens.
void velmo_sfz_player_lead_lines_back(velmo_sfz_player* player, int64_t until);
