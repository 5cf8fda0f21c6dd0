#include "music/velmo_music_playback.h"

#include "midi/velmo_midi_file.h"
#include "mixer/velmo_mixer.h"
#include "music/velmo_action_preset.h"
#include "music/velmo_event_queue.h"
#include "music/velmo_musical_time.h"
#include "music/velmo_source_info.h"
#include "music/velmo_track_group.h"
#include "music/velmo_track_playing.h"
#include "music/velmo_transition_option.h"
#include "music/velmo_transition_preset.h"
#include "streaming/velmo_audio_file.h"
#include "streaming/velmo_preload.h"
#include "streaming/velmo_section_preload.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr uint32_t reserved_events = 10;
/// How many seconds of a file are loaded before it starts to play. The preloader pool loads the rest while the file
/// plays.
constexpr double head_start_seconds = 0.25;
/// When the mixer starts, wait_for_entries loads the beginning of each file. For this, it requests frames at this
/// distance, and each request loads the page that contains the frame. A page has at least 128 frames. So no page is
/// skipped, even if the sample rate of the file is eight times as high as that of the mixer.
constexpr uint32_t entry_step_frames = 16;

template <typename Visit>
void for_each_track(velmo_mixer* mixer, Visit visit)
{
    for (velmo_theme& theme : mixer->themes)
        for (velmo_track& track : theme.tracks)
            visit(track);
}

double get_head_start_seconds(const velmo_mixer* mixer)
{
    return head_start_seconds + static_cast<double>(mixer->max_frames_per_buffer) / mixer->sample_rate;
}

/// Opens the files of all audio segments to find out how long they are. The audio thread needs these lengths, but can't
/// open files itself. If a file can't be opened, this isn't an error yet. The error is reported when the file has to be
/// played.
velmo_result open_segment_files(velmo_mixer* mixer)
{
    for (velmo_audio_file* file : mixer->audio_files)
    {
        if (file->segment_count == 0)
            continue;
        const velmo_result result =
            mixer->preloader_threadpool
                ? velmo_audio_file_preload_section(file, 0, velmo_preload_flag_samples, get_head_start_seconds(mixer))
                : velmo_audio_file_find_facts(file);
        if (result == velmo_error_outofmemory)
            return result;
    }
    return velmo_success;
}

/// For each track, loads the part of its file that will play first. Only an offline mixer waits until frames are
/// loaded, so this function makes the mixer offline for a moment.
void wait_for_entries(velmo_mixer* mixer)
{
    const uint32_t frames = velmo_round_frames_up(get_head_start_seconds(mixer) * mixer->sample_rate);
    const auto wait = [frames](velmo_track& track)
    {
        for (velmo_audio_segment_blender& blender : track.blenders)
            for (uint32_t ahead = 0; ahead < frames && velmo_segment_cursor_is_open(&blender.current_file);
                 ahead += entry_step_frames)
                velmo_segment_cursor_prepare(&blender.current_file, ahead);
    };
    const bool was_offline = std::exchange(mixer->is_offline, true);
    for_each_track(mixer, wait);
    mixer->is_offline = was_offline;
}

void end_theme_change(velmo_mixer* mixer)
{
    mixer->outgoing_theme = -1;
    mixer->outgoing_theme_position = 0;
    mixer->frames_until_theme_change = 0;
}

/// Tells the effects the tempo and the time signature of the current theme. The change happens at the frame
/// `frame_offset` of the block.
void announce_current_theme(velmo_mixer* mixer, uint16_t frame_offset)
{
    const velmo_theme& theme = mixer->themes[mixer->current_theme];
    velmo_mixer_set_effects_tempo(mixer, frame_offset, theme.initial_bpm, theme.numerator, theme.denominator);
}

} // namespace

void velmo_mixer_initialize_music(velmo_mixer* mixer)
{
    const velmo_memory_functions* memory = &mixer->allocator;
    velmo_vector_initialize(&mixer->themes, memory, velmo_theme_destroy);
    velmo_vector_initialize(&mixer->transition_presets, memory);
    velmo_transition_option_array_initialize(&mixer->transition_options, mixer);
    velmo_vector_initialize(&mixer->track_groups, memory, velmo_track_group_destroy);
    velmo_vector_initialize(&mixer->action_presets, memory, velmo_action_preset_destroy);
    velmo_vector_initialize(&mixer->pending_events, memory);
    velmo_vector_initialize(&mixer->midi_files, memory, velmo_midi_file_destroy);
    velmo_mixer_stop_music(mixer);
}

