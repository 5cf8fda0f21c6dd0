// The playback engine's public interface. Every function may be called from any thread: it takes the mixer's
// recursive lock, performs the `velmo_mixer_` operation of the same name (in its folder) and releases the lock.
// Adaptive music is in velmo_music.h, saving and loading in velmo_project.h, the SFZ player in velmo_sfz_player.h.
// A failure changes nothing. The errors listed are the `velmo_error_` codes of velmo_result.h.
#pragma once

#include "velmo_result.h"
#include "velmo_tables.h"

#include <cstdint>

inline constexpr uint32_t velmo_min_sample_rate = 8000;
inline constexpr uint32_t velmo_max_sample_rate = 192000;
inline constexpr uint8_t velmo_max_channels = 16;
inline constexpr uint8_t velmo_slots_per_bus = 10;

/// The memory functions are thread-safe, so the engine calls them without its allocation lock.
inline constexpr uint32_t velmo_allocator_flag_thread_safe = 1;

enum velmo_slot_type : int32_t
{
    velmo_slot_type_empty = 0,
    velmo_slot_type_effect = 1,
    velmo_slot_type_send = 2,
    velmo_slot_type_effect_input_send = 3
};

/// Plays a theme at a level: every loop track, or those of a track group.
inline constexpr int32_t velmo_event_type_theme = 1;
/// Plays a stinger track of the current theme.
inline constexpr int32_t velmo_event_type_stinger = 2;
inline constexpr int32_t velmo_event_type_effect_parameter = 3;
inline constexpr int32_t velmo_event_type_send_volume = 4;
/// Plays one loop track of a theme at a level.
inline constexpr int32_t velmo_event_type_track = 5;

/// The event may be carried out while earlier ones still wait.
inline constexpr int32_t velmo_event_flag_overtake = 1;
/// The event waits until its tracks are at rest rather than replace a pending change, and nothing overtakes it.
inline constexpr int32_t velmo_event_flag_immediate = 2;

/// A command to the mixer, which reads the members that belong to its type. As it is initialised here, it plays the
/// first theme from its beginning.
struct velmo_event
{
    int32_t type = velmo_event_type_theme;
    int32_t flags = 0;
    int32_t wait = 0; ///< Milliseconds before the change may take effect.

    // Themes, tracks and stingers
    int32_t preset = 0; ///< Index of the transition preset.
    int32_t theme = 0;
    int32_t level = 0;   ///< 0 is silence.
    int32_t tracks = -1; ///< Index of a track group; negative for every track.
    int32_t track = 0;
    uint16_t bar = 0;     ///< The bar at which the theme starts, from 1; 0 follows the transition rules.
    int32_t max_time = 0; ///< Kept and saved, but never read.
    int32_t stinger = -1; ///< A stinger track of the theme that plays before this event; negative for none.
    char stinger_name[velmo_name_capacity] = {}; ///< The track of a stinger event.

    // Effect parameters and send volumes
    int32_t bus = 0;
    uint8_t slot = 0;
    uint8_t parameter = 0;
    velmo_effect_parameter value = {};
    double volume = 0;
    int32_t time = 0; ///< Milliseconds of the ramp.
};

/// Writes the 16 bytes of a new identity.
using velmo_uuid_generator = void (*)(uint8_t* uuid, void* user_data);

// Lifecycle and allocation

/// Creates a stopped mixer with the built-in decoders and effects and the bus "main"; null on failure. Null for
/// `reader` reads local files, null for `memory` uses the system's allocator. `frames_per_buffer`, the longest block,
/// is a power of two from 64 to 32768.
/// Errors: unsupportedsamplerate, unsupportedchannelmapping, invalidinput, outofmemory, threading.
[[nodiscard]] velmo_mixer* velmo_initialize(velmo_result* result, int32_t abi_version,
                                            const velmo_data_reader_functions* reader, const char* base_path,
                                            uint32_t sample_rate, uint8_t channels, uint16_t frames_per_buffer,
                                            const velmo_memory_functions* memory);
/// Stops and destroys the mixer; null is harmless. No other thread may be using it.
void velmo_free(velmo_mixer* mixer);
const char* velmo_get_version_string();

void* velmo_system_malloc(uint64_t size, void* user_data);
void velmo_system_free(void* pointer, void* user_data);
void* velmo_system_realloc(void* pointer, uint64_t size, void* user_data);

