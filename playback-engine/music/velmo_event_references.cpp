/*
 * Compares and corrects the indices inside an event. The event's type decides which fields count:
 * ramps use the bus and the slot, while events that select a theme use the theme, the stinger and,
 * depending on the type, a track or a track group. Fields that the type doesn't use are skipped,
 * since their values could match by chance. Searching for a track and renumbering tracks share
 * `visit_tracks`, so both look at the same fields. For these two, pass the events in their order
 * and keep `theme_in_effect` between the calls.
 */
#include "music/velmo_event_references.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_event.h"

#include <utility>

namespace
{

/// Returns the bus that the event changes. Returns null if the event changes no bus, or a bus of another kind.
const velmo_bus* find_ramp_bus(const velmo_mixer* mixer, const velmo_event& event, velmo_bus_kind kind)
{
    // Other events may hold a bus index too, but it has no meaning for them.
    const velmo_bus* bus = velmo_event_is_ramp(event) ? velmo_vector_find_at(&mixer->buses, event.bus) : nullptr;
    return bus && bus->kind == kind ? bus : nullptr;
}

/// Calls `visit` for each index in the event that refers to a track of this theme. `theme_in_effect` is the theme that
/// plays before the event, or -1 if it's unknown. The function changes it to the theme that plays after the event.
template <typename Event, typename Visit>
void visit_tracks(Event& event, uint32_t theme_index, int32_t* theme_in_effect, Visit visit)
{
    // The stinger belongs to the old theme. With `*theme_in_effect` 0 and an event that selects
    // theme 1, it's visited for theme 0. With -1, it's visited for theme 1. This must happen
    // before `*theme_in_effect` changes.
    if (velmo_event_sets_theme(event) &&
        std::cmp_equal(velmo_event_get_stinger_theme(event, *theme_in_effect), theme_index))
        visit(event.stinger);
    // Unlike the stinger, this track belongs to the new theme. If both themes are the same, one
    // event can cause two visits.
    if (event.type == velmo_event_type_track && std::cmp_equal(event.theme, theme_index))
        visit(event.track);
    *theme_in_effect = velmo_event_get_theme_after(event, *theme_in_effect);
}

// If 1 is removed, 3 becomes 2, while 0 stays. -1 also stays, because `std::cmp_greater` respects
// the sign; a plain comparison would turn -1 into a huge number and lower it.
void update_index_after_removal(int32_t& index, uint32_t removed)
{
    index -= std::cmp_greater(index, removed);
}

} // namespace

bool velmo_event_references_transition_preset(const velmo_event& event, uint32_t index)
{
    return !velmo_event_is_ramp(event) && std::cmp_equal(event.preset, index);
}

bool velmo_event_references_theme(const velmo_mixer* mixer, const velmo_event& event, uint32_t index)
{
    const velmo_bus* bus = find_ramp_bus(mixer, event, velmo_bus_kind_track);
    // A ramp on a bus of another kind yields false here, because a ramp doesn't select a theme.
    return bus ? bus->theme_index == index : velmo_event_sets_theme(event) && std::cmp_equal(event.theme, index);
}

bool velmo_event_references_track(const velmo_mixer* mixer, const velmo_event& event, uint32_t theme_index,
                                  uint32_t track_index, int32_t* theme_in_effect)
{
    const velmo_bus* bus = find_ramp_bus(mixer, event, velmo_bus_kind_track);
    bool is_found = bus && bus->theme_index == theme_index && bus->track_index == track_index;
    // Runs even if the bus already matches, because `theme_in_effect` has to advance. `|=` keeps
    // an earlier match when a second index differs.
    visit_tracks(event, theme_index, theme_in_effect,
                 [&](int32_t index) { is_found |= std::cmp_equal(index, track_index); });
    return is_found;
}

bool velmo_event_references_user_bus(const velmo_event& event, uint32_t index)
{
    // Compares the index without looking at the kind of bus.
    return velmo_event_is_ramp(event) && std::cmp_equal(event.bus, index);
}

bool velmo_event_references_bus_slot(const velmo_event& event, uint32_t bus_index, uint8_t slot)
{
    return velmo_event_references_user_bus(event, bus_index) && event.slot == slot;
}

bool velmo_event_references_track_group(const velmo_event& event, uint32_t index)
{
    return event.type == velmo_event_type_theme && std::cmp_equal(event.tracks, index);
}

bool velmo_event_references_generator(const velmo_mixer* mixer, const velmo_event& event, uint32_t index)
{
    const velmo_bus* bus = find_ramp_bus(mixer, event, velmo_bus_kind_generator);
    return bus && bus->generator_index == index;
}

void velmo_event_update_before_transition_preset_removal(velmo_event* event, uint32_t index)
{
    if (!velmo_event_is_ramp(*event))
        update_index_after_removal(event->preset, index);
}

void velmo_event_update_before_theme_removal(velmo_event* event, uint32_t index)
{
    if (velmo_event_sets_theme(*event))
        update_index_after_removal(event->theme, index);
}

void velmo_event_update_before_track_removal(velmo_event* event, uint32_t theme_index, uint32_t track_index,
                                             int32_t* theme_in_effect)
{
    // The lambda takes a reference, so it changes the event itself. The bus index of a ramp isn't
    // corrected here; that is done by `velmo_event_update_before_user_bus_removal`.
    visit_tracks(*event, theme_index, theme_in_effect,
                 [&](int32_t& index) { update_index_after_removal(index, track_index); });
}

void velmo_event_update_before_user_bus_removal(velmo_event* event, uint32_t index)
{
    if (velmo_event_is_ramp(*event))
        update_index_after_removal(event->bus, index);
}

void velmo_event_update_before_track_group_removal(velmo_event* event, uint32_t index)
{
    if (event->type == velmo_event_type_theme)
        update_index_after_removal(event->tracks, index);
}
