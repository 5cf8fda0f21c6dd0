// The public functions for the mixer, its buses, generators and themes. Most of them only take the mixer lock, and call
// the function that does the work.
#include "velmo.h"
#include "velmo_music.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_theme.h"
#include "playback/velmo_background_rendering.h"
#include "playback/velmo_lifecycle.h"
#include "playback/velmo_render.h"
#include "playback/velmo_sfz_generator.h"
#include "runtime/velmo_memory.h"
#include "runtime/velmo_utilities.h"
#include "streaming/velmo_preloader_threadpool.h"
#include "streaming/velmo_sample_store.h"

#include <cstdlib>

namespace
{

constexpr uint16_t shortest_max_frames = 64;

// Checks everything that can be checked before memory is allocated, and returns the error of the
// first check that fails. `memory` must not be null, so velmo_initialize fills in the default
// first.
velmo_result check_settings(const velmo_data_reader_functions* reader, uint32_t sample_rate, uint8_t channels,
                            uint16_t frames_per_buffer, const velmo_memory_functions* memory)
{
    if (sample_rate < velmo_min_sample_rate || sample_rate > velmo_max_sample_rate)
        return velmo_error_unsupportedsamplerate;
    if (channels < 1 || channels > velmo_max_channels)
        return velmo_error_unsupportedchannelmapping;
    // Together with the 16-bit type, this leaves the powers of two from 64 to 32768. For example,
    // 32 is too short, and 100 is long enough but not a power of two.
    if (frames_per_buffer < shortest_max_frames || !velmo_is_power_of_two(frames_per_buffer))
        return velmo_error_invalidinput;
    // A null reader is accepted and passed on to velmo_mixer_initialize. A reader that is given
    // must have all three functions.
    if (reader && !(reader->open && reader->close && reader->read))
        return velmo_error_invalidinput;
    return memory->malloc && memory->realloc && memory->free ? velmo_success : velmo_error_invalidinput;
}

} // namespace

// Checks the settings, allocates the mixer and then initializes it, and stops at the first step
// that fails. The caller gets either a complete mixer, to be released with velmo_free, or null.
// `result` is optional, but without it the caller can't tell why the call failed.
velmo_mixer* velmo_initialize(velmo_result* result, int32_t abi_version, const velmo_data_reader_functions* reader,
                              const char* base_path, uint32_t sample_rate, uint8_t channels, uint16_t frames_per_buffer,
                              const velmo_memory_functions* memory)
{
    // This has to come before check_settings and the allocation, because both use the functions in
    // `memory`.
    if (!memory)
        memory = &velmo_system_memory_functions;

    velmo_mixer* mixer = nullptr;
    velmo_result outcome = check_settings(reader, sample_rate, channels, frames_per_buffer, memory);
    if (outcome == velmo_success)
    {
        mixer = velmo_allocate<velmo_mixer>(memory);
        outcome = mixer ? velmo_mixer_initialize(mixer, abi_version, reader, base_path, sample_rate, channels,
                                                 frames_per_buffer, memory)
                        : velmo_error_outofmemory;
    }

    if (result)
        *result = outcome;
    if (outcome == velmo_success)
        return mixer;
    // `mixer` is still null here if the settings were rejected or the allocation failed, so
    // velmo_deallocate has to accept null. If the initialization failed, only the memory of the
    // mixer itself is released here. velmo_mixer_destroy isn't called, so velmo_mixer_initialize
    // has to undo its own partial work.
    velmo_deallocate(memory, mixer);
    return nullptr;
}

// Takes no lock, because the lock is part of the mixer and goes away with it. No other thread may
// still use the mixer or wait for its lock. Null is ignored.
void velmo_free(velmo_mixer* mixer)
{
    if (!mixer)
        return;
    // The copy is needed because the functions are stored in the mixer, whose contents are
    // destroyed before its memory is released.
    const velmo_memory_functions memory = mixer->memory_functions;
    velmo_mixer_destroy(mixer);
    velmo_deallocate(&memory, mixer);
}

// The string is a literal, so it stays valid for the whole run of the program and must not be
// freed.
const char* velmo_get_version_string()
{
    return "3.2.0";
}

void* velmo_system_malloc(uint64_t size, void*)
{
    return std::malloc(size);
}

// Only for memory from velmo_system_malloc or velmo_system_realloc. Null is allowed and does
// nothing.
void velmo_system_free(void* pointer, void*)
{
    std::free(pointer);
}

// As with std::realloc, a null `pointer` makes this a plain allocation. If it fails, it returns
// null and the old block stays valid, so the caller must not overwrite its only pointer to that
// block before checking the result.
void* velmo_system_realloc(void* pointer, uint64_t size, void*)
{
    return std::realloc(pointer, size);
}

