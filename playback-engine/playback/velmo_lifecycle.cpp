/*
 * Builds a mixer in memory that the caller provides, takes it through clear, start and stop, and
 * tears it down again. Creation runs in stages: plain fields, locks, empty lists, and then the
 * parts that allocate, so a failure in the last stage can use the normal destruction path.
 * Starting and stopping pass the mixer on to the music, streaming and buffer code. Results are
 * tested like booleans, because velmo_success is zero.
 */
#include "playback/velmo_lifecycle.h"

#include "dsp/velmo_approx_sin.h"
#include "effects/velmo_builtin_effects.h"
#include "mixer/velmo_mixer.h"
#include "mixer/velmo_ramps.h"
#include "music/velmo_music_playback.h"
#include "music/velmo_transition_preset.h"
#include "playback/velmo_background_rendering.h"
#include "playback/velmo_hooks.h"
#include "playback/velmo_sfz_generator.h"
#include "sfz/velmo_sfz_opcode_index.h"
#include "sfz/velmo_sfz_render.h"
#include "streaming/velmo_archive.h"
#include "streaming/velmo_audio_file_table.h"
#include "streaming/velmo_preloader_threadpool.h"
#include "streaming/velmo_registries.h"
#include "streaming/velmo_streaming.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ctime>

namespace
{

constexpr uint32_t initial_pool_bytes = 131072;
constexpr int32_t pool_slot_bytes = 16;
constexpr uint32_t reserved_tweeners = 8;
constexpr uint16_t min_current_frames = 8;
constexpr double ramp_step_seconds = 0.0015;

// Both creation and destruction walk this list, so a lock added here is handled in both.
std::array<velmo_mutex*, 3> list_locks(velmo_mixer* mixer)
{
    return {&mixer->mixer_lock, &mixer->archive_lock, &mixer->allocation_lock};
}

velmo_result initialize_locks(velmo_mixer* mixer)
{
    const auto locks = list_locks(mixer);
    for (auto lock = locks.begin(); lock != locks.end(); ++lock)
    {
        if (const velmo_result result = velmo_mutex_initialize(*lock, *lock == &mixer->mixer_lock))
        {
            // Destroys the locks before the failed one, but not that one itself: if
            // allocation_lock fails, mixer_lock and archive_lock are destroyed. The caller then
            // has nothing to undo.
            std::for_each(locks.begin(), lock, velmo_mutex_destroy);
            return result;
        }
    }
    return velmo_success;
}

// None of these calls reports a failure, so after this step velmo_mixer_destroy() can handle every
// list, even if populate() fails early. Generators, buses and buffers also get a function that
// destroys their elements.
void initialize_lists(velmo_mixer* mixer)
{
    const velmo_memory_functions* memory = &mixer->allocator;
    velmo_vector_initialize(&mixer->effects, memory);
    velmo_vector_initialize(&mixer->generators, memory, velmo_generator_destroy);
    velmo_vector_initialize(&mixer->buses, memory, velmo_bus_destroy);
    velmo_vector_initialize(&mixer->buffers, memory, velmo_buffer_destroy);
    velmo_vector_initialize(&mixer->tweeners, memory);
    velmo_vector_initialize(&mixer->serialization_buffer, memory);
    velmo_task_processor_initialize(&mixer->task_processor, memory);
    velmo_mixer_initialize_music(mixer);
}

velmo_result add_defaults(velmo_mixer* mixer)
{
    // These calls can only fail if memory runs out. But velmo_mixer_add_user_bus may then return
    // velmo_error_effecterror, because it also creates a "Volume" effect for the new bus. So return
    // velmo_error_outofmemory for every failure.
    const bool are_added =
        velmo_mixer_add_transition_preset(mixer, velmo_default_transition_preset_name, nullptr) == velmo_success &&
        velmo_mixer_add_user_bus(mixer, velmo_main_bus_name, false, true) == velmo_success;
    return are_added ? velmo_success : velmo_error_outofmemory;
}

/// Allocates everything that a new mixer needs. After a failure, the mixer can be destroyed as usual.
velmo_result populate(velmo_mixer* mixer, const velmo_data_reader_functions* reader, const char* base_path)
{
    if (const velmo_result result = velmo_mixer_initialize_streaming(mixer, reader, base_path))
        return result;
    if (const velmo_result result =
            velmo_pool_allocator_initialize(&mixer->pool, &mixer->allocator, initial_pool_bytes, pool_slot_bytes))
        return result;
    if (const velmo_result result = velmo_background_rendering_state_create(mixer, &mixer->background_rendering))
        return result;

    if (!HashTableCreate(&mixer->sfz_opcodes, &mixer->allocator, velmo_sfz_opcode_count, false) ||
        !velmo_vector_reserve(&mixer->tweeners, reserved_tweeners))
        return velmo_error_outofmemory;
    HashTableUseStringKeys(&mixer->sfz_opcodes);

    // Must come before add_defaults(), because the main bus gets a "Volume" effect, which has to
    // be registered by then.
    for (const velmo_custom_effect* effect : velmo_builtin_effects)
        if (const velmo_result result = velmo_mixer_register_custom_effect(mixer, effect))
            return result;
    return add_defaults(mixer);
}

} // namespace

