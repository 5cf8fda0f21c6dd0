// Reads and changes the regions of an SFZ patch before the patch plays.

#pragma once

#include "velmo_sfz_editing.h"

#include <algorithm>
#include <compare>
#include <optional>
#include <string>
#include <vector>

namespace Sampler::Rewriting
{

/// A range of keys, velocities or controller values. Both ends are included.
struct Range
{
    int low = 0;
    int high = 127;

    bool isEmpty() const { return high < low; }
    int middle() const { return (low + high) / 2; }
    bool contains(Range other) const { return low <= other.low && other.high <= high; }
    Range cutTo(Range other) const { return {std::max(low, other.low), std::min(high, other.high)}; }

    auto operator<=>(const Range&) const = default;
};

struct Opcode
{
    constexpr Opcode(velmo_sfz_opcode_index opcodeIndex, int controller = velmo_sfz_no_suffix)
        : index(opcodeIndex), suffix(controller)
    {
    }

    velmo_sfz_opcode_index index;
    int suffix;
};

/// The two opcodes that limit a range, and the values that they have if they aren't set.
struct RangeOpcodes
{
    Opcode low;
    Opcode high;
    Range unset{};
};

constexpr RangeOpcodes controllerValues(int controller)
{
    return {{velmo_sfz_op_on_locc, controller}, {velmo_sfz_op_on_hicc, controller}};
}

constexpr RangeOpcodes keys{velmo_sfz_op_lokey, velmo_sfz_op_hikey};
constexpr RangeOpcodes velocities{velmo_sfz_op_lovel, velmo_sfz_op_hivel};
/// Always controller 4. If the instrument uses another controller for its variations, the player translates it.
constexpr RangeOpcodes variations = controllerValues(4);

enum class RegionKind
{
    Note,
    Transition,
    Release
};

/// Refers to one region of a patch, and stores some additional information that the functions in Passes.h need. If an
/// opcode isn't set in the region, the value of its group is returned. Changes only affect the region, and never the
/// group. If there isn't enough memory for a change, an EngineError is thrown.
class Region
{
public:
    Region(velmo_sfz_patch& owner, std::uint32_t sectionIndex);

    std::optional<double> find(Opcode opcode) const;
    double get(Opcode opcode, double unset = 0.0) const { return find(opcode).value_or(unset); }
    Range getRange(const RangeOpcodes& opcodes) const;
    /// Returns null if the region has no sample. A sample's path stays at the same address when the patch is
    /// redeployed. So if the pointer is different after a redeploy, the region plays another sample.
    const char* getSamplePath() const;

    /// Limits the value to the range of the opcode. Ignores NaN and infinite values.
    void set(Opcode opcode, double value);
    void setUnlessGiven(Opcode opcode, double value);
    void add(Opcode opcode, double amount);
    void setRange(const RangeOpcodes& opcodes, Range range);
    /// Reduces the range in the opcodes to the part that is also in `range`. If nothing is left, the region is silent,
    /// but isn't removed, so that its sample stays in memory.
    void limit(const RangeOpcodes& opcodes, Range range);
    void setTransitionRule(velmo_sfz_transition_rule rule);

    /// Adds a copy of the region to the patch.
    [[nodiscard]] Region copy() const;
    /// Removes the region from the patch. Don't use this object any more after that.
    void drop() const;

    RegionKind kind = RegionKind::Note;
    /// The region plays if controller 4 has one of these values.
    Range variation;
    /// The range of velocities or controller values that belongs to the region. Usually, this is the range of one
    /// dynamic layer, but a region can also belong to several layers. If a layer fades into its neighbours, its range
    /// only includes half of each crossfade.
    Range layer;
    /// If the region belongs to the softest dynamic layer, this is the range of that layer. Otherwise, it's empty.
    std::optional<Range> lowestLayer;
    /// The number of the region's legato zone, beginning with 1, and the velocities of this zone. Only legato
    /// transitions and the notes that follow them belong to a legato zone.
    int legatoZone = 0;
    Range legatoVelocities;

private:
    velmo_sfz_section* getSection() const { return &velmo_sfz_patch_get_sections(patch)[section]; }

    velmo_sfz_patch* patch;
    std::uint32_t section;
};

using Regions = std::vector<Region>;

/// Returns the regions of the patch, beginning with the section `firstSection`.
Regions findRegions(velmo_sfz_patch& patch, std::uint32_t firstSection = 0);

/// Adds the regions of another SFZ file to the patch. The patch keeps the file in memory, so a redeploy doesn't have to
/// read it again. Throws an EngineError if the file is missing or damaged.
Regions importRegions(velmo_sfz_patch& patch, const std::string& path);

template <typename Predicate>
void dropIf(Regions& regions, Predicate isUnwanted)
{
    std::erase_if(regions,
                  [&](const Region& region)
                  {
                      const bool goes = isUnwanted(region);
                      if (goes)
                          region.drop();
                      return goes;
                  });
}

inline void append(Regions& regions, const Regions& more)
{
    regions.insert(regions.end(), more.begin(), more.end());
}

} // namespace Sampler::Rewriting