inline constexpr velmo_memory_functions velmo_system_memory_functions{velmo_system_malloc, velmo_system_free,
                                                                      velmo_system_realloc, nullptr};

velmo_result velmo_set_allocator_flags(velmo_mixer* mixer, uint32_t flags);
uint32_t velmo_get_allocator_flags(velmo_mixer* mixer);
/// Errors: invalidinput, forbidden (the pool has been used), outofmemory.
[[nodiscard]] velmo_result velmo_configure_memory_pool(velmo_mixer* mixer, uint32_t arena_size, int32_t slot_size);

/// Groups several calls into one critical section.
velmo_result velmo_lock_mixer(velmo_mixer* mixer);
velmo_result velmo_unlock_mixer(velmo_mixer* mixer);

/// Takes no lock: call it before other threads use the mixer. Null switches the reports off.
velmo_result velmo_register_diagnostics_callback(velmo_mixer* mixer, velmo_diagnostics_callback callback,
                                                 void* user_data);

// Configuration. The getters answer 0 for a null mixer.

/// Re-creates every effect instance at the new rate, with its parameters.
/// Errors: invalidinput, running, unsupportedsamplerate, effecterror, outofmemory.
[[nodiscard]] velmo_result velmo_set_sample_rate(velmo_mixer* mixer, uint32_t sample_rate);
uint32_t velmo_get_sample_rate(velmo_mixer* mixer);
uint8_t velmo_get_channels(velmo_mixer* mixer);
/// From 8 to the maximum given to `velmo_initialize`. Errors: invalidinput, forbidden (a render is in progress, or
/// the mixer renders in the background).
[[nodiscard]] velmo_result velmo_set_current_frames_per_buffer(velmo_mixer* mixer, uint16_t frames);
uint16_t velmo_get_current_frames_per_buffer(velmo_mixer* mixer);
/// How many pages each voice reads ahead.
velmo_result velmo_set_predictive_prefetching(velmo_mixer* mixer, int32_t pages);
int32_t velmo_get_predictive_prefetching(velmo_mixer* mixer);
/// An offline render is the only kind that waits for a page while a preloader pool exists.
void velmo_set_offline(velmo_mixer* mixer, bool offline);
bool velmo_is_offline(velmo_mixer* mixer);
/// Takes no lock. The mixer is about to end: no offline render waits any longer for a drive that doesn't answer.
void velmo_abandon_renders(velmo_mixer* mixer);
/// Both counts are 1 to 64. Errors: invalidinput, forbidden (a pool exists), outofmemory, threading.
[[nodiscard]] velmo_result velmo_create_preloader_threadpool(velmo_mixer* mixer, uint8_t decoding_tasks,
                                                             uint8_t io_tasks);

// Readers, paths and caches. Outputs may be null.

/// The reader of local files, which a mixer uses unless it is given another.
void velmo_get_file_reader(velmo_data_reader_functions* reader);
/// Null when there is none. Takes no lock.
const char* velmo_get_base_path(velmo_mixer* mixer);

/// The cache of encoded bytes: at least 4 pages, of a power of two from 256 bytes.
/// Errors: invalidinput, forbidden (another page size while files are known), outofmemory.
[[nodiscard]] velmo_result velmo_configure_cache(velmo_mixer* mixer, uint32_t page_count, uint32_t page_size);
velmo_result velmo_get_cache_configuration(velmo_mixer* mixer, uint32_t* page_count, uint32_t* page_size);
/// The cache of decoded frames: at least 4 pages, of a power of two from 128 frames. Errors: as above.
[[nodiscard]] velmo_result velmo_configure_sample_cache(velmo_mixer* mixer, uint32_t page_count,
                                                        uint32_t frames_per_page);
velmo_result velmo_get_sample_cache_configuration(velmo_mixer* mixer, uint32_t* page_count, uint32_t* frames_per_page);

// Audio files, which patches and segments bring into the mixer's table. A function that takes a name answers
// invalidinput for null and filenotfound for one that isn't in the table. One that reads may also answer filenotfound,
// invalidinput (an empty file), nodecoders, unknownformat, invalidformat, unsupportedchannelmapping, reading and
// outofmemory.

/// Keep decoded frames rather than the file's bytes.
inline constexpr uint32_t velmo_preload_flag_samples = 1;
/// Read without the mixer lock, so that rendering goes on. The call still returns when the section is there.
inline constexpr uint32_t velmo_preload_flag_asynchronous = 2;