velmo_result velmo_configure_memory_pool(velmo_mixer* mixer, uint32_t arena_size, int32_t slot_size)
{
    // Takes the lock directly, because the call below works on the pool and not on the mixer. The
    // guard releases the lock after the result has been determined.
    const velmo_lock_guard lock(&mixer->mixer_lock);
    return velmo_pool_allocator_resize(&mixer->pool, arena_size, slot_size);
}

// Lets the caller combine several calls into one step that other threads can't interrupt. The lock
// is recursive, so the functions here that lock the mixer themselves can still be called.
// velmo_read_samples is the exception: it must not be called while holding the lock.
velmo_result velmo_lock_mixer(velmo_mixer* mixer)
{
    velmo_mutex_lock(&mixer->mixer_lock);
    return velmo_success;
}

// Must be called by the thread that locked the mixer, once for each velmo_lock_mixer. After two
// nested locks, other threads can only continue after the second unlock.
velmo_result velmo_unlock_mixer(velmo_mixer* mixer)
{
    velmo_mutex_unlock(&mixer->mixer_lock);
    return velmo_success;
}

// Replaces the previous callback and its data. Only the pointer to the data is stored, so the data
// has to stay valid for as long as the callback may use it.
velmo_result velmo_register_diagnostics_callback(velmo_mixer* mixer, velmo_diagnostics_callback callback,
                                                 void* user_data)
{
    mixer->diagnostics_callback = callback;
    mixer->diagnostics_user_data = user_data;
    return velmo_success;
}

velmo_result velmo_set_allocator_flags(velmo_mixer* mixer, uint32_t flags)
{
    return velmo_call_locked(mixer, velmo_mixer_set_allocator_flags, flags);
}

uint32_t velmo_get_allocator_flags(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_allocator_flags);
}

velmo_result velmo_set_sample_rate(velmo_mixer* mixer, uint32_t sample_rate)
{
    return velmo_call_locked(mixer, velmo_mixer_set_sample_rate, sample_rate);
}

uint32_t velmo_get_sample_rate(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_sample_rate);
}

uint8_t velmo_get_channels(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_channels);
}

// Fails with velmo_error_forbidden while the mixer is rendering in the background, as the tests
// check.
velmo_result velmo_set_current_frames_per_buffer(velmo_mixer* mixer, uint16_t frames)
{
    return velmo_call_locked(mixer, velmo_mixer_set_current_frames_per_buffer, frames, true);
}

uint16_t velmo_get_current_frames_per_buffer(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_current_frames_per_buffer);
}

velmo_result velmo_set_predictive_prefetching(velmo_mixer* mixer, int32_t pages)
{
    return velmo_call_locked(mixer, velmo_mixer_set_predictive_prefetching, pages);
}

int32_t velmo_get_predictive_prefetching(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_predictive_prefetching);
}

bool velmo_is_offline(velmo_mixer* mixer)
{
    // Reads the field directly, but still under the lock.
    return velmo_get_locked(mixer, [](const velmo_mixer* locked) { return locked->is_offline; });
}

void velmo_set_offline(velmo_mixer* mixer, bool offline)
{
    velmo_call_locked(mixer, velmo_mixer_set_offline, offline);
}

// Only sets a flag and doesn't take the mixer lock, so the call doesn't have to wait for a thread
// that is holding the lock.
void velmo_abandon_renders(velmo_mixer* mixer)
{
    mixer->store->is_abandoned = true;
}

velmo_result velmo_create_preloader_threadpool(velmo_mixer* mixer, uint8_t decoding_tasks, uint8_t io_tasks)
{
    return velmo_call_locked(mixer, velmo_mixer_create_preloader_threadpool, decoding_tasks, io_tasks);
}

velmo_result velmo_add_bus(velmo_mixer* mixer, const char* name, bool skip_default_send)
{
    // The fixed `false` comes before `skip_default_send`. Both are booleans, so the compiler
    // wouldn't notice if they were swapped.
    return velmo_call_locked(mixer, velmo_mixer_add_user_bus, name, false, skip_default_send);
}

velmo_result velmo_remove_bus(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_user_bus, name);
}

velmo_result velmo_set_bus_name(velmo_mixer* mixer, const char* name, const char* new_name)
{
    return velmo_call_locked(mixer, velmo_mixer_set_user_bus_name, name, new_name);
}

// The lock is released before the count is returned, so another thread may add or remove buses
// right afterwards. To go through all buses by index, hold velmo_lock_mixer from this call until
// the last velmo_get_bus_name.
uint32_t velmo_get_bus_count(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_bus_count);
}

