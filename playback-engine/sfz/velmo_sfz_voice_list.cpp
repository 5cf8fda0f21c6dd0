#include "sfz/velmo_sfz_voice_list.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_memory.h"
#include "sfz/velmo_sfz_player_record.h"
#include "sfz/velmo_sfz_stretcher.h"
#include "sfz/velmo_sfz_trigger_event.h"

#include <utility>

namespace
{

// This many voices are kept free, because a stolen voice can only be reused after it has faded out.
constexpr uint32_t spare_voices = 256;

template <typename Predicate>
uint32_t count_voices(velmo_sfz_patch* patch, Predicate predicate)
{
    uint32_t count = 0;
    velmo_sfz_patch_for_each_voice(patch, [&](const velmo_sfz_voice* voice) { count += predicate(*voice); });
    return count;
}

bool is_protected(velmo_sfz_patch* patch, const velmo_sfz_voice& voice)
{
    const auto is_held_alike = [&](const velmo_sfz_voice& other)
    {
        return other.hold != velmo_sfz_hold::nothing && other.section == voice.section &&
               !velmo_sfz_voice_fades_out_within(other, velmo_sfz_never);
    };
    return voice.minimum_interactive_voices > 0 && is_held_alike(voice) &&
           count_voices(patch, is_held_alike) <= voice.minimum_interactive_voices;
}

/// Voices are stolen in this order.
enum class turn : uint8_t
{
    rings_on,
    struck_again, ///< The same key was pressed again after the voice had started.
    held_by_pedal,
    held_by_key
};

turn get_turn(const velmo_sfz_patch& patch, const velmo_sfz_voice& voice)
{
    if (voice.hold == velmo_sfz_hold::nothing)
        return turn::rings_on;
    if (voice.start_time < patch.runtime.notes[voice.key].time)
        return turn::struck_again;
    return voice.hold == velmo_sfz_hold::pedal ? turn::held_by_pedal : turn::held_by_key;
}

/// Fades out `count` voices over `seconds`, in the order of the enum `turn`. Among voices of the same kind, begins with
/// the oldest. Skips voices that are protected, and voices that will be silent within `frames` frames anyway.
void steal(velmo_sfz_patch* patch, uint32_t count, double seconds, int64_t frames)
{
    for (const turn present : {turn::rings_on, turn::struck_again, turn::held_by_pedal, turn::held_by_key})
        for (velmo_sfz_voice* voice = patch->runtime.first_voice; voice && count > 0; voice = voice->next)
            if (get_turn(*patch, *voice) == present && !velmo_sfz_voice_fades_out_within(*voice, frames) &&
                !is_protected(patch, *voice))
            {
                velmo_sfz_voice_fade_out(voice, seconds, patch->mixer->sample_rate);
                --count;
            }
}

/// If the patch has more than `limit` voices, steals some of them. Voices that will be silent within `frames` frames
/// don't count, because they are already fading out.
void apply_limit(velmo_sfz_patch* patch, uint32_t limit, double seconds, int64_t frames)
{
    if (limit == 0 || patch->runtime.voice_count <= limit)
        return;
    const uint32_t staying = count_voices(patch, [&](const velmo_sfz_voice& voice)
                                          { return !velmo_sfz_voice_fades_out_within(voice, frames); });
    if (staying > limit)
        steal(patch, staying - limit, seconds, frames);
}

int64_t quick_fade_frames(const velmo_sfz_patch* patch)
{
    return velmo_sfz_frames_from_seconds(velmo_sfz_quick_fade_seconds, patch->mixer->sample_rate);
}

/// Called if a new voice has to start, but all voices are in use. Ends one voice of the patch without a fade-out,
/// because the new voice needs its memory immediately. If some voices are already fading out, chooses one of them. Like
/// steal(), follows the order of the enum `turn`, and begins with the oldest voice.
void cut(velmo_sfz_patch* patch)
{
    const int64_t frames = quick_fade_frames(patch);
    const auto get_place = [&](const velmo_sfz_voice* voice)
    { return std::pair(!velmo_sfz_voice_fades_out_within(*voice, frames), get_turn(*patch, *voice)); };

    velmo_sfz_voice* previous = nullptr;
    auto first_place = get_place(patch->runtime.first_voice);
    for (velmo_sfz_voice* voice = patch->runtime.first_voice; voice->next; voice = voice->next)
        if (const auto place = get_place(voice->next); place < first_place)
        {
            first_place = place;
            previous = voice;
        }
    velmo_sfz_patch_close_voice(patch, previous);
}

void steal_from_busiest_patch(velmo_sfz_player* player)
{
    velmo_sfz_patch* busiest = player->first_listed;
    for (velmo_sfz_patch* patch = busiest; patch; patch = patch->runtime.next_listed)
        if (patch->runtime.voice_count > busiest->runtime.voice_count)
            busiest = patch;

    if (player->voices.in_use == velmo_sfz_voice_capacity)
        cut(busiest);
    else
        steal(busiest, 1, velmo_sfz_quick_fade_seconds, quick_fade_frames(busiest));
}

/// Adds the patch to the linked list of patches that the player renders.
void enlist(velmo_sfz_patch* patch)
{
    velmo_sfz_patch_state& state = patch->runtime;
    if (!std::exchange(state.is_listed, true))
        state.next_listed = std::exchange(patch->player->first_listed, patch);
}

velmo_sfz_voice* take_voice(velmo_sfz_player* player)
{
    velmo_sfz_voice_pool& pool = player->voices;
    if (pool.in_use >= velmo_sfz_voice_capacity - spare_voices)
        steal_from_busiest_patch(player);
    ++pool.in_use;
    return pool.first_free ? std::exchange(pool.first_free, pool.first_free->next) : pool.storage + pool.touched++;
}

} // namespace

