#include "sfz/velmo_sfz_sound.h"

#include "sfz/velmo_sfz_opcode_table.h"

#include <algorithm>
#include <cmath>

namespace
{

using opcode_span = std::span<const velmo_sfz_opcode>;

/// Returns the entry for which `matches` is true. If there is none, adds `fresh` to the array and returns the new
/// entry. Returns null if the array is full.
template <typename Entry, size_t capacity, typename Predicate>
Entry* find_or_add(Entry (&entries)[capacity], uint32_t* count, const Entry& fresh, Predicate matches)
{
    Entry* entry = std::find_if(entries, entries + *count, matches);
    if (entry == entries + capacity)
        return nullptr;
    if (entry == entries + *count)
        entries[(*count)++] = fresh;
    return entry;
}

void set_modulation(velmo_sfz_sound* sound, const velmo_sfz_opcode& opcode)
{
    const auto matches = [&](const velmo_sfz_modulation& other)
    { return other.opcode == opcode.index && other.controller == opcode.suffix; };
    const velmo_sfz_modulation fresh = {opcode.index, static_cast<uint8_t>(opcode.suffix)};
    if (velmo_sfz_modulation* modulation = find_or_add(sound->modulations, &sound->modulation_count, fresh, matches))
        modulation->amount = static_cast<float>(opcode.value);
}

void set_crossfade_edge(velmo_sfz_sound* sound, const velmo_sfz_opcode& opcode)
{
    const auto matches = [&](const velmo_sfz_controller_crossfade& other) { return other.controller == opcode.suffix; };
    const velmo_sfz_controller_crossfade fresh = {static_cast<uint8_t>(opcode.suffix), {0, 0}, {127, 127}};
    velmo_sfz_controller_crossfade* fade = find_or_add(sound->crossfades, &sound->crossfade_count, fresh, matches);
    if (!fade)
        return;

    const bool is_in = opcode.index == velmo_sfz_op_xfin_locc || opcode.index == velmo_sfz_op_xfin_hicc;
    const bool is_low = opcode.index == velmo_sfz_op_xfin_locc || opcode.index == velmo_sfz_op_xfout_locc;
    velmo_sfz_range<uint8_t>& edges = is_in ? fade->in : fade->out;
    (is_low ? edges.low : edges.high) = static_cast<uint8_t>(opcode.value);
}

void apply(velmo_sfz_sound* sound, const velmo_sfz_opcode& opcode)
{
    if (opcode.suffix == velmo_sfz_no_suffix)
    {
        sound->values[opcode.index] = opcode.value;
        return;
    }
    switch (opcode.index)
    {
    case velmo_sfz_op_on_locc:
    case velmo_sfz_op_on_hicc:
    case velmo_sfz_op_amp_velcurve_: return;
    case velmo_sfz_op_xfin_locc:
    case velmo_sfz_op_xfin_hicc:
    case velmo_sfz_op_xfout_locc:
    case velmo_sfz_op_xfout_hicc: return set_crossfade_edge(sound, opcode);
    default: return set_modulation(sound, opcode);
    }
}

/// Returns the gain for a velocity. The opcodes `amp_velcurve_N` set the gain for single velocities, and the gains
/// between them are interpolated. Without such opcodes, the gain is the square of (velocity / 127).
double read_velocity_curve(std::span<const opcode_span> layers, int velocity)
{
    velmo_sfz_opcode below = {.value = 0, .suffix = 0};
    velmo_sfz_opcode above = {.value = 1, .suffix = 127};
    bool has_points = false;
    for (const opcode_span opcodes : layers)
    {
        for (const velmo_sfz_opcode& point : opcodes)
        {
            if (point.index != velmo_sfz_op_amp_velcurve_)
                continue;
            has_points = true;
            if (point.suffix <= velocity && point.suffix >= below.suffix)
                below = point;
            if (point.suffix >= velocity && point.suffix <= above.suffix)
                above = point;
        }
    }

    if (!has_points)
        return velocity * velocity / (127.0 * 127.0);
    if (above.suffix == below.suffix)
        return below.value;
    return std::lerp(below.value, above.value, double(velocity - below.suffix) / (above.suffix - below.suffix));
}

} // namespace

void velmo_sfz_sound_initialize(velmo_sfz_sound* sound, const velmo_sfz_section_list* list,
                                const velmo_sfz_region* region, uint8_t velocity)
{
    std::ranges::copy(velmo_sfz_opcode_defaults, sound->values);
    sound->modulation_count = 0;
    sound->crossfade_count = 0;

    const velmo_sfz_section* section = &list->sections[region->section];
    const opcode_span layers[] = {
        velmo_sfz_section_list_get_opcodes(list, velmo_sfz_section_list_get_group(list, section)),
        velmo_sfz_section_list_get_opcodes(list, section)};
    for (const opcode_span opcodes : layers)
        for (const velmo_sfz_opcode& opcode : opcodes)
            apply(sound, opcode);

    // If only `xfin_loccN` or only `xfout_hiccN` is set, the region doesn't fade. It switches on or off at this value.
    for (velmo_sfz_controller_crossfade& fade : std::span(sound->crossfades, sound->crossfade_count))
    {
        fade.in.high = std::max(fade.in.high, fade.in.low);
        fade.out.low = std::min(fade.out.low, fade.out.high);
    }

    const double tracking = sound->values[velmo_sfz_op_amp_veltrack] / 100;
    const double curve = read_velocity_curve(layers, velocity);
    const double gain = std::lerp(1.0, tracking < 0 ? 1 - curve : curve, std::abs(tracking));
    sound->velocity_gain = static_cast<float>(std::max(gain, 0.0));
}