// The size of `name` isn't passed, so the caller must provide enough room for the longest possible
// name. The same goes for the other functions here that write a name.
velmo_result velmo_get_bus_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_get_bus_name, index, name);
}

velmo_result velmo_get_bus_index(velmo_mixer* mixer, const char* name, uint32_t* index)
{
    return velmo_call_locked(mixer, velmo_mixer_get_bus_index, name, index);
}

velmo_result velmo_set_bus_input_buffer(velmo_mixer* mixer, const char* bus, const float* samples)
{
    return velmo_call_locked(mixer, velmo_mixer_set_bus_input_buffer, bus, samples);
}

// Returns a pointer, which the caller uses after the lock has been released. If other threads may
// change the bus meanwhile, hold velmo_lock_mixer for as long as the pointer is used.
velmo_result velmo_get_bus_input_buffer(velmo_mixer* mixer, const char* bus, const float** samples)
{
    return velmo_call_locked(mixer, velmo_mixer_get_bus_input_buffer, bus, samples);
}

velmo_result velmo_get_slot_type(velmo_mixer* mixer, const char* bus, uint8_t slot, velmo_slot_type* type)
{
    return velmo_call_locked(mixer, velmo_mixer_get_slot_type, bus, slot, type);
}

velmo_result velmo_clear_slot(velmo_mixer* mixer, const char* bus, uint8_t slot, bool clear_dependent_sends)
{
    return velmo_call_locked(mixer, velmo_mixer_clear_slot, bus, slot, clear_dependent_sends, false);
}

velmo_result velmo_add_effect(velmo_mixer* mixer, const char* bus, uint8_t slot, const char* effect)
{
    return velmo_call_locked(mixer, velmo_mixer_add_effect, bus, slot, effect, false, 0, false, false);
}

velmo_result velmo_get_effect_name(velmo_mixer* mixer, const char* bus, uint8_t slot, char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_get_effect_name, bus, slot, name);
}

velmo_result velmo_set_effect_parameter(velmo_mixer* mixer, const char* bus, uint8_t slot, uint8_t parameter,
                                        velmo_effect_parameter value, uint32_t milliseconds)
{
    return velmo_call_locked(mixer, velmo_mixer_set_effect_parameter, bus, slot, parameter, value, milliseconds, 0,
                             false);
}

velmo_result velmo_get_effect_parameter(velmo_mixer* mixer, const char* bus, uint8_t slot, uint8_t parameter,
                                        velmo_effect_parameter* value, uint32_t* remaining_milliseconds)
{
    return velmo_call_locked(mixer, velmo_mixer_get_effect_parameter, bus, slot, parameter, value,
                             remaining_milliseconds);
}

velmo_result velmo_add_send_to_bus(velmo_mixer* mixer, const char* bus, uint8_t slot, const char* destination,
                                   uint8_t destination_slot, double volume)
{
    return velmo_call_locked(mixer, velmo_mixer_add_send_to_bus, bus, slot, destination, destination_slot, true, volume,
                             nullptr, false);
}

velmo_result velmo_add_send_to_effect(velmo_mixer* mixer, const char* bus, uint8_t slot, const char* destination,
                                      uint8_t destination_slot, uint8_t input, double volume)
{
    return velmo_call_locked(mixer, velmo_mixer_add_send_to_effect, bus, slot, destination, destination_slot, input,
                             volume, true);
}

velmo_result velmo_set_send_volume(velmo_mixer* mixer, const char* bus, uint8_t slot, double volume,
                                   uint32_t milliseconds)
{
    // `volume` moves to the end here, behind the duration and two fixed values. Numbers convert
    // into each other implicitly, so a wrong order could compile and mix up volume and
    // milliseconds.
    return velmo_call_locked(mixer, velmo_mixer_set_send_volume, bus, slot, milliseconds, 0, false, volume);
}

velmo_result velmo_get_send_volume(velmo_mixer* mixer, const char* bus, uint8_t slot, double* volume,
                                   uint32_t* remaining_milliseconds)
{
    return velmo_call_locked(mixer, velmo_mixer_get_send_volume, bus, slot, volume, remaining_milliseconds);
}

velmo_result velmo_get_send_destination_bus_info(velmo_mixer* mixer, const char* bus, uint8_t slot, char* destination,
                                                 uint8_t* destination_slot)
{
    return velmo_call_locked(mixer, velmo_mixer_get_send_destination_bus_info, bus, slot, destination,
                             destination_slot);
}

velmo_result velmo_get_send_destination_effect_info(velmo_mixer* mixer, const char* bus, uint8_t slot, char* effect,
                                                    uint8_t* input)
{
    return velmo_call_locked(mixer, velmo_mixer_get_send_destination_effect_info, bus, slot, effect, input);
}

