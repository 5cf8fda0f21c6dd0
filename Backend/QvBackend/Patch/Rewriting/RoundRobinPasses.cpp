// Changes the SFZ opcodes of a patch to apply the settings of the round robins, which are recordings of the same note
// that play in turn. The settings don't affect legato transitions, which have their own round robins.

#include "QvBackend/Patch/Rewriting/Passes.h"

#include <array>
#include <map>
#include <tuple>

namespace Sampler::Rewriting
{
namespace
{

constexpr int longestSequence = 100;

int lengthOf(const Region& region)
{
    return region.kind == RegionKind::Transition ? 1 : static_cast<int>(region.get(velmo_sfz_op_seq_length, 1));
}

int positionOf(const Region& region)
{
    return static_cast<int>(region.get(velmo_sfz_op_seq_position, 1));
}

/// Regions of the same family only differ in their keys and samples. They can borrow each other's samples as additional
/// round robins.
using Family = std::tuple<RegionKind, Range, Range, int, int>;
/// The regions of one family, grouped by their key ranges.
using KeyZones = std::map<Range, Regions>;

Family familyOf(const Region& region)
{
    return {region.kind, region.variation, region.layer, region.legatoZone, lengthOf(region)};
}

/// Returns false for legato transitions, and for regions that play all keys at the same pitch. Their samples can't be
/// retuned for another key.
bool canBeRetuned(const Region& region)
{
    return region.kind != RegionKind::Transition && region.get(velmo_sfz_op_pitch_keytrack, 100) != 0;
}

/// Lets `zone` also play the round robins of its neighbours: after its own, those of the next lower key range, and then
/// those of the next higher one. To do this, copies the neighbours' regions, and appends the copies to `borrowed`.
void addNeighborRoundRobins(KeyZones::iterator zone, KeyZones& zones, int length, Regions& borrowed)
{
    std::vector<const Regions*> lenders;
    if (zone != zones.begin() && std::prev(zone)->first.high + 1 == zone->first.low)
        lenders.push_back(&std::prev(zone)->second);
    if (const auto above = std::next(zone); above != zones.end() && above->first.low == zone->first.high + 1)
        lenders.push_back(&above->second);
    lenders.resize(std::min<std::size_t>(lenders.size(), longestSequence / length - 1));

    const auto newLength = static_cast<double>(length * (lenders.size() + 1));
    for (int stepsBefore = length; const Regions* lender : lenders)
    {
        for (const Region& original : *lender)
        {
            Region& copy = borrowed.emplace_back(original.copy());
            copy.setRange(keys, zone->first);
            copy.set(velmo_sfz_op_seq_position, stepsBefore + positionOf(original));
            copy.set(velmo_sfz_op_seq_length, newLength);
        }
        stepsBefore += length;
    }
    for (Region& own : zone->second)
        own.set(velmo_sfz_op_seq_length, newLength);
}

} // namespace

void removeDisabledRoundRobins(Regions& regions, const QvPatchValues& values)
{
    // `enabledUpTo[n]` is the number of enabled round robins among the first n.
    const auto roundRobins = values.roundRobins.snapshot();
    std::array<int, longestSequence + 1> enabledUpTo{};
    for (std::size_t i = 0; i < longestSequence; ++i)
        enabledUpTo[i + 1] = enabledUpTo[i] + (i >= roundRobins.size() || roundRobins[i]->enabled.get() ? 1 : 0);
    if (enabledUpTo.back() == longestSequence)
        return;

    // If all round robins of a sequence are disabled, keep the first one. Otherwise, the notes would be silent.
    const auto isLeftOut = [&](const Region& region)
    {
        const int length = lengthOf(region);
        const int position = positionOf(region);
        if (length == 1)
            return false;
        return enabledUpTo[length] == 0 ? position != 1 : enabledUpTo[position] == enabledUpTo[position - 1];
    };
    dropIf(regions, isLeftOut);

    for (Region& region : regions)
    {
        if (const int length = lengthOf(region); length > 1)
        {
            region.set(velmo_sfz_op_seq_position, std::max(enabledUpTo[positionOf(region)], 1));
            region.set(velmo_sfz_op_seq_length, std::max(enabledUpTo[length], 1));
        }
    }
}

void borrowNeighborRoundRobins(Regions& regions, const QvPatchValues& values)
{
    if (!values.articulationNeighborRoundRobin.get())
        return;
    std::map<Family, KeyZones> families;
    for (const Region& region : regions)
        if (canBeRetuned(region))
            families[familyOf(region)][region.getRange(keys)].push_back(region);

    for (auto& [family, zones] : families)
    {
        const int length = lengthOf(zones.begin()->second.front());
        for (auto zone = zones.begin(); zone != zones.end(); ++zone)
            addNeighborRoundRobins(zone, zones, length, regions);
    }
}

} // namespace Sampler::Rewriting
