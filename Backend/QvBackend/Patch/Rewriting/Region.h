// The regions of a patch that doesn't play yet, as the rewrite passes see them.

#pragma once

#include "velmo_sfz_editing.h"

#include <algorithm>
#include <compare>
#include <optional>
#include <string>
#include <vector>

namespace Sampler::Rewriting
{

/// Keys, velocities or controller values, with both ends.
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

/// The two opcodes that make a range, and what they are when not set.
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
/// Always controller 4: the instrument translates its own variation controller.
constexpr RangeOpcodes variations = controllerValues(4);

enum class RegionKind
{
    Note,
    Transition,
    Release
};

/// A handle to one region, with what the passes tell each other about it. Reading sees the group's values too; writing
/// never touches the group. Edits throw the engine's error when memory runs out.
class Region
{
public:
    Region(velmo_sfz_patch& owner, std::uint32_t sectionIndex);

    std::optional<double> find(Opcode opcode) const;
    double get(Opcode opcode, double unset = 0.0) const { return find(opcode).value_or(unset); }
    Range getRange(const RangeOpcodes& opcodes) const;
    /// Null without a sample. The same file of the same patch text has the same address in every redeploy.
    const char* getSamplePath() const;

    /// The value is brought into the opcode's range. One that isn't a finite number changes nothing.
    void set(Opcode opcode, double value);
    void setUnlessGiven(Opcode opcode, double value);
    void add(Opcode opcode, double amount);
    void setRange(const RangeOpcodes& opcodes, Range range);
    /// Narrows a condition. A region with nothing left is silent but stays, so that its sample stays in memory.
    void limit(const RangeOpcodes& opcodes, Range range);
    void setTransitionRule(velmo_sfz_transition_rule rule);

    /// A new region of the patch with the same values.
    [[nodiscard]] Region copy() const;
    /// Takes the region out of the patch. The handle is of no use afterwards.
    void drop() const;

    RegionKind kind = RegionKind::Note;
    /// The values of controller 4 that choose it.
    Range variation;
    /// The dynamics for which it was recorded, without its crossfades.
    Range layer;
    /// Set if it plays at the softest dynamics: the range of the lowest layer.
    std::optional<Range> lowestLayer;
    /// For a transition and the note that follows it: the number of their legato zone, from 1, and its velocities.
    int legatoZone = 0;
    Range legatoVelocities;

private:
    velmo_sfz_section* getSection() const { return &velmo_sfz_patch_get_sections(patch)[section]; }

    velmo_sfz_patch* patch;
    std::uint32_t section;
};

using Regions = std::vector<Region>;

/// The regions from a section on.
Regions findRegions(velmo_sfz_patch& patch, std::uint32_t firstSection = 0);

/// Adds the regions of another file to the patch, which keeps the file for its redeploys. Throws the engine's error
/// for a file that is missing or damaged.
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
