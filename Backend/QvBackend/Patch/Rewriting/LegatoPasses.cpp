// Adds recorded legato transitions to an SFZ patch. A transition replaces the old note and plays for a while. Then it
// fades out, while the new note fades in. If there is no transition for a note, the note plays as it does without
// legato.

#include "QvBackend/Patch/Rewriting/Axis.h"
#include "QvBackend/Patch/Rewriting/Passes.h"

#include <cmath>
#include <map>
#include <set>

namespace Sampler::Rewriting
{
namespace
{

/// The group number of all transitions. It's unlikely that SFZ files use this number for their own groups.
constexpr double legatoGroup = 0x4C454700;
/// How long it takes until the old note has faded out and the transition has faded in.
constexpr double transitionFadeSeconds = 0.05;

/// A combination of speed and velocity for which there is a legato transition.
struct Zone
{
    int number;
    std::shared_ptr<QvPatchLegatoZoneTypeFeature> feature;
    Range velocities;
    /// The shortest and the longest time since the previous note, in seconds. If a value is empty, there is no limit.
    std::optional<float> shortest, longest;
};

/// A dynamic layer of the patch's notes. If the patch has several variations, such as bow directions, each variation
/// has its own layers.
struct Layer
{
    Range variation;
    Range range;
    Placement placement;
    float loudness;
    /// The position among the layers of this variation, from 0 for the softest to 1 for the loudest.
    double height;

