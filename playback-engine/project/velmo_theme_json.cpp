// Saves and loads the themes of a project, with their tracks, levels, variations and segments.
#include "project/velmo_element_json.h"

#include "midi/velmo_midi_file.h"
#include "mixer/velmo_mixer.h"
#include "music/velmo_midi_track.h"
#include "music/velmo_sources.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"
#include "streaming/velmo_audio_file.h"
#include "streaming/velmo_audio_file_table.h"

namespace
{

constexpr int64_t highest_bar_number = 65536;

// A segment refers to either an audio file or a MIDI file. The references take a position that
// counts from zero, so the MIDI lookup's result is reduced by one, while the index of an audio
// file already has that form.
void velmo_audio_segment_serialize(velmo_serializer* out, const velmo_audio_segment& segment)
{
    velmo_mixer* mixer = out->mixer;
    if (segment.audio_file)
        velmo_serializer_append_reference(out, "file", mixer->audio_files, segment.audio_file->index);
    else
        velmo_serializer_append_reference(out, "file", mixer->midi_files,
                                          velmo_mixer_find_midi_file(mixer, segment.file) - 1);
    velmo_serializer_append_int64(out, "start_bar", segment.start_bar);
    velmo_serializer_append_int64(out, "length_in_bars", segment.length_in_bars);
}

// The number is written because read_variation uses it to address the variation in the mixer. The
// volume is left out when it's zero, and read_scope then keeps the volume that the mixer gave the
// new variation.
void velmo_variation_serialize(velmo_serializer* out, velmo_variation& variation)
{
    velmo_serializer_append_int64(out, "number", variation.number);
    velmo_serializer_append_uuid(out, &variation.uuid);
    velmo_transition_option_array_serialize(out, variation.transition_options);
    velmo_serializer_append_unless_zero(out, "volume", variation.volume);
    velmo_object_array_serialize(out, "audio_segments", variation.segments, velmo_audio_segment_serialize);
}

// Writes the level's own settings around its variations. The order of the members in the JSON
// object doesn't matter to read_level, which looks them up by key.
void velmo_level_serialize(velmo_serializer* out, velmo_level& level)
{
    velmo_serializer_append_int64(out, "number", level.number);
    velmo_serializer_append_uuid(out, &level.uuid);
    velmo_transition_option_array_serialize(out, level.transition_options);
    velmo_object_array_serialize(out, "variations", level.variations, velmo_variation_serialize);
    velmo_serializer_append_unless_zero(out, "volume", level.volume);
}

void velmo_track_serialize(velmo_serializer* out, velmo_track& track)
{
    velmo_serializer_append_json_string(out, "name", track.name);
    velmo_serializer_append_uuid(out, &track.uuid);
    velmo_serializer_append_int64(out, "type", track.type);
    // output_generator counts from one, and 0 means that the track has no generator. For example,
    // 3 refers to generators[2], so the reference gets 2. With 0, the member is omitted and
    // read_track gets 0 back.
    if (track.output_generator != 0)
        velmo_serializer_append_reference(out, "generator", out->mixer->generators, track.output_generator - 1);
    // Port, channel and volume are only written if they aren't zero. read_track accepts an object
    // without them.
    velmo_serializer_append_unless_zero(out, "midi_port", track.midi_port);
    velmo_serializer_append_unless_zero(out, "midi_channel", track.midi_channel);
    velmo_serializer_append_unless_zero(out, "volume", track.volume);
    velmo_transition_option_array_serialize(out, track.transition_options);
    velmo_object_array_serialize(out, "levels", track.levels, velmo_level_serialize);
}

// Tempo, time signature and bars are written unconditionally, because read_theme rejects a theme
// that lacks one of them. Only the volume may be absent.
void velmo_theme_serialize(velmo_serializer* out, velmo_theme& theme)
{
    velmo_serializer_append_json_string(out, "name", theme.name);
    velmo_serializer_append_uuid(out, &theme.uuid);
    velmo_transition_option_array_serialize(out, theme.transition_options);
    velmo_object_array_serialize(out, "tracks", theme.tracks, velmo_track_serialize);
    velmo_serializer_append_double(out, "initial_bpm", theme.initial_bpm);
    velmo_serializer_append_int64(out, "initial_timesig_numerator", theme.numerator);
    velmo_serializer_append_int64(out, "initial_timesig_denominator", theme.denominator);
    velmo_serializer_append_int64(out, "bars", theme.bars);
    velmo_serializer_append_unless_zero(out, "volume", theme.volume);
}

// Picks the UUID of the innermost element that the place names: variation, then level, then track,
// then theme. The variation is only considered if there is a level. The pointer leads into the
// element itself, so writing through it changes the mixer's data.
velmo_uuid* get_uuid(const velmo_place& place)
{
    if (place.level)
        return place.variation ? &place.variation->uuid : &place.level->uuid;
    return place.track ? &place.track->uuid : &place.theme->uuid;
}

/// Reads the UUID, the volume and the transition options of a theme, track, level or variation. This element must
/// already exist in the mixer.
velmo_result read_scope(velmo_mixer* mixer, const json_value* object, const velmo_source_filter& scope)
{
    // The scope names the element by theme name, track name, level number and variation number.
    // Looking it up first means that a wrong scope ends the load before anything is changed.
    velmo_place place;
    if (const velmo_result result = velmo_mixer_find_place(mixer, scope, &place))
        return result;
    if (const velmo_result result = velmo_serializer_get_uuid(object, get_uuid(place)))
        return result;
    // An element without a volume keeps its current one, which matches the serializers, since they
    // omit a volume of zero.
    if (double volume = 0; velmo_serializer_find_json_double(object, "volume", &volume))
        if (const velmo_result result = velmo_mixer_set_source_volume(mixer, &scope, volume))
            return result;
    return velmo_transition_option_array_deserialize(mixer, object, scope);
}

// Adds one segment to the source of a variation. The type of the track decides in which file list
// the reference is looked up, and whether the segment extends a loop or forms a whole stinger.
velmo_result velmo_audio_segment_deserialize(velmo_mixer* mixer, const json_value* object, const velmo_track* track,
                                             const velmo_source_filter& source)
{
    if (object->type != json_type_object)
        return velmo_error_invalidinput;
    // Resolving a reference gives a position that counts from one, with 0 for no match, but the
    // name lookups take an index that counts from zero. A reference that resolves to 1 thus asks
    // for the name of file 0.
    const char* path =
        velmo_track_is_midi(track)
            ? velmo_mixer_get_midi_file_name(
                  mixer, velmo_serializer_resolve_object_reference(object, "file", mixer->midi_files) - 1)
            : velmo_mixer_get_audio_file_name(
                  mixer, velmo_serializer_resolve_object_reference(object, "file", mixer->audio_files) - 1);
    if (!path)
        return velmo_error_filenotfound;
    uint16_t start_bar = 0;
    uint16_t length = 0;
    if (!velmo_serializer_find_json_integer(object, "start_bar", &start_bar, 0, highest_bar_number) ||
        !velmo_serializer_find_json_integer(object, "length_in_bars", &length, 0, highest_bar_number))
        return velmo_error_invalidinput;
    // Only loops use the bars. A stinger is added by its path alone, although both bar members
    // must be present for it as well.
    return velmo_track_is_loop(track) ? velmo_mixer_add_loop_source_segment(mixer, &source, path, start_bar, length)
                                      : velmo_mixer_add_stinger_source(mixer, &source, path);
}

// Creates the source of a variation from its segments. This must run before read_scope is called
// for the variation, because the variation has to exist by then.
velmo_result read_segments(velmo_mixer* mixer, const json_value* object, const velmo_track* track,
                           const velmo_source_filter& source)
{
    const auto read = [&](const json_value* segment)
    { return velmo_audio_segment_deserialize(mixer, segment, track, source); };
    // A stinger consists of exactly one segment. An empty array or one with two segments is
    // invalid input, which the check of the first element and its successor detects without
    // counting.
    if (!velmo_track_is_loop(track))
    {
        const json_item* only =
            velmo_serializer_find_first_element(velmo_serializer_find_json_value(object, "audio_segments"));
        return only && !only->next ? read(&only->value) : velmo_error_invalidinput;
    }
    // The loop source is added before its segments, which are then appended one by one in the
    // order of the array. A loop whose array is empty therefore still gets a source.
    if (const velmo_result result = velmo_mixer_add_loop_source(mixer, &source))
        return result;
    return velmo_serializer_read_array(object, "audio_segments", velmo_presence::omittable, read);
}

// The scope is passed by value, so the variation number set here stays out of the caller's scope
// and can't leak into the next variation or into the settings of the level.
velmo_result read_variation(velmo_mixer* mixer, const json_value* object, const velmo_track* track,
                            velmo_source_filter scope)
{
    if (!velmo_serializer_find_json_integer(object, "number", &scope.variation, 1, INT32_MAX))
        return velmo_error_invalidinput;
    // The segments come first because they make the mixer create the variation. read_scope can
    // only find it afterwards.
    const velmo_result result = read_segments(mixer, object, track, scope);
    return result == velmo_success ? read_scope(mixer, object, scope) : result;
}

/// Reads the variations of a level, and then its settings. The mixer creates the level together with its first
/// variation.
velmo_result read_level(velmo_mixer* mixer, const json_value* object, const velmo_track* track,
                        velmo_source_filter scope)
{
    if (!velmo_serializer_find_json_integer(object, "number", &scope.level, 1, INT32_MAX))
        return velmo_error_invalidinput;
    const velmo_result result = velmo_serializer_read_array(object, "variations", velmo_presence::required,
                                                            [&](const json_value* variation)
                                                            { return read_variation(mixer, variation, track, scope); });
    return result == velmo_success ? read_scope(mixer, object, scope) : result;
}

/// Reads an optional integer. If the member is missing or isn't an integer, `setting` doesn't change. Returns false if
/// the integer is out of range.
template <typename Integer>
bool read_output_setting(const json_value* object, const char* key, Integer* setting, int64_t highest)
{
    // The first call has no limits and only tells whether there is an integer at all. The second
    // one applies the limits. For example, a midi_port of 70000 passes the first call but fails
    // the second, because it exceeds 65535, so the result is false.
    int64_t any = 0;
    return !velmo_serializer_find_json_integer(object, key, &any) ||
           velmo_serializer_find_json_integer(object, key, setting, 0, highest);
}

/// Loads a track of the project, and adds it to the theme that was loaded last.
velmo_result read_track(velmo_mixer* mixer, const json_value* object, velmo_source_filter scope)
{
    const char* name = velmo_serializer_find_json_string(object, "name");
    velmo_track_type type{};
    // The type is checked against the first and last track type before the track is added, because
    // it later decides how segments are read.
    if (!velmo_serializer_find_json_integer(object, "type", &type, velmo_track_type_audio_loop,
                                            velmo_track_type_midi_stinger))
        return velmo_error_invalidinput;
    if (const velmo_result result = velmo_mixer_add_track(mixer, scope.theme, name, type))
        return result;
    // From here on, the scope addresses the new track by theme and track name. Unlike levels and
    // variations, the track already exists before its children are read, so its settings can be
    // loaded first.
    velmo_copy_name(scope.track, name);
    if (const velmo_result result = read_scope(mixer, object, scope))
        return result;

    // The new track is the last one of the last theme. This holds because read_theme loads all
    // tracks of a theme before the next theme is added. Reading the levels adds no tracks, so the
    // pointer can be used until the end.
    velmo_track* track = velmo_vector_back(&velmo_vector_back(&mixer->themes)->tracks);
    if (const velmo_result result = velmo_serializer_read_array(object, "levels", velmo_presence::nullable,
                                                                [&](const json_value* level)
                                                                { return read_level(mixer, level, track, scope); }))
        return result;
    // The resolved position has the same form as output_generator: it counts from one, and 0 means
    // no generator. A missing reference therefore needs no special case and isn't an error.
    track->output_generator = velmo_serializer_resolve_object_reference(object, "generator", mixer->generators);
    const bool is_valid = read_output_setting(object, "midi_channel", &track->midi_channel, velmo_last_midi_channel) &&
                          read_output_setting(object, "midi_port", &track->midi_port, UINT16_MAX);
    return is_valid ? velmo_success : velmo_error_invalidinput;
}

// Adds a theme, then reads its settings, then its tracks. The theme must be added first, because
// read_scope looks it up by name and read_track appends to the last theme.
velmo_result read_theme(velmo_mixer* mixer, const json_value* object)
{
    const char* name = velmo_serializer_find_json_string(object, "name");
    double bpm = 0;
    uint16_t numerator = 0;
    uint16_t denominator = 0;
    uint16_t bars = 0;
    if (!velmo_serializer_find_json_double(object, "initial_bpm", &bpm) ||
        !velmo_serializer_find_json_integer(object, "initial_timesig_numerator", &numerator) ||
        !velmo_serializer_find_json_integer(object, "initial_timesig_denominator", &denominator) ||
        !velmo_serializer_find_json_integer(object, "bars", &bars))
        return velmo_error_invalidinput;
    if (const velmo_result result = velmo_mixer_add_theme(mixer, name, numerator, denominator, bars, bpm))
        return result;

    // Only the theme name is set, so read_scope applies to the theme itself. Each track gets its
    // own copy of this scope and fills in the rest.
    velmo_source_filter scope;
    velmo_copy_name(scope.theme, name);
    if (const velmo_result result = read_scope(mixer, object, scope))
        return result;
    return velmo_serializer_read_array(object, "tracks", velmo_presence::nullable,
                                       [&](const json_value* track) { return read_track(mixer, track, scope); });
}

} // namespace

void velmo_theme_array_serialize(velmo_serializer* out)
{
    velmo_object_array_serialize(out, "themes", out->mixer->themes, velmo_theme_serialize);
}

// References to files, generators and transition presets are resolved while the themes are read,
// so those lists must already be filled. The first error ends the load, and nothing here removes
// the elements that were added before it.
velmo_result velmo_theme_array_deserialize(velmo_mixer* mixer, const json_value* root)
{
    return velmo_serializer_read_array(root, "themes", velmo_presence::nullable,
                                       [mixer](const json_value* object) { return read_theme(mixer, object); });
}
