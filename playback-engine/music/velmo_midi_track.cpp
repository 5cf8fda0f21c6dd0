/*
 * Reads and changes where a MIDI track sends its events: the generator, the port and the channel.
 * The public functions pass a pointer to the setting to two shared templates, which find the track
 * and check that it is a MIDI track. A generator is stored as its position in the mixer's list,
 * counted from 1, with 0 for none. Removing a generator shifts this list, so the hook at the end
 * must then correct the stored positions.
 */
#include "music/velmo_midi_track.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"

namespace
{

/// Changes a setting of a MIDI track. If the value is invalid, pass the error as `refusal`. Then nothing changes, and
/// the function returns this error. But if the mixer is running or the track doesn't exist, it returns the error for
/// that instead.
template <typename Value>
velmo_result set(velmo_mixer* mixer, const char* theme, const char* track, Value velmo_track::*setting, Value value,
                 velmo_result refusal = velmo_success)
{
    // The stream reads these settings again for each block, so they must not change while the
    // mixer runs.
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    velmo_place place;
    if (const velmo_result result = velmo_mixer_find_track(mixer, theme, track, &place))
        return result;
    // This comes before the check of the type, so an unknown generator is reported even for an
    // audio track.
    if (refusal != velmo_success)
        return refusal;
    if (!velmo_track_is_midi(place.track))
        return velmo_error_invalidfortracktype;
    place.track->*setting = value;
    return velmo_success;
}

// Unlike `set`, this also works while the mixer is running. `value` may be null, which leaves just
// the checks.
template <typename Value>
velmo_result get(velmo_mixer* mixer, const char* theme, const char* track, Value velmo_track::*setting, Value* value)
{
    velmo_place place;
    if (const velmo_result result = velmo_mixer_find_track(mixer, theme, track, &place))
        return result;
    if (!velmo_track_is_midi(place.track))
        return velmo_error_invalidfortracktype;
    velmo_store_if_not_null(value, place.track->*setting);
    return velmo_success;
}

} // namespace

velmo_result velmo_mixer_set_midi_track_output_generator(velmo_mixer* mixer, const char* theme, const char* track,
                                                         const char* generator)
{
    const uint32_t position = velmo_mixer_find_generator_by_name(mixer, generator);
    // The search gives 0 for an unknown name. An empty name is accepted and disconnects the track,
    // but null is refused.
    const bool is_known = position != 0 || (generator && !*generator);
    return set(mixer, theme, track, &velmo_track::output_generator, position,
               is_known ? velmo_success : velmo_error_generatornotfound);
}

velmo_result velmo_mixer_get_midi_track_output_generator(velmo_mixer* mixer, const char* theme, const char* track,
                                                         char* generator)
{
    if (!generator)
        return velmo_error_invalidinput;
    uint32_t position = 0;
    const velmo_result result = get(mixer, theme, track, &velmo_track::output_generator, &position);
    // After an error, the caller's buffer stays as it was.
    if (result == velmo_success)
        velmo_copy_name(generator, position ? mixer->generators[position - 1].name : "");
    return result;
}

velmo_result velmo_mixer_set_midi_track_output_channel(velmo_mixer* mixer, const char* theme, const char* track,
                                                       uint8_t channel)
{
    // If the mixer is running, an invalid channel is passed on, so that `set` reports the running
    // mixer first. Otherwise it is refused before the track is looked up.
    if (channel > velmo_last_midi_channel && !velmo_mixer_is_running(mixer))
        return velmo_error_invalidinput;
    return set(mixer, theme, track, &velmo_track::midi_channel, channel);
}

velmo_result velmo_mixer_get_midi_track_output_channel(velmo_mixer* mixer, const char* theme, const char* track,
                                                       uint8_t* channel)
{
    return get(mixer, theme, track, &velmo_track::midi_channel, channel);
}

velmo_result velmo_mixer_set_midi_track_output_port(velmo_mixer* mixer, const char* theme, const char* track,
                                                    uint16_t port)
{
    return set(mixer, theme, track, &velmo_track::midi_port, port);
}

velmo_result velmo_mixer_get_midi_track_output_port(velmo_mixer* mixer, const char* theme, const char* track,
                                                    uint16_t* port)
{
    return get(mixer, theme, track, &velmo_track::midi_port, port);
}

// `generator_index` counts from 0, but the tracks count from 1. If index 0 is removed, a track
// with 1 gets 0, and a track with 2 gets 1. Call this once for each removal, or tracks will point
// to the wrong generator.
void velmo_mixer_midi_track_hook_generator_removal(velmo_mixer* mixer, uint32_t generator_index)
{
    for (velmo_theme& theme : mixer->themes)
    {
        for (velmo_track& track : theme.tracks)
        {
            if (track.output_generator == generator_index + 1)
                track.output_generator = 0;
            else if (track.output_generator > generator_index + 1)
                --track.output_generator;
        }
    }
}
