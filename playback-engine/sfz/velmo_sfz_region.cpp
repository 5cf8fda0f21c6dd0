#include "sfz/velmo_sfz_region.h"

#include "sfz/velmo_sfz_controllers.h"
#include "sfz/velmo_sfz_opcode_table.h"

#include <algorithm>
#include <type_traits>

namespace
{

constexpr uint32_t no_sample = UINT32_MAX;

/// A region that is being built. It begins with the default values. Then the opcodes of the group are applied, and
/// finally the opcodes of the region itself.
struct draft
{
    velmo_sfz_region region;
    int8_t hikey_if_set;
    int8_t pitch_keycenter_if_set;
    float audible_scaling;
    float audible_scaling_attack;
    float audible_analysis_attack;
    float audible_analysis_release;
};

void apply(draft* target, velmo_sfz_opcode_index opcode, double value)
{
    const auto store = [value]<typename Field>(Field& field)
    {
        if constexpr (std::is_floating_point_v<Field>)
            field = static_cast<Field>(value);
        else
            field = static_cast<Field>(static_cast<int64_t>(value));
    };

    velmo_sfz_region& region = target->region;
    switch (opcode)
    {
    case velmo_sfz_op_sample: return store(region.sample);
    case velmo_sfz_op_trigger: return store(region.trigger);
    case velmo_sfz_op_lochan: return store(region.channels.low);
    case velmo_sfz_op_hichan: return store(region.channels.high);
    case velmo_sfz_op_lokey: return store(region.keys.low);
    case velmo_sfz_op_hikey: store(target->hikey_if_set); return store(region.keys.high);
    case velmo_sfz_op_pitch_keycenter: return store(target->pitch_keycenter_if_set);
    case velmo_sfz_op_lovel: return store(region.velocities.low);
    case velmo_sfz_op_hivel: return store(region.velocities.high);
    case velmo_sfz_op_lochanaft: return store(region.channel_aftertouch.low);
    case velmo_sfz_op_hichanaft: return store(region.channel_aftertouch.high);
    case velmo_sfz_op_lopolyaft: return store(region.poly_aftertouch.low);
    case velmo_sfz_op_hipolyaft: return store(region.poly_aftertouch.high);
    case velmo_sfz_op_seq_length: return store(region.seq_length);
    case velmo_sfz_op_seq_position: return store(region.seq_position);
    case velmo_sfz_op_lobend: return store(region.bend.low);
    case velmo_sfz_op_hibend: return store(region.bend.high);
    case velmo_sfz_op_lorand: return store(region.random.low);
    case velmo_sfz_op_hirand: return store(region.random.high);
    case velmo_sfz_op_lobpm: return store(region.bpm.low);
    case velmo_sfz_op_hibpm: return store(region.bpm.high);
    case velmo_sfz_op_sw_lokey: return store(region.switch_keys.low);
    case velmo_sfz_op_sw_hikey: return store(region.switch_keys.high);
    case velmo_sfz_op_sw_last: return store(region.sw_last);
    case velmo_sfz_op_sw_down: return store(region.sw_down);
    case velmo_sfz_op_sw_up: return store(region.sw_up);
    case velmo_sfz_op_sw_previous: return store(region.sw_previous);
    case velmo_sfz_op_sw_vel: return store(region.sw_vel);
    case velmo_sfz_op_last_note_interval: return store(region.last_note_interval);
    case velmo_sfz_op_last_note_lotime: return store(region.last_note_time.low);
    case velmo_sfz_op_last_note_hitime: return store(region.last_note_time.high);
    case velmo_sfz_op_last_same_note_lotime: return store(region.last_same_note_time.low);
    case velmo_sfz_op_last_same_note_hitime: return store(region.last_same_note_time.high);
    case velmo_sfz_op_volume_audible_scaling: return store(target->audible_scaling);
    case velmo_sfz_op_volume_audible_scaling_attack: return store(target->audible_scaling_attack);
    case velmo_sfz_op_volume_audible_scaling_analysis_attack: return store(target->audible_analysis_attack);
    case velmo_sfz_op_volume_audible_scaling_analysis_release: return store(target->audible_analysis_release);
    default: return;
    }
}

draft with_opcodes(draft base, std::span<const velmo_sfz_opcode> opcodes)
{
    for (const velmo_sfz_opcode& opcode : opcodes)
        apply(&base, opcode.index, opcode.value);
    return base;
}

draft make_default_draft()
{
    draft defaults{};
    for (uint16_t index = 0; index < velmo_sfz_opcode_count; ++index)
        apply(&defaults, static_cast<velmo_sfz_opcode_index>(index), velmo_sfz_opcode_defaults[index]);
    defaults.region.sample = no_sample;
    defaults.hikey_if_set = defaults.pitch_keycenter_if_set = velmo_sfz_no_key;
    return defaults;
}

/// Finds the controller conditions of the region, which are set by `on_loccN` and `on_hiccN`. Appends them to
/// `table->controller_conditions`. All conditions of a region must lie next to each other in this array. So finish one
/// region before you add the conditions of the next one.
bool add_controller_conditions(velmo_sfz_region_table* table, velmo_sfz_region* region,
                               std::span<const velmo_sfz_opcode> opcodes)
{
    auto* conditions = &table->controller_conditions;
    for (const velmo_sfz_opcode& opcode : opcodes)
    {
        if (opcode.index != velmo_sfz_op_on_locc && opcode.index != velmo_sfz_op_on_hicc)
            continue;

        const auto controller = static_cast<uint8_t>(opcode.suffix);
        auto* condition = std::ranges::find(conditions->begin() + region->first_controller_condition, conditions->end(),
                                            controller, &velmo_sfz_controller_condition::controller);
        if (condition == conditions->end())
        {
            condition = velmo_vector_append(conditions, {controller, {0, 127}});
            if (!condition)
                return false;
            ++region->controller_condition_count;
        }

        // If the value is -1, there is no limit.
        if (opcode.index == velmo_sfz_op_on_locc)
            condition->values.low = opcode.value < 0 ? 0 : static_cast<uint8_t>(opcode.value);
        else
            condition->values.high = opcode.value < 0 ? 127 : static_cast<uint8_t>(opcode.value);
    }
    return true;
}

void add_choosing_controllers(velmo_sfz_region_table* table, const velmo_sfz_region& region)
{
    if (velmo_sfz_region_is_release(region))
        return;
    for (const velmo_sfz_controller_condition& condition :
         velmo_sfz_region_table_get_controller_conditions(table, &region))
        if ((condition.values.low > 0 || condition.values.high < 127) && !velmo_midi_is_pedal(condition.controller))
            table->region_selecting_controllers.set(condition.controller);
}

void add_to_summary(velmo_sfz_region_table* table, const draft& compiled)
{
    const velmo_sfz_region& region = compiled.region;
    table->has_transitions |= velmo_sfz_region_is_transition(region);
    table->has_sequence_length[region.seq_length] = true;
    table->greatest_sequence_length = std::max(table->greatest_sequence_length, region.seq_length);

    if (region.sw_last != velmo_sfz_no_key)
        table->switch_keys = {std::min(table->switch_keys.low, region.switch_keys.low),
                              std::max(table->switch_keys.high, region.switch_keys.high)};

    // Another patch can follow the level of a legato transition in this patch. So store how to measure the level even
    // if `follows_audible_level` stays false.
    if (!table->follows_audible_level)
    {
        table->follows_audible_level = compiled.audible_scaling > 0 || compiled.audible_scaling_attack > 0;
        table->audible_analysis_attack = compiled.audible_analysis_attack;
        table->audible_analysis_release = compiled.audible_analysis_release;
    }
}

bool add_region(velmo_sfz_region_table* table, const velmo_sfz_section_list* list, const velmo_sfz_section* section,
                const draft& compiled)
{
    velmo_sfz_region* region = velmo_vector_append(&table->regions, compiled.region);
    if (!region)
        return false;
    add_to_summary(table, compiled);

    region->section = static_cast<uint32_t>(section - list->sections.data);
    region->transition_rule = section->transition_rule;
    region->first_controller_condition = table->controller_conditions.size;
    const velmo_sfz_section* group = velmo_sfz_section_list_get_group(list, section);
    if (!add_controller_conditions(table, region, velmo_sfz_section_list_get_opcodes(list, group)) ||
        !add_controller_conditions(table, region, velmo_sfz_section_list_get_opcodes(list, section)))
        return false;
    add_choosing_controllers(table, *region);
    return true;
}

void refresh_cached_fields(velmo_sfz_section* section, const draft& compiled)
{
    section->hikey = compiled.hikey_if_set;
    section->pitch_keycenter = compiled.pitch_keycenter_if_set;
    section->trigger = compiled.region.trigger;
    section->last_note_interval = compiled.region.last_note_interval;
}

} // namespace

