// Marks the patches of a legato transition between articulations. velmo_sfz_notes.h plays it.
#include "sfz/velmo_sfz_access.h"
#include "sfz/velmo_sfz_player_record.h"

#include <algorithm>
#include <array>
#include <functional>
#include <span>

namespace
{

using patch_indices = std::span<const uint32_t>;

patch_indices make_list(const uint32_t* indices, uint32_t count)
{
    return {indices, indices ? count : 0};
}

bool names_patches(const velmo_sfz_player& player, patch_indices list)
{
    return !list.empty() && std::ranges::max(list) < player.patches.size;
}

bool share_an_input(const velmo_sfz_player& player, patch_indices list)
{
    const velmo_sfz_patch_settings& first = player.patches[list.front()]->settings;
    const auto is_alike = [&](uint32_t index)
    {
        const velmo_sfz_patch_settings& settings = player.patches[index]->settings;
        return settings.port == first.port && settings.channel == first.channel;
    };
    return std::ranges::all_of(list, is_alike);
}

void remove_marks(velmo_sfz_player* player, patch_indices list)
{
    for (const uint32_t index : list)
        if (velmo_sfz_patch* patch = velmo_sfz_player_get_patch(player, index))
            patch->runtime.legato_mark = {.line = patch->runtime.legato_mark.line};
}

void set_marks(velmo_sfz_player* player, patch_indices list, velmo_sfz_legato_mark mark)
{
    for (const uint32_t index : list)
        player->patches[index]->runtime.legato_mark = mark;
}

/// The line can go back to keys that went down in its old patches. So the new ones have to hear them come up, even if
/// they aren't active any more by then.
void expect_note_offs(velmo_sfz_player* player, patch_indices from, patch_indices to)
{
    std::array<uint16_t, 128> awaited{};
    const auto add_to = [](std::array<uint16_t, 128>& sum, const std::array<uint16_t, 128>& more)
    { std::ranges::transform(sum, more, sum.begin(), std::bit_or()); };
    for (const uint32_t index : from)
        add_to(awaited, player->patches[index]->runtime.awaited_note_offs);
    for (const uint32_t index : to)
        add_to(player->patches[index]->runtime.awaited_note_offs, awaited);
}

velmo_result prepare(velmo_sfz_player* player, patch_indices from, patch_indices to, velmo_sfz_legato_mark source_mark)
{
    if (!names_patches(*player, from) || !names_patches(*player, to) || !share_an_input(*player, from) ||
        std::ranges::find_first_of(from, to) != from.end())
    {
        remove_marks(player, from);
        remove_marks(player, to);
        return velmo_error_invalidinput;
    }
    // The line may still be held in patches from which it was to lead to these.
    const auto get_line = [&](uint32_t index) { return player->patches[index]->runtime.legato_mark.line; };
    source_mark.line = get_line(std::ranges::max(from, {}, get_line));
    if (source_mark.line == 0)
        source_mark.line = ++player->line_count;
    set_marks(player, from, source_mark);
    set_marks(player, to, {.line = source_mark.line, .role = velmo_sfz_legato_role::destination});
    expect_note_offs(player, from, to);
    return velmo_success;
}

velmo_result reset(velmo_sfz_player* player, patch_indices list)
{
    if (!names_patches(*player, list))
        return velmo_error_invalidinput;
    remove_marks(player, list);
    return velmo_success;
}

} // namespace

velmo_result velmo_mixer_sfz_player_generator_prepare_legato_transition_between_patches(
    velmo_mixer* mixer, const char* generator, const uint32_t* from, uint32_t from_count, const uint32_t* to,
    uint32_t to_count, int8_t controller, int8_t previous_value)
{
    const velmo_sfz_legato_mark mark{
        .role = velmo_sfz_legato_role::source, .controller = controller, .old_value = previous_value};
    return velmo_sfz_with_player(mixer, generator,
                                 [&](velmo_sfz_player* player) {
                                     return prepare(player, make_list(from, from_count), make_list(to, to_count), mark);
                                 });
}

velmo_result velmo_mixer_sfz_player_generator_reset_multipatch_legato_transition_states(velmo_mixer* mixer,
                                                                                        const char* generator,
                                                                                        const uint32_t* patches,
                                                                                        uint32_t count)
{
    return velmo_sfz_with_player(mixer, generator,
                                 [&](velmo_sfz_player* player) { return reset(player, make_list(patches, count)); });
}
