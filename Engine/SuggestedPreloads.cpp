#include "SuggestedPreloads.h"

#include "velmo_sfz_editing.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Sampler
{
namespace
{

/// All samples are assumed to have this rate, because their files would have to be opened to find out the real one.
constexpr double assumedSampleRate = 48000.0;

/// The minimum number of seconds to preload for a region with the opcode volume_audible_scaling.
constexpr double minSecondsWithAudibleScaling = 0.4;

struct Region
{
    const velmo_sfz_patch& patch;
    const velmo_sfz_section& section;

    /// Returns the value that is set for the region or, if there is none, for its group.
    std::optional<double> find(velmo_sfz_opcode_index opcode, bool orDefault = false) const
    {
        double value = 0.0;
        if (velmo_sfz_section_get_opcode_value(&patch, &section, opcode, -1, &value, true, true, orDefault))
            return value;
        return std::nullopt;
    }

    double valueOrDefault(velmo_sfz_opcode_index opcode) const { return find(opcode, true).value_or(0.0); }
};

/// Returns how many frames of the sample are needed for each rendered frame, if the region's highest key is played.
double highestSpeed(const Region& region, std::uint32_t sampleRate)
{
    const velmo_sfz_section& section = region.section;
    double cents = 100.0 * region.valueOrDefault(velmo_sfz_op_transpose) + region.valueOrDefault(velmo_sfz_op_tune);
    if (section.pitch_keycenter >= 0 && section.pitch_keycenter < section.hikey)
        cents += (section.hikey - section.pitch_keycenter) * region.valueOrDefault(velmo_sfz_op_pitch_keytrack);
    return assumedSampleRate / sampleRate * std::exp2(cents / 1200.0) /
           velmo_sfz_patch_get_tuning_factor(&region.patch);
}

void fillIn(PatchPreloadEntry& entry, const Region& region, const char* file, std::uint32_t sampleRate, double seconds)
{
    // The time since the last note decides where a note starts in the sample: anywhere between `offset` and `offset`
    // plus `offset_last_note_mod`.
    const double offset = region.find(velmo_sfz_op_offset).value_or(0.0);
    const double modified = offset + region.find(velmo_sfz_op_offset_last_note_mod).value_or(0.0);
    const auto [earliest, latest] = std::minmax({std::max(offset, 0.0), std::max(modified, 0.0)});
    const auto startFrame = static_cast<std::uint32_t>(static_cast<std::uint64_t>(earliest));

    if (region.find(velmo_sfz_op_volume_audible_scaling).value_or(0.0) > 0.0)
        seconds = std::max(seconds, minSecondsWithAudibleScaling);
    const double atOriginalSpeed = (latest - startFrame) / assumedSampleRate + seconds;

    entry.fileName = file;
    entry.startFrame = startFrame;
    entry.seconds = atOriginalSpeed * std::max(highestSpeed(region, sampleRate), 1.0);
    entry.trigger = region.section.trigger;
    entry.lastNoteInterval = region.section.last_note_interval;
}

} // namespace

std::size_t suggestPreloads(velmo_sfz_patch& patch, std::uint32_t sampleRate, double seconds, std::size_t& nextSection,
                            std::span<PatchPreloadEntry> entries)
{
    const auto sections = velmo_sfz_patch_get_sections(&patch);
    std::size_t count = 0;
    while (count < entries.size() && nextSection < sections.size())
    {
        const velmo_sfz_section& section = sections[nextSection++];
        const Region region{patch, section};
        const auto sample = section.is_region ? region.find(velmo_sfz_op_sample) : std::nullopt;
        if (!sample)
            continue;
        if (const char* const file = velmo_sfz_patch_get_sample_path(&patch, static_cast<std::uint32_t>(*sample)))
            fillIn(entries[count++], region, file, sampleRate, seconds);
    }
    return count;
}

} // namespace Sampler