void velmo_sfz_region_table_initialize(velmo_sfz_region_table* table, const velmo_memory_functions* memory)
{
    *table = {.greatest_sequence_length = 1, .switch_keys = {127, 0}};
    velmo_vector_initialize(&table->regions, memory);
    velmo_vector_initialize(&table->controller_conditions, memory);
    velmo_vector_initialize(&table->cell_starts, memory);
    velmo_vector_initialize(&table->cell_regions, memory);
}

void velmo_sfz_region_table_destroy(velmo_sfz_region_table* table)
{
    velmo_vector_destroy(&table->regions);
    velmo_vector_destroy(&table->controller_conditions);
    velmo_vector_destroy(&table->cell_starts);
    velmo_vector_destroy(&table->cell_regions);
}

bool velmo_sfz_region_table_compile(velmo_sfz_region_table* table, velmo_sfz_section_list* list)
{
    if (!velmo_vector_reserve(&table->regions, std::ranges::count(list->sections, true, &velmo_sfz_section::is_region)))
        return false;

    const draft defaults = make_default_draft();
    const velmo_sfz_section* group = nullptr;
    draft inherited = defaults;
    for (velmo_sfz_section& section : list->sections)
    {
        if (!section.is_region)
            continue;
        if (const auto* own_group = velmo_sfz_section_list_get_group(list, &section); own_group != group)
        {
            group = own_group;
            inherited = with_opcodes(defaults, velmo_sfz_section_list_get_opcodes(list, group));
        }

        const draft compiled = with_opcodes(inherited, velmo_sfz_section_list_get_opcodes(list, &section));
        refresh_cached_fields(&section, compiled);
        if (compiled.region.sample != no_sample && !add_region(table, list, &section, compiled))
            return false;
    }
    return velmo_sfz_region_table_build_index(table);
}