bool velmo_sfz_voice_pool_initialize(velmo_sfz_voice_pool* pool, const velmo_memory_functions* memory)
{
    *pool = {.storage = velmo_allocate<velmo_sfz_voice>(memory, velmo_sfz_voice_capacity)};
    return pool->storage != nullptr;
}

bool velmo_sfz_voice_pool_reserve_stretchers(velmo_sfz_voice_pool* pool, const velmo_memory_functions* memory)
{
    if (!pool->stretchers)
        pool->stretchers = velmo_allocate<velmo_sfz_stretcher>(memory, velmo_sfz_voice_capacity);
    return pool->stretchers != nullptr;
}

void velmo_sfz_voice_pool_destroy(velmo_sfz_voice_pool* pool, const velmo_memory_functions* memory)
{
    velmo_deallocate(memory, pool->stretchers);
    velmo_deallocate(memory, pool->storage);
    *pool = {};
}

void velmo_sfz_patch_start_voice(velmo_sfz_patch* patch, const velmo_sfz_region& region, const velmo_sfz_sound& sound,
                                 const velmo_sfz_trigger_event& strike)
{
    velmo_sfz_voice* voice = take_voice(patch->player);
    velmo_sfz_voice_initialize(voice, *patch, region, sound, strike);

    velmo_sfz_patch_state& state = patch->runtime;
    (state.last_voice ? state.last_voice->next : state.first_voice) = voice;
    state.last_voice = voice;
    ++state.voice_count;
    state.rendered_until = strike.now;
    enlist(patch);
}

void velmo_sfz_patch_close_voice(velmo_sfz_patch* patch, velmo_sfz_voice* previous)
{
    velmo_sfz_patch_state& state = patch->runtime;
    velmo_sfz_voice*& link = previous ? previous->next : state.first_voice;
    velmo_sfz_voice* voice = std::exchange(link, link->next);
    if (state.last_voice == voice)
        state.last_voice = previous;
    --state.voice_count;

    velmo_sfz_voice_destroy(voice);
    velmo_sfz_voice_pool& pool = patch->player->voices;
    voice->next = std::exchange(pool.first_free, voice);
    --pool.in_use;
}

void velmo_sfz_patch_move_voices(velmo_sfz_patch* source, velmo_sfz_patch* target)
{
    velmo_sfz_patch_state& from = source->runtime;
    velmo_sfz_patch_state& to = target->runtime;
    if (from.voice_count == 0)
        return;
    (to.last_voice ? to.last_voice->next : to.first_voice) = std::exchange(from.first_voice, nullptr);
    to.last_voice = std::exchange(from.last_voice, nullptr);
    to.voice_count += std::exchange(from.voice_count, 0);
    to.rendered_until = from.rendered_until;
    enlist(target);
}

void velmo_sfz_patch_limit_voices(velmo_sfz_patch* patch)
{
    const velmo_sfz_patch_settings& settings = patch->settings;
    apply_limit(patch, settings.soft_voice_limit, settings.soft_voice_fade_out_time, velmo_sfz_never);
    apply_limit(patch, settings.hard_voice_limit, velmo_sfz_quick_fade_seconds, quick_fade_frames(patch));
}

void velmo_sfz_player_unlist_silent_patches(velmo_sfz_player* player)
{
    velmo_sfz_patch** link = &player->first_listed;
    while (velmo_sfz_patch* patch = *link)
    {
        velmo_sfz_patch_state& state = patch->runtime;
        state.is_listed = state.voice_count > 0;
        if (state.is_listed)
            link = &state.next_listed;
        else
            *link = std::exchange(state.next_listed, nullptr);
    }
}

void velmo_sfz_player_close_patch_voices(velmo_sfz_player* player, velmo_sfz_patch* patch)
{
    while (patch->runtime.first_voice)
        velmo_sfz_patch_close_voice(patch, nullptr);
    if (patch->runtime.is_listed)
        velmo_sfz_player_unlist_silent_patches(player);
}