    void extendTo(const Layer& next)
    {
        range.high = next.range.high;
        placement.condition.high = next.placement.condition.high;
        placement.fadeOut = next.placement.fadeOut;
    }
};

/// While one sound fades out with the given slope, another one fades in. Returns the slope that the fade-in needs, so
/// that the total power stays constant. As in SFZ files, the slope of a fade is its level after half of the time, from
/// 0 to 1.
double getConstantPowerSlope(double slope)
{
    return std::sqrt(1 - std::pow(std::clamp(slope, 0.0, 1.0), 2));
}

/// Sets the velocities of the legato zone. `number` is the number of a velocity zone, or 0 for all velocities. Velocity
/// zone 1 begins at velocity 0, even if its `fromValue` is higher. Returns false if there is no velocity zone with this
/// number.
bool findVelocities(Zone& zone, std::size_t number, const QvPatchValues& values)
{
    const auto all = values.legatoVelocityZones.snapshot();
    if (number > all.size())
        return false;
    if (number > 1)
        zone.velocities.low = all[number - 1]->fromValue.get();
    if (number > 0 && number < all.size())
        zone.velocities.high = std::max(all[number]->fromValue.get(), 0) - 1;
    return true;
}

bool findTimes(Zone& zone, std::size_t number, const QvPatchValues& values)
{
    const auto all = values.legatoSpeedZones.snapshot();
    if (number > all.size())
        return false;
    // In the engine, a range includes both ends. So end this zone just before the next one begins. Otherwise, a note
    // could be in both.
    if (number > 1)
        zone.longest = std::nextafter(all[number - 2]->fromValue.get() / 1000, 0.0f);
    if (number > 0 && number < all.size())
        zone.shortest = all[number - 1]->fromValue.get() / 1000;
    return true;
}

std::vector<Zone> findZones(const QvPatchValues& values)
{
    std::vector<Zone> zones;
    std::set<std::pair<int, int>> cells;
    for (const auto& cell : values.legatoZones.snapshot())
    {
        const int type = cell->zoneTypeId.get();
        const int speed = std::max(cell->speedZone.get(), 0);
        const int velocity = std::max(cell->velocityZone.get(), 0);
        Zone zone{.number = static_cast<int>(zones.size()) + 1,
                  .feature = values.legatoZoneTypeFeatures.find([&](const auto& one) { return one.id.equals(type); })};
        if (cells.insert({speed, velocity}).second && type != -1 && zone.feature &&
            findVelocities(zone, velocity, values) && findTimes(zone, speed, values))
            zones.push_back(zone);
    }
    return zones;
}

std::vector<Layer> findNoteLayers(const Regions& regions, const QvPatchValues& values)
{
    const Axis axis = Axis::ofDefinedDynamics(values);
    const auto described = values.dynamicLayers.snapshot();
    std::vector<Layer> layers;
    for (const Range variation : findVariations(regions))
    {
        const auto ranges = findLayers(regions, RegionKind::Note, variation);
        for (std::size_t i = 0; i < ranges.size(); ++i)
        {
            const auto isMember = [&](const Region& region)
            { return region.kind == RegionKind::Note && region.variation == variation && region.layer == ranges[i]; };
            layers.push_back({variation, ranges[i], axis.read(*std::ranges::find_if(regions, isMember)),
                              i < described.size() ? described[i]->loudness.get() : 0.0f, (i + 0.5) / ranges.size()});
        }
    }
    return layers;
}

/// Finds the transitions that fit a dynamic layer of the notes. Returns the index of the transition layer whose
/// loudness is most similar to that of `layer`. If the loudness is unknown, or if two transition layers are equally
/// similar, the order decides: the softest transitions fit the softest notes, and so on.
std::size_t matchLayer(const Layer& layer, const QvPatchLegatoZoneTypeFeature& feature, std::size_t count)
{
    const auto described = feature.dynamicLayers.snapshot();
    const bool isKnown = layer.loudness > 0 && described.size() >= count &&
                         std::ranges::all_of(described, [](const auto& one) { return one->loudness.get() > 0; });
    const auto distance = [&](std::size_t i)
    {
        return std::pair(isKnown ? std::abs(described[i]->loudness.get() - layer.loudness) : 0.0f,
                         std::abs((i + 0.5) / count - layer.height));
    };

    std::size_t nearest = 0;
    for (std::size_t i = 1; i < count; ++i)
        if (distance(i) < distance(nearest))
            nearest = i;
    return nearest;
}

Region copyIntoZone(const Region& original, const Zone& zone)
{
    Region copy = original.copy();
    copy.legatoZone = zone.number;
    copy.legatoVelocities = zone.velocities;
    if (zone.shortest)
        copy.set(velmo_sfz_op_last_note_lotime, *zone.shortest);
    if (zone.longest)
        copy.set(velmo_sfz_op_last_note_hitime, *zone.longest);
    return copy;
}

void fadeOutForTransitions(Region& region)
{
    region.set(velmo_sfz_op_off_by, legatoGroup);
    region.setUnlessGiven(velmo_sfz_op_off_release, transitionFadeSeconds);
}

/// Loads the transitions from an SFZ file. Afterwards, addTransitions() copies them for each zone and each layer of the
/// patch.
Regions importTransitions(velmo_sfz_patch& patch, const std::string& path, const QvPatchLegatoZoneTypeFeature& feature,
                          const QvPatchValues& values)
{
    Regions transitions = path.empty() ? Regions() : importRegions(patch, path);
    dropIf(transitions, [](const Region& region) { return region.kind != RegionKind::Transition; });
    detectLayers(transitions, values);
    for (Region& region : transitions)
    {
        fadeOutForTransitions(region);
        region.set(velmo_sfz_op_group, legatoGroup);
        region.setUnlessGiven(velmo_sfz_op_amp_fade_in, transitionFadeSeconds);
        region.setUnlessGiven(velmo_sfz_op_amp_fade_in_slope, getConstantPowerSlope(0.5));
        region.set(velmo_sfz_op_ampeg_hold, feature.hold.get() / 1000.0);
        region.set(velmo_sfz_op_ampeg_decay, feature.decay.get() / 1000.0);
        region.set(velmo_sfz_op_ampeg_decay_slope, feature.decaySlope.get());
        region.set(velmo_sfz_op_ampeg_sustain, 0);
        region.add(velmo_sfz_op_volume, values.articulationLegatoVolume.get());
    }
    return transitions;
}

/// Returns the layers of the patch that use this transition. Neighbouring layers are combined into one. Otherwise, each
/// of them would play its own copy of the transition, and both together would be too loud.
std::vector<Layer> findServedLayers(const Region& transition, const std::vector<Layer>& layers,
                                    const std::vector<Range>& matches)
{
    const auto serves = [&](std::size_t i) { return transition.layer.contains(matches[i]); };
    std::vector<Layer> served;
    for (std::size_t i = 0; i < layers.size(); ++i)
    {
        if (serves(i) && i > 0 && serves(i - 1) && layers[i - 1].variation == layers[i].variation)
            served.back().extendTo(layers[i]);
        else if (serves(i))
            served.push_back(layers[i]);
    }
    return served;
}

/// Adds copies of the transitions for each layer of the patch. They play at the same dynamics as the notes of the
/// layer.
void addTransitions(const Regions& transitions, const Zone& zone, const std::vector<Layer>& layers, const Axis& axis,
                    Regions& added)
{
    const auto ranges = findLayers(transitions, RegionKind::Transition, std::nullopt);
    if (ranges.empty())
        return;
    std::vector<Range> matches;
    for (const Layer& layer : layers)
        matches.push_back(ranges[matchLayer(layer, *zone.feature, ranges.size())]);

    for (const Region& original : transitions)
    {
        for (const Layer& layer : findServedLayers(original, layers, matches))
        {
            if (original.variation.cutTo(layer.variation).isEmpty())
                continue;
            Region& copy = added.emplace_back(copyIntoZone(original, zone));
            axis.write(copy, layer.placement);
            copy.limit(variations, layer.variation);
            copy.variation = layer.variation;
            copy.layer = layer.range;
        }
    }
}

Region makeFollowingNote(const Region& note, const Zone& zone, const QvPatchValues& values)
{
    Region copy = copyIntoZone(note, zone);
    copy.setTransitionRule(velmo_sfz_transition_rule::only_with);
    copy.set(velmo_sfz_op_ampeg_delay, zone.feature->hold.get() / 1000.0);
    copy.set(velmo_sfz_op_ampeg_attack, zone.feature->decay.get() / 1000.0);
    copy.set(velmo_sfz_op_ampeg_attack_slope, getConstantPowerSlope(zone.feature->decaySlope.get()));
    copy.add(velmo_sfz_op_offset, values.articulationLegatoSecondLongNoteStartOffset.get());
    return copy;
}

void scaleReleaseToNoteLevel(Region& release, const QvPatchValues& values)
{
    release.setUnlessGiven(velmo_sfz_op_volume_audible_scaling, 1);
    release.add(velmo_sfz_op_volume, values.articulationLegatoReleaseVolume.get());
}

} // namespace

void addLegato(Regions& regions, const QvPatchValues& values, velmo_sfz_patch& patch, const FeatureFiles& featureFiles)
{
    const auto zones = values.articulationLegato.get() ? findZones(values) : std::vector<Zone>();
    if (zones.empty())
        return;

    Regions added;
    const auto layers = findNoteLayers(regions, values);
    std::map<const void*, Regions> transitionsByFeature;
    for (const Zone& zone : zones)
    {
        const auto [entry, isNew] = transitionsByFeature.try_emplace(zone.feature.get());
        if (isNew)
            entry->second = importTransitions(patch, featureFiles(zone.feature->id.get()), *zone.feature, values);
        addTransitions(entry->second, zone, layers, Axis::ofDefinedDynamics(values), added);
    }
    for (const auto& [feature, transitions] : transitionsByFeature)
        std::ranges::for_each(transitions, &Region::drop);

    for (Region& region : regions)
    {
        if (region.kind == RegionKind::Release)
            scaleReleaseToNoteLevel(region, values);
        if (region.kind != RegionKind::Note)
            continue;
        fadeOutForTransitions(region);
        region.setTransitionRule(velmo_sfz_transition_rule::only_without);
        for (const Zone& zone : zones)
            added.push_back(makeFollowingNote(region, zone, values));
    }
    append(regions, added);
}

void limitToLegatoVelocities(Regions& regions, const QvPatchValues&)
{
    const auto isOutsideZone = [](const Region& region)
    { return region.legatoZone != 0 && region.getRange(velocities).cutTo(region.legatoVelocities).isEmpty(); };
    dropIf(regions, isOutsideZone);
    for (Region& region : regions)
        region.limit(velocities, region.legatoVelocities);
}

} // namespace Sampler::Rewriting
