#include "QvBackend/Patch/Rewriting/Region.h"

#include "ArchivePath.h"
#include "ModelingEngine.h"

#include <cmath>

namespace Sampler::Rewriting
{
namespace
{

RegionKind kindOf(const Region& region)
{
    const double trigger = region.get(velmo_sfz_op_trigger, velmo_sfz_trigger_attack);
    if (trigger == int{velmo_sfz_trigger_release} || trigger == int{velmo_sfz_trigger_release_key})
        return RegionKind::Release;
    return region.find(velmo_sfz_op_last_note_interval) ? RegionKind::Transition : RegionKind::Note;
}

} // namespace

Region::Region(velmo_sfz_patch& owner, std::uint32_t sectionIndex) : patch(&owner), section(sectionIndex)
{
    kind = kindOf(*this);
    variation = getRange(variations);
}

std::optional<double> Region::find(Opcode opcode) const
{
    double value = 0.0;
    if (velmo_sfz_section_get_opcode_value(patch, getSection(), opcode.index, opcode.suffix, &value, true, true, false))
        return value;
    return std::nullopt;
}

Range Region::getRange(const RangeOpcodes& opcodes) const
{
    Range range{static_cast<int>(get(opcodes.low, opcodes.unset.low)),
                static_cast<int>(get(opcodes.high, opcodes.unset.high))};
    // If the upper end of a controller's range is -1, the range has no limit. If the highest key is -1, no key plays
    // the region.
    if (range.high < 0 && opcodes.high.index == velmo_sfz_op_on_hicc)
        range.high = 127;
    range.low = std::max(range.low, 0);
    return range;
}

const char* Region::getSamplePath() const
{
    const auto sample = find(velmo_sfz_op_sample);
    return sample ? velmo_sfz_patch_get_sample_path(patch, static_cast<std::uint32_t>(*sample)) : nullptr;
}

void Region::set(Opcode opcode, double value)
{
    if (std::isfinite(value))
        throwEngineErrorOnFailure(velmo_sfz_section_set_opcode(patch, getSection(), opcode.index, opcode.suffix, value),
                                  "Error when setting an opcode.");
}

void Region::setUnlessGiven(Opcode opcode, double value)
{
    if (!find(opcode))
        set(opcode, value);
}

void Region::add(Opcode opcode, double amount)
{
    if (amount != 0.0)
        set(opcode, get(opcode) + amount);
}

void Region::setRange(const RangeOpcodes& opcodes, Range range)
{
    // The engine limits both values to the range from 0 to 127. An empty range such as 130 to 129 would then contain
    // the value 127, so use one that stays empty.
    if (range.isEmpty())
        range = {127, 0};
    const Range current = getRange(opcodes);
    if (range.low != current.low)
        set(opcodes.low, range.low);
    if (range.high != current.high)
        set(opcodes.high, range.high);
}

void Region::limit(const RangeOpcodes& opcodes, Range range)
{
    if (!range.contains({}))
        setRange(opcodes, getRange(opcodes).cutTo(range));
}

void Region::setTransitionRule(velmo_sfz_transition_rule rule)
{
    velmo_sfz_section_set_transition_rule(patch, getSection(), rule);
}

Region Region::copy() const
{
    Region twin = *this;
    throwEngineErrorOnFailure(velmo_sfz_patch_copy_section(patch, section, &twin.section),
                              "Error when copying a region.");
    return twin;
}

void Region::drop() const
{
    velmo_sfz_patch_drop_region(patch, getSection());
}

Regions findRegions(velmo_sfz_patch& patch, std::uint32_t firstSection)
{
    const auto sections = velmo_sfz_patch_get_sections(&patch);
    Regions regions;
    regions.reserve(sections.size() - firstSection);
    for (std::uint32_t index = firstSection; index < sections.size(); ++index)
        if (sections[index].is_region)
            regions.emplace_back(patch, index);
    return regions;
}

Regions importRegions(velmo_sfz_patch& patch, const std::string& path)
{
    velmo_sfz_parser_error error;
    std::uint32_t firstSection = 0;
    const auto enginePath = securefilesystem::hideBackslashes(path);
    if (const velmo_result result = velmo_sfz_patch_import_file(&patch, enginePath.c_str(), &error, &firstSection))
    {
        std::string message =
            "Error when loading a legato feature.\nFile: " + securefilesystem::showBackslashes(path) + ".\n";
        if (error.type != velmo_sfz_parser_error_none)
            message += getParserErrorMessage(error.type, error.line, error.character);
        throwEngineErrorOnFailure(result, message.c_str());
    }
    return findRegions(patch, firstSection);
}

} // namespace Sampler::Rewriting