/// `progress` runs from 0 to 1. False cancels the work.
using velmo_progress_callback = bool (*)(double progress, void* user_data);

uint32_t velmo_get_audio_file_count(velmo_mixer* mixer);
/// Null beyond the table. The text lives until the file is removed.
const char* velmo_get_audio_file_name(velmo_mixer* mixer, uint32_t index);
[[nodiscard]] velmo_result velmo_get_audio_file_length_in_seconds(velmo_mixer* mixer, const char* name,
                                                                  double* seconds);
/// Finds the length and, if asked, the silent stretches. Errors: running, forbidden (it is open), usercancelled.
[[nodiscard]] velmo_result velmo_analyze_audio_file(velmo_mixer* mixer, const char* name, bool detect_silence,
                                                    velmo_progress_callback progress, void* user_data);
velmo_result velmo_remove_unreferenced_audio_files(velmo_mixer* mixer);

/// Keeps the whole encoded file in memory. Errors: running.
[[nodiscard]] velmo_result velmo_preload_audio_file(velmo_mixer* mixer, const char* name);
/// Errors: running.
[[nodiscard]] velmo_result velmo_unload_audio_file(velmo_mixer* mixer, const char* name);
/// Keeps every file that a patch refers to in memory, as far as they can be read.
velmo_result velmo_preload_patches(velmo_mixer* mixer);

/// Keeps a section in memory, beside the caches, until it is unloaded or its file removed.
/// Errors: forbidden (not asynchronous, and a render is in progress).
[[nodiscard]] velmo_result velmo_preload_audio_file_section(velmo_mixer* mixer, const char* name, uint32_t start_frame,
                                                            uint32_t flags, double seconds);
[[nodiscard]] velmo_result velmo_unload_all_preloaded_audio_file_sections(velmo_mixer* mixer, const char* name);
/// These two counts share their values with the error codes.
uint32_t velmo_get_preloaded_audio_file_cache_pages(velmo_mixer* mixer, const char* name);
uint32_t velmo_get_preloaded_audio_file_sample_cache_pages(velmo_mixer* mixer, const char* name);
velmo_result velmo_get_permanent_sample_cache_page_memory_usage(velmo_mixer* mixer, uint64_t* bytes);

// Decoders and effects. Outputs may be null.

/// A file is offered to the newest decoder first.
/// Errors: running, invalidinput, forbidden (audio files are known), duplicate, outofmemory.
[[nodiscard]] velmo_result velmo_register_custom_decoder(velmo_mixer* mixer, const velmo_decoder* decoder);
uint32_t velmo_get_decoder_count(velmo_mixer* mixer);
/// Errors: invalidinput.
[[nodiscard]] velmo_result velmo_get_decoder(velmo_mixer* mixer, uint32_t index, velmo_decoder* decoder);
/// Errors: invalidinput, decodernotfound.
[[nodiscard]] velmo_result velmo_get_decoder_by_name(velmo_mixer* mixer, const char* name, velmo_decoder* decoder);

/// An effect must support 44100 and 48000 Hz, mono and stereo.
/// Errors: running, invalidinput, duplicate, mustsupportsamplerate, mustsupportchannelmapping, outofmemory.
[[nodiscard]] velmo_result velmo_register_custom_effect(velmo_mixer* mixer, const velmo_custom_effect* effect);
uint32_t velmo_get_effect_count(velmo_mixer* mixer);
/// Errors: invalidinput.
[[nodiscard]] velmo_result velmo_get_effect_info(velmo_mixer* mixer, uint32_t index, velmo_effect_info* info);
/// Errors: invalidinput, effectnotfound.
[[nodiscard]] velmo_result velmo_get_effect_info_by_name(velmo_mixer* mixer, const char* name, velmo_effect_info* info);

// Buses. A generator's bus goes by the generator's name, an audio track's by "theme/track".

