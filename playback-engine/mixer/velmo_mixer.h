// The mixer: the record of the engine's one top-level object, which owns everything else, and its settings. Its life
// and the render lie in playback/. Unless a function says otherwise, its caller holds `mixer_lock`; velmo.h lists the
// errors.
//
// Locks are taken in this order: `mixer_lock`, an audio file's own, `archive_lock`, the allocators'.
#pragma once

#include "dsp/velmo_buffer.h"
#include "dsp/velmo_tweener.h"
#include "mixer/velmo_buffer_pool.h"
#include "mixer/velmo_bus.h"
#include "mixer/velmo_generator.h"
#include "mixer/velmo_hooks.h"
#include "mixer/velmo_slot.h"
#include "mixer/velmo_task_processor.h"
#include "runtime/velmo_hash_table.h"
#include "runtime/velmo_pool_allocator.h"
#include "runtime/velmo_prng.h"
#include "runtime/velmo_thread.h"
#include "runtime/velmo_vector.h"
#include "velmo.h"

#include <cassert>
#include <cstdint>

struct velmo_action_preset;
struct velmo_archive;
struct velmo_audio_file;
struct velmo_background_rendering_state;
struct velmo_midi_file;
struct velmo_preloader_threadpool;
struct velmo_sample_store;
struct velmo_theme;
struct velmo_track_group;
struct velmo_transition_option;
struct velmo_transition_preset;

struct velmo_mixer
{
    int32_t abi_version;

    // Format
    uint32_t sample_rate;
    uint16_t current_frames_per_buffer; ///< What the next render produces.
    uint16_t max_frames_per_buffer;     ///< What every buffer has room for.
    uint16_t tweener_step_frames;       ///< How often a ramp moves within a block.
    uint8_t channels;

    // Memory
    velmo_memory_functions memory_functions; ///< The embedding program's.
    velmo_memory_functions allocator;        ///< `memory_functions` behind `allocation_lock`.
    uint32_t allocator_flags;                ///< Workers allocate too: read and write it atomically.
    velmo_pool_allocator pool;               ///< For small objects. It can be resized only until it is first used.

    // Locks
    velmo_mutex mixer_lock;      ///< Recursive. Guards this record and all that it owns.
    velmo_mutex archive_lock;    ///< Not recursive. Held while `archive` is replaced or counted, never over a read.
    velmo_mutex allocation_lock; ///< Not recursive.

    // Files and streaming
    velmo_data_reader_functions data_reader;
    velmo_vector<char> base_path;         ///< Empty when there is none.
    velmo_archive* archive;               ///< Counted; null when files are read directly.
    velmo_vector<velmo_decoder> decoders; ///< In the order of registration.
    velmo_vector<velmo_audio_file*> audio_files;
    HashTable audio_file_paths;                       ///< From a path to its file.
    velmo_audio_file* retired_audio_files;            ///< Owned: a list of those that left the table while busy.
    velmo_vector<velmo_midi_file*> midi_files;        ///< Owned.
    velmo_sample_store* store;                        ///< Owned: the caches.
    velmo_preloader_threadpool* preloader_threadpool; ///< Owned; null until it is asked for.
    int32_t predictive_prefetching;                   ///< How many pages each voice reads ahead.
    uint32_t idle_cache_milliseconds;                 ///< So long without a voice the sample cache keeps its memory.
    bool is_offline;                                  ///< A render may wait for the preloader's pages.

    // Sources and routing
    HashTable sfz_opcodes;                     ///< From an opcode's name to its index + 1.
    velmo_vector<velmo_custom_effect> effects; ///< In the order of registration.
    velmo_vector<velmo_generator> generators;
    velmo_vector<velmo_bus> buses;
    velmo_vector<velmo_buffer> buffers;   ///< The pool that renders borrow from.
    velmo_vector<velmo_tweener> tweeners; ///< The running ramps, sorted by bus, slot and parameter.
    velmo_task_processor task_processor;
    velmo_prng random;

    // Music
    velmo_vector<velmo_theme> themes;
    velmo_vector<velmo_transition_preset> transition_presets;
    velmo_vector<velmo_transition_option> transition_options; ///< Those that hold for every theme.
    velmo_vector<velmo_track_group> track_groups;
    velmo_vector<velmo_action_preset> action_presets;
    velmo_vector<velmo_event> pending_events;
    int32_t current_theme;  ///< -1 while the mixer is stopped.
    int32_t outgoing_theme; ///< What sounds until a change of theme comes to its frame; -1 without one.
    uint32_t outgoing_theme_position;
    uint32_t frames_until_theme_change;

    // Saving
    velmo_vector<char> serialization_buffer;
    velmo_uuid_generator uuid_generator;
    void* uuid_user_data;

    // State
    const velmo_mixer_hooks* hooks;
    velmo_background_rendering_state* background_rendering; ///< Owned; there for the mixer's whole life.
    bool is_rendering;                                      ///< Whoever sees it set was called back by the render.
    bool destroying; ///< Everything goes, so element destructors needn't keep references in step.

    velmo_diagnostics_callback diagnostics_callback;
    void* diagnostics_user_data;
};

inline bool velmo_mixer_is_running(const velmo_mixer* mixer)
{
    assert(velmo_mutex_is_held(&mixer->mixer_lock));
    return mixer->current_theme >= 0;
}

/// While a render is in progress, operations that would change what it works on answer `velmo_error_forbidden`.
inline bool velmo_mixer_is_busy_rendering(const velmo_mixer* mixer)
{
    return velmo_mixer_is_running(mixer) && mixer->is_rendering;
}

/// Holds the mixer lock while it calls `operation(mixer, arguments...)`: the frame of every public function.
template <typename Operation, typename... Arguments>
auto velmo_call_locked(velmo_mixer* mixer, Operation operation, Arguments... arguments)
{
    const velmo_lock_guard lock(&mixer->mixer_lock);
    return operation(mixer, arguments...);
}

/// A getter under the mixer lock, which answers 0 for a null mixer.
template <typename Getter, typename... Arguments>
auto velmo_get_locked(velmo_mixer* mixer, Getter getter, Arguments... arguments)
    -> decltype(getter(mixer, arguments...))
{
    if (!mixer)
        return {};
    return velmo_call_locked(mixer, getter, arguments...);
}

/// Uniform from `low` to `high`, both included. Audio thread: no locks, no allocation, no files.
inline uint32_t velmo_mixer_random(velmo_mixer* mixer, uint32_t low, uint32_t high)
{
    return velmo_prng_read_range(&mixer->random, low, high);
}

// The functions of `allocator`, whose user data is the mixer. Any thread, without the mixer lock.

void* velmo_safe_malloc(uint64_t size, void* mixer);
void velmo_safe_free(void* pointer, void* mixer);
void* velmo_safe_realloc(void* pointer, uint64_t size, void* mixer);

// Configuration

velmo_result velmo_mixer_set_allocator_flags(velmo_mixer* mixer, uint32_t flags);
uint32_t velmo_mixer_get_allocator_flags(velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_mixer_set_sample_rate(velmo_mixer* mixer, uint32_t sample_rate);
uint32_t velmo_mixer_get_sample_rate(const velmo_mixer* mixer);
uint8_t velmo_mixer_get_channels(const velmo_mixer* mixer);
uint16_t velmo_mixer_get_current_frames_per_buffer(const velmo_mixer* mixer);
velmo_result velmo_mixer_set_predictive_prefetching(velmo_mixer* mixer, int32_t pages);
int32_t velmo_mixer_get_predictive_prefetching(const velmo_mixer* mixer);
void velmo_mixer_set_offline(velmo_mixer* mixer, bool offline);