velmo_result velmo_mixer_initialize(velmo_mixer* mixer, int32_t abi_version, const velmo_data_reader_functions* reader,
                                    const char* base_path, uint32_t sample_rate, uint8_t channels,
                                    uint16_t frames_per_buffer, const velmo_memory_functions* memory)
{
    // At 44100 Hz, 0.0015 seconds are 66.15 frames, rounded up to 67. The minimum taken below
    // keeps a step within one block, so 67 becomes 64 if a block has 64 frames.
    const auto ramp_step = static_cast<uint16_t>(std::max(8.0, std::ceil(sample_rate * ramp_step_seconds)));
    *mixer = {
        .abi_version = abi_version,
        .sample_rate = sample_rate,
        .current_frames_per_buffer = frames_per_buffer,
        .max_frames_per_buffer = frames_per_buffer,
        .tweener_step_frames = std::min(frames_per_buffer, ramp_step),
        .channels = channels,
        .memory_functions = *memory,
        .allocator = {velmo_safe_malloc, velmo_safe_free, velmo_safe_realloc, mixer},
        .hooks = &velmo_playback_hooks,
    };
    // initialize_locks() has already undone its own work and nothing else exists yet, so
    // velmo_mixer_destroy() must not run here. It would destroy the locks a second time.
    if (const velmo_result result = initialize_locks(mixer))
        return result;

    velmo_approx_sin_construct_table();
    velmo_prng_initialize(&mixer->random, static_cast<uint32_t>(std::time(nullptr)));
    initialize_lists(mixer);

    // The lock is released again before velmo_mixer_destroy() runs, because that function destroys
    // it.
    const velmo_result result = velmo_call_locked(mixer, populate, reader, base_path);
    if (result != velmo_success)
        velmo_mixer_destroy(mixer);
    return result;
}

void velmo_mixer_destroy(velmo_mixer* mixer)
{
    // The result is ignored, because a mixer that was never started, for example after a failed
    // populate(), returns velmo_error_notrunning.
    static_cast<void>(velmo_stop(mixer));
    mixer->destroying = true;

    // The order matters, because everything must be destroyed before the objects that it uses. For example, worker
    // threads, generators and tracks use the audio files, and buses use the effects. `mixer->pool` comes last, because
    // it contains the memory of other objects.
    velmo_preloader_threadpool_destroy(mixer->preloader_threadpool);
    mixer->preloader_threadpool = nullptr;
    velmo_vector_destroy(&mixer->generators);
    velmo_mixer_clear_music(mixer);
    velmo_mixer_destroy_streaming(mixer);
    velmo_mixer_close_archive(mixer);
    velmo_vector_destroy(&mixer->buses);
    velmo_vector_destroy(&mixer->effects);
    velmo_vector_destroy(&mixer->buffers);
    velmo_vector_destroy(&mixer->tweeners);
    velmo_vector_destroy(&mixer->serialization_buffer);
    velmo_background_rendering_state_free(mixer->background_rendering);
    velmo_task_processor_destroy(&mixer->task_processor);
    HashTableDestroy(&mixer->sfz_opcodes);
    velmo_pool_allocator_destroy(&mixer->pool);

    // The locks go last, because the steps above may still take them, for example while memory is
    // freed.
    std::ranges::for_each(list_locks(mixer), velmo_mutex_destroy);
}

// The registered effects stay, so add_defaults() can create the "Volume" effect of the main bus
// again. If it fails, the old project is already gone.
velmo_result velmo_mixer_clear(velmo_mixer* mixer, bool restore_defaults)
{
    velmo_mixer_clear_music(mixer);
    velmo_vector_clear(&mixer->generators);
    velmo_vector_clear(&mixer->buses);
    velmo_vector_clear(&mixer->tweeners);
    velmo_task_processor_reset(&mixer->task_processor);
    velmo_mixer_remove_all_audio_files(mixer);
    return restore_defaults ? add_defaults(mixer) : velmo_success;
}

// The event is used last, after everything that playback needs is ready. A refused event leaves
// the mixer stopped.
velmo_result velmo_mixer_start(velmo_mixer* mixer, const velmo_event* initial_event)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (const velmo_result result = velmo_mixer_rewind_music(mixer))
        return result;
    if (const velmo_result result = velmo_mixer_start_streaming(mixer))
        return result;
    if (const velmo_result result = velmo_mixer_allocate_buffers(mixer))
        return result;
    return velmo_mixer_start_music(mixer, initial_event);
}

velmo_result velmo_mixer_stop(velmo_mixer* mixer)
{
    if (!velmo_mixer_is_running(mixer))
        return velmo_error_notrunning;
    // An output callback runs inside a render. Stopping there would reset players and music that
    // the render still uses.
    if (mixer->is_rendering)
        return velmo_error_forbidden;

    // Background rendering has to end before the players are reset. The state object itself stays
    // for the next start and is freed in velmo_mixer_destroy().
    velmo_background_rendering_state_destroy(mixer->background_rendering);
    for (const velmo_generator& generator : mixer->generators)
        velmo_sfz_player_reset_runtime_state(generator.player);
    velmo_mixer_finish_tweeners(mixer);
    velmo_mixer_stop_music(mixer);
    return velmo_success;
}

velmo_result velmo_mixer_set_current_frames_per_buffer(velmo_mixer* mixer, uint16_t frames, bool check_background)
{
    // The upper limit is the length given at creation. With a limit of 512, 8 and 512 pass, while
    // 7 and 513 are refused and the old length stays.
    if (frames < min_current_frames || frames > mixer->max_frames_per_buffer)
        return velmo_error_invalidinput;
    // A render computes its sample count from this field several times, so a change halfway would
    // mix different block lengths.
    if (velmo_mixer_is_busy_rendering(mixer) ||
        (check_background && velmo_background_rendering_state_is_running(mixer->background_rendering)))
        return velmo_error_forbidden;
    mixer->current_frames_per_buffer = frames;
    return velmo_success;
}