velmo_result velmo_add_sfz_player_generator(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_add_sfz_player_generator, name);
}

velmo_result velmo_remove_generator(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_generator, name);
}

velmo_result velmo_set_generator_name(velmo_mixer* mixer, const char* name, const char* new_name)
{
    return velmo_call_locked(mixer, velmo_mixer_set_generator_name, name, new_name);
}

uint32_t velmo_get_generator_count(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_generator_count);
}

velmo_result velmo_get_generator_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_get_generator_name, index, name);
}

velmo_result velmo_set_generator_detached_state(velmo_mixer* mixer, const char* name, bool detached)
{
    return velmo_call_locked(mixer, velmo_mixer_set_generator_detached_state, name, detached);
}

velmo_result velmo_get_generator_detached_state(velmo_mixer* mixer, const char* name, bool* detached)
{
    return velmo_call_locked(mixer, velmo_mixer_get_generator_detached_state, name, detached);
}

velmo_result velmo_add_theme(velmo_mixer* mixer, const char* name, uint16_t numerator, uint16_t denominator,
                             uint16_t bars, double bpm)
{
    return velmo_call_locked(mixer, velmo_mixer_add_theme, name, numerator, denominator, bars, bpm);
}

velmo_result velmo_get_theme_length_in_seconds(velmo_mixer* mixer, const char* name, double* seconds)
{
    return velmo_call_locked(mixer, velmo_mixer_get_theme_length_in_seconds, name, seconds);
}

// Starts the mixer without a render thread, so the program has to request each block itself with
// velmo_render_buffer. velmo_read_samples is for mixers started with one of the background
// functions.
velmo_result velmo_start(velmo_mixer* mixer, const velmo_event* initial_event)
{
    return velmo_call_locked(mixer, velmo_mixer_start, initial_event);
}

uint32_t velmo_get_theme_count(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_theme_count);
}

int32_t velmo_get_active_theme_index(velmo_mixer* mixer, double* seconds)
{
    // Null has to be handled before locking, because the lock is part of the mixer.
    return mixer ? velmo_call_locked(mixer, velmo_mixer_get_active_theme_index, seconds) : -1;
}

// If two threads stop the mixer at the same time, the lock lets one go first, and the other gets
// velmo_error_notrunning. A thread that already holds the lock through velmo_lock_mixer may call
// this too.
velmo_result velmo_stop(velmo_mixer* mixer)
{
    return velmo_call_locked(mixer, velmo_mixer_stop);
}

velmo_result velmo_render_buffer(velmo_mixer* mixer, velmo_output_callback callback, void* user_data)
{
    const velmo_result result = velmo_mixer_render_buffer(mixer, callback, user_data);
    // Gets the result of the render, so that it can stop the mixer after a failure. The caller
    // still receives the original error, and not the result of stopping.
    velmo_mixer_stop_after_failed_render(mixer, result);
    return result;
}

velmo_result velmo_generator_render_buffer(velmo_mixer* mixer, const char* name, float* samples, uint16_t* sample_count)
{
    // Held for both calls below, so no other thread can use the mixer between a failed render and
    // the stop that follows it.
    const velmo_lock_guard lock(&mixer->mixer_lock);
    const velmo_result result = velmo_mixer_generator_render_buffer(mixer, name, samples, sample_count);
    velmo_mixer_stop_after_failed_render(mixer, result);
    return result;
}

// If the thread can't be started, the mixer is stopped again under the same lock, so other threads
// never find it running without its thread. The tests show the limits: 65536 output frames are
// accepted, while 7 or 65537 frames and a rate of 7999 are rejected.
velmo_result velmo_start_background(velmo_mixer* mixer, const velmo_event* initial_event, uint32_t output_sample_rate,
                                    uint32_t output_frames)
{
    return velmo_call_locked(mixer, velmo_mixer_start_background, initial_event, output_sample_rate, output_frames);
}

velmo_result velmo_start_background_with_action_preset(velmo_mixer* mixer, const char* name,
                                                       uint32_t output_sample_rate, uint32_t output_frames)
{
    return velmo_call_locked(mixer, velmo_mixer_start_background_with_action_preset, name, output_sample_rate,
                             output_frames);
}

velmo_result velmo_read_samples(velmo_mixer* mixer, float* samples)
{
    // Doesn't lock the mixer, because the render thread needs that lock to finish the block this
    // call may be waiting for. The pointer can be read without it, as the state exists until the
    // mixer is destroyed.
    return velmo_background_rendering_state_read(mixer->background_rendering, samples);
}
