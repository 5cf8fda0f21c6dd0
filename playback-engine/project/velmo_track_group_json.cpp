/*
 * Writes the track groups of a project and reads them back. A group stores the index of its theme
 * and the indices of its member tracks within that theme, and both are written as references.
 * Loading adds the group to the mixer first and then each member by name, so the themes and their
 * tracks must have been loaded before.
 */
#include "project/velmo_element_json.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"
#include "music/velmo_track_group.h"

namespace
{

void velmo_track_group_serialize(velmo_serializer* out, velmo_track_group& group)
{
    // Members are indices into the tracks of the group's own theme, not into a list of all tracks.
    const velmo_vector<velmo_track>& tracks = out->mixer->themes[group.theme].tracks;
    velmo_serializer_append_json_string(out, "name", group.name);
    velmo_serializer_append_uuid(out, &group.uuid);
    velmo_serializer_append_reference(out, "theme", out->mixer->themes, group.theme);
    velmo_serializer_append_array(out, "tracks", group.tracks,
                                  [&](uint32_t member)
                                  { velmo_serializer_append_reference(out, nullptr, tracks, member); });
}

// Members must all have the form that the group calls for: UUIDs or numbers. A well-formed UUID
// that matches no track gives a different error than a number that matches none.
velmo_result read_member(velmo_mixer* mixer, const json_value* member, const velmo_track_group* group, bool is_uuid)
{
    velmo_uuid uuid;
    if (is_uuid ? velmo_serializer_json_value_to_uuid(member, &uuid) != velmo_success
                : member->type != json_type_number)
        return velmo_error_invalidinput;
    const velmo_vector<velmo_track>& tracks = mixer->themes[group->theme].tracks;
    const uint32_t position = velmo_serializer_resolve_reference(member, tracks);
    if (!position)
        return is_uuid ? velmo_error_tracknotfound : velmo_error_invalidinput;
    // Resolved positions count from one, so position 1 is tracks[0].
    return velmo_mixer_add_track_to_track_group(mixer, group->name, tracks[position - 1].name);
}

velmo_result read_group(velmo_mixer* mixer, const json_value* object)
{
    const char* name = velmo_serializer_find_json_string(object, "name");
    if (!name)
        return velmo_error_invalidinput;
    const uint32_t theme = velmo_serializer_resolve_object_reference(object, "theme", mixer->themes);
    if (!theme)
        return velmo_error_themenotfound;
    if (const velmo_result result = velmo_mixer_add_track_group(mixer, name, mixer->themes[theme - 1].name))
        return result;

    // The group that was just added is the last one. Reading its members adds no groups, so the
    // pointer stays usable.
    velmo_track_group* group = velmo_vector_back(&mixer->track_groups);
    if (const velmo_result result = velmo_serializer_get_uuid(object, &group->uuid))
        return result;
    // Whether the group itself has a UUID decides which form its members must have.
    const bool has_uuids = velmo_serializer_find_json_value(object, "uuid") != nullptr;
    return velmo_serializer_read_array(object, "tracks", velmo_presence::omittable,
                                       [&](const json_value* member)
                                       { return read_member(mixer, member, group, has_uuids); });
}

} // namespace

void velmo_track_group_array_serialize(velmo_serializer* out)
{
    velmo_object_array_serialize(out, "track_groups", out->mixer->track_groups, velmo_track_group_serialize);
}

velmo_result velmo_track_group_array_deserialize(velmo_mixer* mixer, const json_value* root)
{
    return velmo_serializer_read_array(root, "track_groups", velmo_presence::nullable,
                                       [mixer](const json_value* object) { return read_group(mixer, object); });
}