/// The bus gets "Volume" in slot 0 and, unless skipped, a send to "main" in slot 9.
/// Errors: forbidden (a render is in progress), invalidinput, duplicate, busnotfound (no "main"), outofmemory.
[[nodiscard]] velmo_result velmo_add_bus(velmo_mixer* mixer, const char* name, bool skip_default_send);
/// Sends to the bus disappear with it. Errors: running, invalidinput, forbidden ("main"), busnotfound.
[[nodiscard]] velmo_result velmo_remove_bus(velmo_mixer* mixer, const char* name);
/// Errors: invalidinput, busnotfound, duplicate.
[[nodiscard]] velmo_result velmo_set_bus_name(velmo_mixer* mixer, const char* name, const char* new_name);
uint32_t velmo_get_bus_count(velmo_mixer* mixer);
/// `name` has room for `velmo_bus_name_capacity` bytes. Errors: invalidinput.
[[nodiscard]] velmo_result velmo_get_bus_name(velmo_mixer* mixer, uint32_t index, char* name);
/// Errors: invalidinput, busnotfound.
[[nodiscard]] velmo_result velmo_get_bus_index(velmo_mixer* mixer, const char* name, uint32_t* index);
/// Every render reads one block of interleaved frames from `samples`, which stays the caller's; null detaches it.
/// Errors: busnotfound.
[[nodiscard]] velmo_result velmo_set_bus_input_buffer(velmo_mixer* mixer, const char* bus, const float* samples);
[[nodiscard]] velmo_result velmo_get_bus_input_buffer(velmo_mixer* mixer, const char* bus, const float** samples);

// Slots. Each function may answer busnotfound, invalidinput (a slot above 9) and, if it needs the slot's content,
// slotempty. Slot 0 belongs to the bus's own "Volume": filling or clearing it is forbidden.

[[nodiscard]] velmo_result velmo_get_slot_type(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                               velmo_slot_type* type);
/// Sends into the inputs of a cleared effect are cleared too, or else become plain sends. Errors: running, forbidden.
[[nodiscard]] velmo_result velmo_clear_slot(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                            bool clear_dependent_sends);

/// Errors: running, forbidden, effectnotfound, unsupportedsamplerate, unsupportedchannelmapping, slotnotempty,
/// effecterror.
[[nodiscard]] velmo_result velmo_add_effect(velmo_mixer* mixer, const char* bus, uint8_t slot, const char* effect);
/// `name` has room for `velmo_name_capacity` bytes. Errors: notaneffectslot.
[[nodiscard]] velmo_result velmo_get_effect_name(velmo_mixer* mixer, const char* bus, uint8_t slot, char* name);
/// Ramps to the value, or sets it at once for 0 milliseconds.
/// Errors: notrunning (a ramp), notaneffectslot, effecterror, outofmemory.
[[nodiscard]] velmo_result velmo_set_effect_parameter(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                      uint8_t parameter, velmo_effect_parameter value,
                                                      uint32_t milliseconds);
/// Errors: notaneffectslot, effecterror.
[[nodiscard]] velmo_result velmo_get_effect_parameter(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                      uint8_t parameter, velmo_effect_parameter* value,
                                                      uint32_t* remaining_milliseconds);

/// Volumes are -100 to 100 dB. Errors: running, forbidden (a send to its own bus), slotnotempty, cyclic, outofmemory.
[[nodiscard]] velmo_result velmo_add_send_to_bus(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                 const char* destination, uint8_t destination_slot, double volume);
/// Errors: those of `velmo_add_send_to_bus`, notaneffectslot, effectinputnotfound.
[[nodiscard]] velmo_result velmo_add_send_to_effect(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                    const char* destination, uint8_t destination_slot, uint8_t input,
                                                    double volume);
/// Ramps to the volume, or sets it at once for 0 milliseconds. Errors: notrunning (a ramp), notasendslot, outofmemory.
[[nodiscard]] velmo_result velmo_set_send_volume(velmo_mixer* mixer, const char* bus, uint8_t slot, double volume,
                                                 uint32_t milliseconds);
/// Errors: notasendslot.
[[nodiscard]] velmo_result velmo_get_send_volume(velmo_mixer* mixer, const char* bus, uint8_t slot, double* volume,
                                                 uint32_t* remaining_milliseconds);
/// `destination` has room for `velmo_bus_name_capacity` bytes. Errors: notasendslot.
[[nodiscard]] velmo_result velmo_get_send_destination_bus_info(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                               char* destination, uint8_t* destination_slot);
/// `effect` has room for `velmo_name_capacity` bytes. Errors: notaneffectsendslot.
[[nodiscard]] velmo_result velmo_get_send_destination_effect_info(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                                  char* effect, uint8_t* input);

// Generators

