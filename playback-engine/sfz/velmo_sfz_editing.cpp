#include "velmo_sfz_editing.h"

#include "sfz/velmo_sfz_opcode_table.h"
#include "sfz/velmo_sfz_patch.h"

#include <algorithm>
#include <cmath>

namespace
{

bool is_opcode(velmo_sfz_opcode_index opcode, int suffix)
{
    if (opcode >= velmo_sfz_opcode_count)
        return false;
    return velmo_sfz_opcode_takes_suffix(opcode) ? suffix >= 0 && suffix <= velmo_sfz_max_suffix
                                                 : suffix == velmo_sfz_no_suffix;
}

bool get_default(velmo_sfz_opcode_index opcode, double* value)
{
    if (opcode >= velmo_sfz_opcode_count)
        return false;
    const velmo_sfz_opcode_token& token = velmo_sfz_opcode_tokens[opcode];
    if (token.default_value < token.minimum || token.default_value > token.maximum)
        return false;
    *value = token.default_value;
    return true;
}

bool get_own_value(const velmo_sfz_patch* patch, const velmo_sfz_section* section, velmo_sfz_opcode_index opcode,
                   int suffix, double* value)
{
    const velmo_sfz_opcode* found =
        velmo_sfz_find_opcode(velmo_sfz_section_get_opcodes(patch, section), opcode, suffix);
    if (found)
        *value = found->value;
    return found != nullptr;
}

velmo_sfz_section_list* begin_edit(velmo_sfz_patch* patch)
{
    patch->content.is_compiled = false;
    return &patch->content.sections;
}

} // namespace

std::span<velmo_sfz_section> velmo_sfz_patch_get_sections(velmo_sfz_patch* patch)
{
    return patch->content.sections.sections;
}

std::span<const velmo_sfz_opcode> velmo_sfz_section_get_opcodes(const velmo_sfz_patch* patch,
                                                                const velmo_sfz_section* section)
{
    return velmo_sfz_section_list_get_opcodes(&patch->content.sections, section);
}

bool velmo_sfz_section_get_opcode_value(const velmo_sfz_patch* patch, const velmo_sfz_section* section,
                                        velmo_sfz_opcode_index opcode, int suffix, double* value, bool search_section,
                                        bool search_group, bool use_default)
{
    const velmo_sfz_section* group = velmo_sfz_section_list_get_group(&patch->content.sections, section);
    return (search_section && get_own_value(patch, section, opcode, suffix, value)) ||
           (search_group && get_own_value(patch, group, opcode, suffix, value)) ||
           (use_default && get_default(opcode, value));
}

const char* velmo_sfz_patch_get_sample_path(const velmo_sfz_patch* patch, uint32_t sample)
{
    return sample < patch->content.samples.size ? patch->content.samples[sample].path : nullptr;
}

double velmo_sfz_patch_get_tuning_factor(const velmo_sfz_patch* patch)
{
    return patch->settings.tuning_factor;
}

velmo_result velmo_sfz_section_set_opcode(velmo_sfz_patch* patch, velmo_sfz_section* section,
                                          velmo_sfz_opcode_index opcode, int suffix, double value)
{
    if (!is_opcode(opcode, suffix) || !std::isfinite(value))
        return velmo_error_invalidinput;

    const velmo_sfz_opcode_token& token = velmo_sfz_opcode_tokens[opcode];
    if (token.type != velmo_sfz_datatype_real)
        value = std::round(value);
    if (opcode == velmo_sfz_op_sample && (value < 0 || value >= patch->content.samples.size))
        return velmo_error_invalidinput;

    const velmo_sfz_opcode entry = {std::clamp(value, token.minimum, token.maximum), opcode,
                                    static_cast<int16_t>(suffix)};
    return velmo_sfz_section_list_set_opcode(begin_edit(patch), section, entry) ? velmo_success
                                                                                : velmo_error_outofmemory;
}

void velmo_sfz_section_remove_opcode(velmo_sfz_patch* patch, velmo_sfz_section* section, velmo_sfz_opcode_index opcode,
                                     int suffix)
{
    velmo_sfz_section_list_remove_opcode(begin_edit(patch), section, opcode, suffix);
}

velmo_result velmo_sfz_patch_make_room_for_opcodes(velmo_sfz_patch* patch, uint8_t per_region)
{
    return velmo_sfz_section_list_make_room(&patch->content.sections, per_region) ? velmo_success
                                                                                  : velmo_error_outofmemory;
}

void velmo_sfz_section_set_transition_rule(velmo_sfz_patch* patch, velmo_sfz_section* region,
                                           velmo_sfz_transition_rule rule)
{
    begin_edit(patch);
    region->transition_rule = rule;
}

velmo_result velmo_sfz_patch_append_section(velmo_sfz_patch* patch, bool is_region, int32_t group, uint32_t* index)
{
    const std::span<velmo_sfz_section> sections = velmo_sfz_patch_get_sections(patch);
    if (group != velmo_sfz_no_group && (group < 0 || group >= std::ssize(sections) || sections[group].is_region))
        return velmo_error_invalidinput;
    if (!velmo_sfz_section_list_append(begin_edit(patch), is_region, group))
        return velmo_error_outofmemory;
    if (index)
        *index = static_cast<uint32_t>(sections.size());
    return velmo_success;
}

velmo_result velmo_sfz_patch_copy_section(velmo_sfz_patch* patch, uint32_t original, uint32_t* index)
{
    velmo_sfz_section_list* list = &patch->content.sections;
    if (original >= list->sections.size)
        return velmo_error_invalidinput;

    const velmo_sfz_section model = list->sections[original];
    if (const velmo_result result = velmo_sfz_patch_append_section(patch, model.is_region, model.group, index))
        return result;
    velmo_vector_back(&list->sections)->transition_rule = model.transition_rule;
    if (velmo_sfz_section_list_copy_opcodes(list, velmo_vector_back(&list->sections), &model))
        return velmo_success;
    velmo_vector_pop_back(&list->sections);
    return velmo_error_outofmemory;
}

void velmo_sfz_patch_drop_region(velmo_sfz_patch* patch, velmo_sfz_section* region)
{
    if (!region->is_region)
        return;
    begin_edit(patch);
    *region = {.first_opcode = region->first_opcode, .group = velmo_sfz_no_group, .is_region = false};
}
