// Changes the SFZ opcodes of a patch to apply the settings that decide which keys can be played.

#include "QvBackend/Patch/Rewriting/Passes.h"

namespace Sampler::Rewriting
{
namespace
{

int getTransposition(const QvPatchValues& values)
{
    return std::clamp(values.articulationTransposition.get(), -128, 128);
}

Range findPlayedKeys(const Regions& regions)
{
    Range played{127, 0};
    for (const Region& region : regions)
        if (const Range own = region.getRange(keys); region.kind == RegionKind::Note && !own.isEmpty())
            played = {std::min(played.low, own.low), std::max(played.high, own.high)};
    return played;
}

void dropRegionsWithoutKeys(Regions& regions)
{
    dropIf(regions, [](const Region& region) { return region.getRange(keys).isEmpty(); });
}

/// Sets the key range of each region to the result of `newKeys`. Removes regions that have no keys left.
template <typename NewKeys>
void moveKeys(Regions& regions, NewKeys newKeys)
{
    for (Region& region : regions)
        if (const Range own = region.getRange(keys); !own.isEmpty())
            region.setRange(keys, newKeys(region, own).cutTo({}));
    dropRegionsWithoutKeys(regions);
}

/// Call this after the key range of the region has been shifted. Shifts the other opcodes that refer to keys.
void shiftKeyOpcodes(Region& region, int shift)
{
    const double centre = region.get(velmo_sfz_op_pitch_keycenter, 60) + shift;
    region.set(velmo_sfz_op_pitch_keycenter, centre);
    if (const double beyond = centre - std::clamp(centre, -127.0, 127.0); beyond != 0)
        region.add(velmo_sfz_op_tune, -beyond * region.get(velmo_sfz_op_pitch_keytrack, 100));

    for (const auto& [tracking, trackingCentre] : {std::pair(velmo_sfz_op_amp_keytrack, velmo_sfz_op_amp_keycenter),
                                                   std::pair(velmo_sfz_op_fil_keytrack, velmo_sfz_op_fil_keycenter)})
        if (region.find(tracking))
            region.set(trackingCentre, region.get(trackingCentre, 60) + shift);

    for (const auto edge :
         {velmo_sfz_op_xfin_lokey, velmo_sfz_op_xfin_hikey, velmo_sfz_op_xfout_lokey, velmo_sfz_op_xfout_hikey})
        if (const auto key = region.find(edge))
            region.set(edge, *key + shift);
}

} // namespace

void fitKeyRange(Regions& regions, const QvPatchValues& values)
{
    const Range wanted{values.articulationKeyRangeLow.get(), values.articulationKeyRangeHigh.get()};
    const bool movesLow = wanted.low != values.articulationDefinedKeyRangeLow.get();
    const bool movesHigh = wanted.high != values.articulationDefinedKeyRangeHigh.get();
    if (!movesLow && !movesHigh)
        return;

    const Range played = findPlayedKeys(regions);
    moveKeys(regions,
             [&](const Region& region, Range own)
             {
                 // If a region plays the lowest key of the articulation, stretch or shorten it, so that it begins at
                 // the new lowest key. Never stretch the other regions, but shorten them if necessary. Do the same at
                 // the highest key. A legato transition has two notes, so check both keys: `own` contains the key of
                 // the new note, and the old note is `interval` semitones below it.
                 const int interval = static_cast<int>(region.get(velmo_sfz_op_last_note_interval));
                 const bool isLowest = own.low - std::max(interval, 0) <= played.low;
                 const bool isHighest = own.high - std::min(interval, 0) >= played.high;
                 return Range{!movesLow ? own.low : (isLowest ? wanted.low : std::max(own.low, wanted.low)),
                              !movesHigh ? own.high : (isHighest ? wanted.high : std::min(own.high, wanted.high))};
             });
}

void transpose(Regions& regions, const QvPatchValues& values)
{
    const int shift = -getTransposition(values);
    if (shift == 0)
        return;
    moveKeys(regions, [&](const Region&, Range own) { return Range{own.low + shift, own.high + shift}; });
    for (Region& region : regions)
        shiftKeyOpcodes(region, shift);
}

void removeExcludedKeys(Regions& regions, const QvPatchValues& values)
{
    const auto exclusions = values.articulationKeyRangeExclusions.get();
    if (exclusions.none())
        return;

    const int transposition = getTransposition(values);
    const auto excluded = transposition > 0 ? exclusions >> transposition : exclusions << -transposition;
    const auto findFirst = [&](Range range, bool isExcluded)
    {
        int key = range.low;
        while (key <= range.high && excluded[key] != isExcluded)
            ++key;
        return key;
    };

    // If there are more keys above an excluded key, they get their own region. It's added at the end of the list, so
    // this loop checks it later.
    for (std::size_t index = 0; index < regions.size(); ++index)
    {
        const Range own = regions[index].getRange(keys);
        const int low = findFirst(own, false);
        const int end = findFirst({low, own.high}, true);
        if (end < own.high)
        {
            regions.push_back(regions[index].copy());
            regions.back().setRange(keys, {end + 1, own.high});
        }
        regions[index].setRange(keys, {low, end - 1});
    }
    dropRegionsWithoutKeys(regions);
}

} // namespace Sampler::Rewriting