/// Errors: forbidden (a render is in progress), invalidinput, duplicate, busnotfound (no "main"), outofmemory.
[[nodiscard]] velmo_result velmo_add_sfz_player_generator(velmo_mixer* mixer, const char* name);
/// Errors: running, generatornotfound.
[[nodiscard]] velmo_result velmo_remove_generator(velmo_mixer* mixer, const char* name);
/// Errors: invalidinput, duplicate, generatornotfound.
[[nodiscard]] velmo_result velmo_set_generator_name(velmo_mixer* mixer, const char* name, const char* new_name);
uint32_t velmo_get_generator_count(velmo_mixer* mixer);
/// `name` has room for `velmo_name_capacity` bytes. Errors: invalidinput.
[[nodiscard]] velmo_result velmo_get_generator_name(velmo_mixer* mixer, uint32_t index, char* name);
/// A detached generator is rendered by `velmo_generator_render_buffer` only. Errors: generatornotfound.
[[nodiscard]] velmo_result velmo_set_generator_detached_state(velmo_mixer* mixer, const char* name, bool detached);
[[nodiscard]] velmo_result velmo_get_generator_detached_state(velmo_mixer* mixer, const char* name, bool* detached);

// Themes

/// Errors: running, invalidinput, duplicate, outofmemory.
[[nodiscard]] velmo_result velmo_add_theme(velmo_mixer* mixer, const char* name, uint16_t numerator,
                                           uint16_t denominator, uint16_t bars, double bpm);
uint32_t velmo_get_theme_count(velmo_mixer* mixer);
/// Errors: themenotfound, invalidinput.
[[nodiscard]] velmo_result velmo_get_theme_length_in_seconds(velmo_mixer* mixer, const char* name, double* seconds);
/// The theme that sounds and, when `seconds` is given, its position; -1 while stopped. Until a change of theme has come
/// to its frame, that is the old one.
int32_t velmo_get_active_theme_index(velmo_mixer* mixer, double* seconds);

// Starting, stopping and rendering

/// The event is one for a theme or a track. With audio tracks a start opens their files, and reads their beginnings if
/// there is a preloader pool; otherwise it reads nothing.
/// Errors: running, nothemes, actionpresetneedsexplicittheme, trackgroupempty, outofmemory, those of
/// `velmo_queue_event`.
[[nodiscard]] velmo_result velmo_start(velmo_mixer* mixer, const velmo_event* initial_event);
/// Ends every voice and track, completes every ramp and drops the queued events.
/// Errors: notrunning, forbidden (called from the output callback).
[[nodiscard]] velmo_result velmo_stop(velmo_mixer* mixer);

/// Counts as stopped, so that buses and their slots can be changed, but ends nothing: after velmo_resume with the same
/// `theme`, voices, controllers, effects and caches go on as they were.
/// Errors: those of velmo_stop, forbidden (a track plays, an event waits, or the mixer renders in the background).
[[nodiscard]] velmo_result velmo_pause(velmo_mixer* mixer, uint32_t* theme);
/// Errors: running, themenotfound, outofmemory; the mixer stays paused.
[[nodiscard]] velmo_result velmo_resume(velmo_mixer* mixer, uint32_t theme);

/// Audio thread. Renders one block and hands each bus that carries signal to the callback.
/// Errors: notrunning, forbidden (a render is in progress); any other error leaves the mixer stopped.
[[nodiscard]] velmo_result velmo_render_buffer(velmo_mixer* mixer, velmo_output_callback callback, void* user_data);
/// Audio thread. Renders one block of a detached generator. `sample_count` holds the room in `samples` and receives
/// the number of floats written, 0 when nothing sounds.
/// Errors: notrunning; invalidinput, generatornotfound, forbidden and read errors leave the mixer stopped.
[[nodiscard]] velmo_result velmo_generator_render_buffer(velmo_mixer* mixer, const char* name, float* samples,
                                                         uint16_t* sample_count);

/// Starts the mixer, and a thread that renders "main" one block ahead. 0 for the rate or for the frames (8 to 65536)
/// takes the mixer's. That thread is the audio thread: who reads faster than real time calls `velmo_set_offline`.
/// Errors: those of `velmo_start`, invalidinput, forbidden (the mixer's longest block is too short to resample from),
/// threading.
[[nodiscard]] velmo_result velmo_start_background(velmo_mixer* mixer, const velmo_event* initial_event,
                                                  uint32_t output_sample_rate, uint32_t output_frames);
/// Waits for the next block of the background thread, clamped to -1 to 1. The caller must not hold the mixer lock.
/// Errors: notrunning, forbidden (there is no such thread), invalidinput; a render's error leaves the mixer stopped.
[[nodiscard]] velmo_result velmo_read_samples(velmo_mixer* mixer, float* samples);