void velmo_mixer_clear_music(velmo_mixer* mixer)
{
    velmo_vector_clear(&mixer->pending_events, true);
    velmo_vector_clear(&mixer->action_presets, true);
    velmo_vector_clear(&mixer->track_groups, true);
    velmo_vector_clear(&mixer->themes, true);
    velmo_vector_clear(&mixer->transition_options, true);
    velmo_vector_clear(&mixer->transition_presets, true);
    velmo_vector_clear(&mixer->midi_files, true);
}

bool velmo_mixer_is_music_idle(velmo_mixer* mixer)
{
    return mixer->pending_events.size == 0 && mixer->outgoing_theme < 0 &&
           velmo_mixer_get_active_source_count(mixer) == 0;
}

velmo_result velmo_mixer_prepare_themes(velmo_mixer* mixer)
{
    for (velmo_theme& theme : mixer->themes)
    {
        theme.cursor %= velmo_theme_calculate_total_length(&theme);
        for (velmo_track& track : theme.tracks)
            for (velmo_level& level : track.levels)
                if (!velmo_level_reset_progression_state(&level))
                    return velmo_error_outofmemory;
    }
    return velmo_success;
}

velmo_result velmo_mixer_rewind_music(velmo_mixer* mixer)
{
    if (mixer->themes.size == 0)
        return velmo_error_nothemes;
    if (std::ranges::any_of(mixer->action_presets, velmo_action_preset_needs_explicit_theme))
        return velmo_error_actionpresetneedsexplicittheme;
    if (std::ranges::any_of(mixer->track_groups, [](const velmo_track_group& group) { return group.tracks.size == 0; }))
        return velmo_error_trackgroupempty;

    for (velmo_theme& theme : mixer->themes)
        theme.cursor = 0;
    return velmo_vector_reserve(&mixer->pending_events, reserved_events) ? velmo_mixer_prepare_themes(mixer)
                                                                         : velmo_error_outofmemory;
}

velmo_result velmo_mixer_start_music(velmo_mixer* mixer, const velmo_event* initial_event)
{
    const bool has_audio = velmo_mixer_has_audio_tracks(mixer);
    velmo_result result = velmo_mixer_queue_event(mixer, initial_event, false);
    if (result == velmo_success && has_audio)
        result = open_segment_files(mixer);
    if (result != velmo_success)
    {
        velmo_vector_clear(&mixer->pending_events);
        return result;
    }

    mixer->current_theme = initial_event->theme;
    velmo_mixer_reset_effects(mixer);
    announce_current_theme(mixer, 0);
    velmo_mixer_process_events(mixer, true);
    if (has_audio && mixer->preloader_threadpool)
        wait_for_entries(mixer);
    return velmo_success;
}

void velmo_mixer_stop_music(velmo_mixer* mixer)
{
    for_each_track(mixer, [](velmo_track& track) { velmo_track_reset_runtime_state(&track); });
    velmo_vector_clear(&mixer->pending_events);
    mixer->current_theme = -1;
    end_theme_change(mixer);
}

void velmo_mixer_begin_music_block(velmo_mixer* mixer)
{
    velmo_mixer_process_events(mixer, false);
    for_each_track(mixer, [](velmo_track& track) { velmo_midi_stream_process(&track.midi_stream); });
}

velmo_result velmo_mixer_add_track_signal(velmo_mixer* mixer, velmo_bus* bus)
{
    return velmo_track_render(&mixer->themes[bus->theme_index].tracks[bus->track_index], &bus->input_buffers[0]);
}

void velmo_mixer_complete_theme_change(velmo_mixer* mixer)
{
    if (mixer->outgoing_theme < 0 || mixer->frames_until_theme_change >= mixer->current_frames_per_buffer)
        return;
    if (mixer->outgoing_theme != mixer->current_theme)
        announce_current_theme(mixer, static_cast<uint16_t>(mixer->frames_until_theme_change));
    end_theme_change(mixer);
}

void velmo_mixer_finish_music_block(velmo_mixer* mixer)
{
    const uint32_t frames = mixer->current_frames_per_buffer;
    velmo_theme* theme = &mixer->themes[mixer->current_theme];
    theme->cursor = velmo_theme_add_frames(theme, theme->cursor, frames);
    if (mixer->outgoing_theme < 0)
        return;
    mixer->outgoing_theme_position =
        velmo_theme_add_frames(&mixer->themes[mixer->outgoing_theme], mixer->outgoing_theme_position, frames);
    mixer->frames_until_theme_change -= frames;
}
