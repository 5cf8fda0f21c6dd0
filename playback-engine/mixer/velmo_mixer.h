// The mixer is the main object of the engine, and owns everything else. This file declares its data and its settings.
// The functions that create, start and render the mixer are in playback/. Unless a comment says otherwise, the caller
// of a function holds `mixer_lock`. velmo.h lists the errors that the functions return.
//
// A thread that needs several locks has to take them in this order: `mixer_lock`, the mutex of an audio file,
// `archive_lock`, the locks of the allocators.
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
    uint16_t current_frames_per_buffer; ///< The length of the next block.
    uint16_t max_frames_per_buffer;     ///< The length of the longest possible block. All buffers have room for it.
    /// While a ramp is changing a parameter, the parameter gets a new value every `tweener_step_frames` frames.
    uint16_t tweener_step_frames;
    uint8_t channels;

    // Memory
    velmo_memory_functions memory_functions; ///< The allocator of the program that uses the engine.
    velmo_memory_functions allocator;        ///< Calls `memory_functions`, and takes `allocation_lock` if necessary.
    /// Read and write this atomically, because worker threads also allocate memory.
    uint32_t allocator_flags;
    velmo_pool_allocator pool; ///< For small objects. Can only be resized before its first use.

    // Locks
    velmo_mutex mixer_lock; ///< Recursive. Protects the mixer and everything that it owns.
    /// Not recursive. Held while `archive` or its reference count changes, but never while a file is read.
    velmo_mutex archive_lock;
    velmo_mutex allocation_lock; ///< Not recursive. Protects `memory_functions`.

    // Files and streaming
    velmo_data_reader_functions data_reader;
    velmo_vector<char> base_path;         ///< The folder for relative paths. May be empty.
    velmo_archive* archive;               ///< If this isn't null, files are read from this archive. Reference-counted.
    velmo_vector<velmo_decoder> decoders; ///< In the order of registration.
    velmo_vector<velmo_audio_file*> audio_files;
    HashTable audio_file_paths; ///< Finds an audio file by its path.
    /// Owned. A linked list of files that were removed from `audio_files` while they were still in use.
    velmo_audio_file* retired_audio_files;
    velmo_vector<velmo_midi_file*> midi_files; ///< Owned.
    velmo_sample_store* store;                 ///< Owned. Contains the caches for audio files.
    /// Owned. Null until `velmo_create_preloader_threadpool` is called.
    velmo_preloader_threadpool* preloader_threadpool;
    /// How many pages of samples are loaded in advance for each voice.
    int32_t predictive_prefetching;
    /// If no voice has played for this time, the sample cache frees its memory.
    uint32_t idle_cache_milliseconds;
    /// True while audio is exported. In this case, a render may wait until samples are loaded.
    bool is_offline;

    // Generators, effects and buses
    /// With this table, the SFZ players find an opcode by its name. Each value is the index of the opcode plus 1,
    /// because a value can't be 0.
    HashTable sfz_opcodes;
    velmo_vector<velmo_custom_effect> effects; ///< In the order of registration.
    velmo_vector<velmo_generator> generators;
    velmo_vector<velmo_bus> buses;
    velmo_vector<velmo_buffer> buffers; ///< The pool of buffers for rendering. See velmo_buffer_pool.h.
    /// The ramps. Each of them gradually changes an effect parameter or the volume of a send. Sorted by bus, slot and
    /// parameter.
    velmo_vector<velmo_tweener> tweeners;
    velmo_task_processor task_processor;
    velmo_prng random;

    // Music
    velmo_vector<velmo_theme> themes;
    velmo_vector<velmo_transition_preset> transition_presets;
    velmo_vector<velmo_transition_option> transition_options; ///< The options that apply to all themes.
    velmo_vector<velmo_track_group> track_groups;
    velmo_vector<velmo_action_preset> action_presets;
    velmo_vector<velmo_event> pending_events;
    int32_t current_theme; ///< -1 while the mixer is stopped.
    /// While a change of theme is pending, this is the old theme, which still plays. Otherwise -1.
    int32_t outgoing_theme;
    uint32_t outgoing_theme_position;
    uint32_t frames_until_theme_change;

    // Saving
    velmo_vector<char> serialization_buffer;
    velmo_uuid_generator uuid_generator;
    void* uuid_user_data;

    // State
    const velmo_mixer_hooks* hooks;
    velmo_background_rendering_state* background_rendering; ///< Owned. Exists as long as the mixer.
    /// True during a render. Only callbacks of the render can find this flag set, because other threads have to wait
    /// for `mixer_lock`.
    bool is_rendering;
    /// True while the mixer is being destroyed. During this time, its elements don't have to update their references to
    /// each other.
    bool destroying;

    velmo_diagnostics_callback diagnostics_callback;
    void* diagnostics_user_data;
};

inline bool velmo_mixer_is_running(const velmo_mixer* mixer)
{
    assert(velmo_mutex_is_held(&mixer->mixer_lock));
    return mixer->current_theme >= 0;
}

/// Returns true if the caller is a callback of a running render. In this case, operations that would disturb the render
/// must fail with `velmo_error_forbidden`.
inline bool velmo_mixer_is_busy_rendering(const velmo_mixer* mixer)
{
    return velmo_mixer_is_running(mixer) && mixer->is_rendering;
}

/// Calls `operation(mixer, arguments...)` while it holds the mixer lock. Most public functions are implemented with
/// this.
template <typename Operation, typename... Arguments>
auto velmo_call_locked(velmo_mixer* mixer, Operation operation, Arguments... arguments)
{
    const velmo_lock_guard lock(&mixer->mixer_lock);
    return operation(mixer, arguments...);
}

/// Calls a getter while it holds the mixer lock. Returns 0 if `mixer` is null.
template <typename Getter, typename... Arguments>
auto velmo_get_locked(velmo_mixer* mixer, Getter getter, Arguments... arguments)
    -> decltype(getter(mixer, arguments...))
{
    if (!mixer)
        return {};
    return velmo_call_locked(mixer, getter, arguments...);
}

/// Returns a random number from `low` to `high`, including both. Called on the audio thread. Doesn't lock, allocate or
/// access files.
inline uint32_t velmo_mixer_random(velmo_mixer* mixer, uint32_t low, uint32_t high)
{
    return velmo_prng_read_range(&mixer->random, low, high);
}

// These are the functions of the mixer's `allocator`, which passes the mixer as user data. They can be called on any
// thread, with or without the mixer lock.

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
