/*
 * Chooses which variation of a level plays next, and creates, copies and destroys levels. The
 * choice starts with the options: a stinger can take the variation that begins the soonest,
 * otherwise a progression mode decides. The sequential and shuffle modes share
 * `progression_state`, where 0 means that nothing has been chosen since the reset. Call
 * `velmo_level_reset_progression_state` after the number of variations has changed and before a
 * shuffle, because it reserves the memory that the shuffle bag uses.
 */
#include "music/velmo_level.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_agility.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"
#include "music/velmo_transition_option.h"

#include <algorithm>
#include <numeric>

namespace
{

// The value of the option `velmo_option_stinger_choice` that selects the earliest variation. With
// other values, the progression mode decides.
constexpr int32_t stinger_choice_earliest = 1;

// Here the state is the next position, counted from 1. With three variations, the states 0, 2, 3
// return the indices 0, 1, 2. The state is then 4, which is too large, so the sequence begins
// again at 0.
uint32_t take_next_in_sequence(velmo_level* level)
{
    const uint32_t state = level->progression_state;
    const uint32_t position = state == 0 || state > level->variations.size ? 1 : state;
    level->progression_state = position + 1;
    return position - 1;
}

void fill_bag(velmo_mixer* mixer, velmo_level* level)
{
    velmo_vector<uint32_t>& bag = level->shuffle_bag;
    // Sets the size without allocating, so the capacity must have been reserved before.
    bag.size = level->variations.size;
    std::iota(bag.begin(), bag.end(), 0u);
    const uint32_t last = bag.size - 1;
    // Swaps each entry with a random one from the rest of the bag, itself included. The last entry
    // has nothing left to swap with.
    for (uint32_t index = 0; index < last; ++index)
        std::swap(bag[index], bag[velmo_mixer_random(mixer, index, last)]);
    // The last entry is drawn first. If this variation has just been played, swap it with another one, so that no
    // variation plays twice in a row.
    if (bag[last] + 1 == level->progression_state)
        std::swap(bag[0], bag[last]);
}

uint32_t draw_from_bag(velmo_mixer* mixer, velmo_level* level)
{
    if (level->variations.size == 1)
        return 0;
    // Without repeats, two variations can only alternate. So just the first choice is random, and
    // the sequence does the rest.
    if (level->variations.size == 2)
    {
        if (level->progression_state == 0)
            level->progression_state = 1 + (velmo_prng_read(&mixer->random) >> 31);
        return take_next_in_sequence(level);
    }

    if (level->shuffle_bag.size == 0)
        fill_bag(mixer, level);
    // Takes the last entry. The bag {2, 0, 1} yields 1, then 0, then 2.
    const uint32_t index = level->shuffle_bag[--level->shuffle_bag.size];
    // In this mode the state is the last choice plus 1, which `fill_bag` compares with the first
    // draw from a new bag.
    level->progression_state = index + 1;
    return index;
}

/// Returns the index of the variation that can begin the soonest. If there are several, chooses one of them at random.
uint32_t choose_earliest(velmo_place place, uint32_t position, uint32_t preset)
{
    // `place` is a copy, so the lambda can point it at one variation after another without
    // changing the caller's place.
    velmo_vector<velmo_variation>& variations = place.level->variations;
    const auto get_wait = [&](velmo_variation& variation)
    {
        place.variation = &variation;
        return velmo_source_get_frames_until_switch(place, position, {.preset = preset});
    };
    const uint32_t shortest = get_wait(*std::ranges::min_element(variations, {}, get_wait));
    const auto candidates = static_cast<uint32_t>(std::ranges::count(variations, shortest, get_wait));

    uint32_t skipped = velmo_mixer_random(place.theme->mixer, 0, candidates - 1);
    uint32_t index = 0;
    // `skipped` decreases only at variations with the shortest wait. With the waits 5, 3, 3 and
    // `skipped` 1, index 0 is too late, index 1 uses up the skip, and index 2 is chosen.
    while (get_wait(variations[index]) != shortest || skipped-- > 0)
        ++index;
    return index;
}

} // namespace

velmo_level velmo_level_make(velmo_mixer* mixer, int32_t number)
{
    velmo_level level{.number = number};
    velmo_transition_option_array_initialize(&level.transition_options, mixer);
    velmo_vector_initialize(&level.variations, &mixer->allocator, velmo_variation_destroy);
    velmo_vector_initialize(&level.shuffle_bag, &mixer->allocator);
    return level;
}

void velmo_level_destroy(velmo_level* level)
{
    velmo_vector_destroy(&level->variations);
    velmo_vector_destroy(&level->shuffle_bag);
    velmo_vector_destroy(&level->transition_options);
}

// Appends to the destination. If this fails, the variations copied so far remain there, so the
// destination still has to be destroyed. The progression state and the shuffle bag aren't copied.
bool velmo_level_copy(velmo_mixer* mixer, velmo_level* destination, const velmo_level* source,
                      bool copy_transition_options)
{
    for (const velmo_variation& variation : source->variations)
    {
        velmo_variation* copy =
            velmo_vector_append(&destination->variations, velmo_variation_make(mixer, variation.number));
        if (!copy || !velmo_variation_copy(copy, &variation, copy_transition_options))
            return false;
    }
    return !copy_transition_options ||
           velmo_transition_option_array_copy(&destination->transition_options, &source->transition_options);
}

// Returns false if the memory for the bag can't be reserved.
bool velmo_level_reset_progression_state(velmo_level* level)
{
    level->progression_state = 0;
    velmo_vector_clear(&level->shuffle_bag);
    return velmo_vector_reserve(&level->shuffle_bag, level->variations.size);
}

bool velmo_level_has_silent_variations(const velmo_level* level)
{
    return std::ranges::any_of(level->variations, [](const velmo_variation& each) { return each.segments.size == 0; });
}

uint32_t velmo_level_get_next_variation_index(const velmo_place& place, uint32_t position, uint32_t preset)
{
    if (place.level->variations.size == 1)
        return 0;
    const velmo_place track = velmo_place_limit(place, velmo_depth_track);
    // The choice is read from the track's options, not from those of the level.
    if (!velmo_track_is_loop(place.track) &&
        velmo_place_get_option(track, velmo_option_stinger_choice, preset, 0) == stinger_choice_earliest)
        return choose_earliest(place, position, preset);

    const int32_t mode =
        velmo_place_get_option(place, velmo_option_variation_progression, preset, velmo_progression_shuffle);
    // Modes above shuffle count as shuffle. So do negative ones, because the conversion to
    // unsigned makes them huge.
    return velmo_level_get_next_variation_index_by_progression(place.theme->mixer, place.level,
                                                               std::min<uint32_t>(mode, velmo_progression_shuffle));
}

// The level must have at least one variation. The random mode doesn't use the state, so it can
// repeat a variation.
uint32_t velmo_level_get_next_variation_index_by_progression(velmo_mixer* mixer, velmo_level* level, uint32_t mode)
{
    switch (mode)
    {
    case velmo_progression_random: return velmo_mixer_random(mixer, 0, level->variations.size - 1);
    case velmo_progression_sequential: return take_next_in_sequence(level);
    case velmo_progression_shuffle: return draw_from_bag(mixer, level);
    default: return 0;
    }
}

void velmo_source_take_next_variation(velmo_place* source, velmo_turn_progression progression)
{
    // Without a progression, the source keeps its variation and the level's state doesn't advance.
    if (!progression)
        return;
    const uint32_t index =
        velmo_level_get_next_variation_index_by_progression(source->theme->mixer, source->level, *progression);
    source->variation = &source->level->variations[index];
}
