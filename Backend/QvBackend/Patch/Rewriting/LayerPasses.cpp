// Changes the SFZ opcodes of a patch, so that each dynamic layer plays at the right velocities, or at the right
// positions of the modulation wheel.

#include "QvBackend/Patch/Rewriting/Axis.h"
#include "QvBackend/Patch/Rewriting/Passes.h"

#include <cmath>
#include <map>
#include <set>

namespace Sampler::Rewriting
{
namespace
{

/// The range of a dynamic layer. `source` is the index of the layer whose samples play in this range. Usually, this is
/// the layer itself. If the user has disabled it, its nearest enabled neighbour plays instead.
struct Slot
{
    Range range;
    std::size_t source;
    double gain = 1.0;
};
using Slots = std::vector<Slot>;

/// If a layer also plays in the ranges of disabled layers, it may need a different gain in each range. Its regions are
/// then copied. This describes one of the copies: the first and the last slot in which it plays, and its gain.
struct Piece
{
    std::size_t first, last;
    double gain;
};

/// The dynamic layers of one variation, such as a bow direction. Each variation has two stacks: one for its notes and
/// legato transitions, and one for its releases.
struct Stack
{
    Slots slots;
    /// The key is the `Region::layer` of a region. The value lists the copies that replace this region (see Piece).
    /// Usually, there is only one. If the layer is disabled, the list is empty, because the region doesn't play at all.
    std::map<Range, std::vector<Piece>> pieces;
    bool hasDisabledLayers = false;
    /// The range of the softest layer of the notes. Both stacks contain it, because softenLowestLayer() needs it for
    /// the notes and for the releases.
    std::optional<Range> lowestLayer;
};

struct Settings
{
    Axis defined, wanted;
    bool isCrossfaded, wasCrossfaded;

    bool changesAxis() const { return defined.getController() != wanted.getController(); }
};

/// Lets the nearest enabled layer play in the range of each disabled layer, as loudly as the disabled layer would. If
/// two layers are equally near, uses the louder one, because raising the volume of the softer one would also raise its
/// noise.
void replaceDisabledLayers(Slots& slots, const ElementList<QvPatchDynamicLayer>::Snapshot& layers)
{
    const auto isEnabled = [&](std::size_t i) { return i >= layers.size() || layers[i]->enabled.get(); };
    const auto loudness = [&](std::size_t i) { return i < layers.size() ? layers[i]->loudness.get() : 0.0f; };
    for (std::size_t i = 0; i < slots.size(); ++i)
    {
        Slot& slot = slots[i];
        for (std::size_t distance = 1; !isEnabled(slot.source) && distance < slots.size(); ++distance)
        {
            if (i + distance < slots.size() && isEnabled(i + distance))
                slot.source = i + distance;
            else if (distance <= i && isEnabled(i - distance))
                slot.source = i - distance;
        }
        if (const double ratio = loudness(i) / loudness(slot.source); std::isfinite(ratio) && ratio > 0)
            slot.gain = ratio;
    }
}

/// Returns true if a region plays in this slot. `layers` is the region's `Region::layer`, which can contain several
/// dynamic layers.
bool isPlayedBy(const Slots& slots, std::size_t slot, Range layers)
{
    return layers.contains(slots[slots[slot].source].range);
}

/// Returns the copies that a region needs if crossfades are on. `layers` is its `Region::layer`.
///
/// If a layer is disabled, its neighbour also plays in the range of the disabled layer, but with a different gain. One
/// copy of the region for each range wouldn't work: crossfades are made for different samples, but both copies would
/// play the same sample. So in the middle of the crossfade, they would be 3 dB too loud together. Instead, one copy
/// plays in both ranges with the lower gain. Another copy plays only in the range with the higher gain, and adds the
/// difference.
std::vector<Piece> stackPieces(const Slots& slots, Range layers)
{
    std::set<double> levels;
    for (std::size_t i = 0; i < slots.size(); ++i)
        if (isPlayedBy(slots, i, layers))
            levels.insert(slots[i].gain);

    std::vector<Piece> pieces;
    for (double below = 0.0; const double level : levels)
    {
        const auto reaches = [&](std::size_t i) { return isPlayedBy(slots, i, layers) && slots[i].gain >= level; };
        for (std::size_t i = 0; i < slots.size(); ++i)
        {
            if (reaches(i) && i > 0 && reaches(i - 1))
                pieces.back().last = i;
            else if (reaches(i))
                pieces.push_back({i, i, level - below});
        }
        below = level;
    }
    return pieces;
}

std::vector<Piece> separatePieces(const Slots& slots, Range layers)
{
    std::vector<Piece> pieces;
    for (std::size_t i = 0; i < slots.size(); ++i)
    {
        if (!isPlayedBy(slots, i, layers))
            continue;
        if (!pieces.empty() && pieces.back().last + 1 == i && pieces.back().gain == slots[i].gain)
            pieces.back().last = i;
        else
            pieces.push_back({i, i, slots[i].gain});
    }
    return pieces;
}

void addPieces(Stack& stack, Range layers, bool isCrossfaded)
{
    if (!stack.pieces.contains(layers))
        stack.pieces[layers] = isCrossfaded ? stackPieces(stack.slots, layers) : separatePieces(stack.slots, layers);
}

Stack makeStack(const std::vector<Range>& ranges, const ElementList<QvPatchDynamicLayer>::Snapshot& layers,
                bool isCrossfaded)
{
    Stack stack;
    for (const Range range : ranges)
        stack.slots.push_back({range, stack.slots.size()});
    replaceDisabledLayers(stack.slots, layers);
    for (std::size_t i = 0; i < ranges.size(); ++i)
    {
        addPieces(stack, ranges[i], isCrossfaded);
        stack.hasDisabledLayers |= stack.slots[i].source != i;
    }
    return stack;
}

/// Adapts a range of velocities to the modulation wheel. Unlike a velocity, the wheel can be at 0, and it can move
/// while a note is held. So if a region fades in, it has to start even while the wheel is below the fade. Otherwise, it
/// would be missing when the wheel moves up. If a region fades out, it has to start even while the wheel is above the
/// fade.
Placement adaptTo(const Axis& axis, Placement placement)
{
    if (axis.isVelocity())
        return placement;
    if (placement.condition.low <= 1 || placement.fadeIn != Placement::noFadeIn)
        placement.condition.low = 0;
    if (placement.fadeOut != Placement::noFadeOut)
        placement.condition.high = 127;
    return placement;
}

/// Returns the velocities or controller values at which a copy of a region plays. `piece` describes the copy.
/// Crossfades go from the middle of one layer to the middle of the next.
Placement placementOf(const Piece& piece, const Slots& slots, bool isCrossfaded)
{
    Placement placement{{slots[piece.first].range.low, slots[piece.last].range.high}};
    if (isCrossfaded && piece.first > 0)
    {
        placement.fadeIn = {slots[piece.first - 1].range.middle(), slots[piece.first].range.middle()};
        placement.condition.low = placement.fadeIn.low + 1;
    }
    if (isCrossfaded && piece.last + 1 < slots.size())
    {
        placement.fadeOut = {slots[piece.last].range.middle(), slots[piece.last + 1].range.middle()};
        placement.condition.high = placement.fadeOut.high - 1;
    }
    return placement;
}

void place(Region& region, Placement placement, const Settings& settings)
{
    placement = adaptTo(settings.wanted, placement);
    settings.defined.write(region, {});
    region.limit(settings.wanted.condition, placement.condition);
    if (placement.fadeIn != Placement::noFadeIn || placement.fadeOut != Placement::noFadeOut)
        settings.wanted.fade(region, placement.fadeIn, placement.fadeOut);
}

void keepPlacement(Region& region, const Settings& settings)
{
    if (!settings.changesAxis())
        return;
    place(region, settings.defined.read(region), settings);
    if (settings.wasCrossfaded)
        settings.wanted.copyCurve(region, settings.defined);
}

void playPiece(Region& region, const Piece& piece, const Stack& stack, const Settings& settings)
{
    if (settings.isCrossfaded == settings.wasCrossfaded && !stack.hasDisabledLayers)
        keepPlacement(region, settings);
    else
        place(region, placementOf(piece, stack.slots, settings.isCrossfaded), settings);

    if (piece.gain != 1.0)
        region.add(velmo_sfz_op_volume, 20 * std::log10(piece.gain));
    region.layer = {stack.slots[piece.first].range.low, stack.slots[piece.last].range.high};
    if (piece.first == 0)
        region.lowestLayer = stack.lowestLayer;
}

/// The opcode `volume_audible_scaling` makes a release sound or a transition as loud as the previous note. In some
/// regions, it only does this if the previous note was long, or only if it was short. This function splits each of
/// these regions into two: one that plays after long notes, and one that plays after short notes. So placeRegion() can
/// treat both cases differently.
void separateShortNotes(Regions& regions)
{
    Regions added;
    for (Region& region : regions)
    {
        const auto scaling = region.find(velmo_sfz_op_volume_audible_scaling_attack);
        const double limit = region.get(velmo_sfz_op_volume_audible_scaling_attack_hitime);
        if (region.kind == RegionKind::Note || !scaling || limit <= 0)
            continue;
        // In the engine, a range includes both ends. So the range of the short notes must end just before the limit.
        const double longest = std::nextafter(static_cast<float>(limit), 0.0f);
        Region& afterShortNote = added.emplace_back(region.copy());
        afterShortNote.set(velmo_sfz_op_volume_audible_scaling, *scaling);
        afterShortNote.set(velmo_sfz_op_last_note_hitime,
                           std::min(region.get(velmo_sfz_op_last_note_hitime, longest), longest));
        region.set(velmo_sfz_op_last_note_lotime, std::max(region.get(velmo_sfz_op_last_note_lotime), limit));
    }
    append(regions, added);
}

void placeRegion(Region region, const Stack& stack, const Settings& settings, Regions& placed)
{
    // If the modulation wheel controls the dynamics, the velocity must not change the volume.
    if (settings.changesAxis() && !settings.wanted.isVelocity())
        region.set(velmo_sfz_op_amp_veltrack, 0);

    const auto found = stack.pieces.find(region.layer);
    if (found == stack.pieces.end())
    {
        keepPlacement(placed.emplace_back(region), settings);
        return;
    }
    std::vector<Piece> pieces = found->second;
    // If a layer is disabled, a neighbouring layer also plays in its place, but with another volume. So this region
    // normally needs a copy with its own `gain` for each of these layers. But the opcode `volume_audible_scaling`
    // already makes a release sound or a transition as loud as the previous note. So a single region is enough then.
    if (region.kind != RegionKind::Note && region.get(velmo_sfz_op_volume_audible_scaling) > 0 && !pieces.empty())
        pieces.assign(1, {pieces.front().first, std::max(pieces.front().last, pieces.back().last), 1.0});
    if (pieces.empty())
        region.drop();
    for (const Piece& piece : pieces)
        playPiece(placed.emplace_back(&piece == &pieces.back() ? region : region.copy()), piece, stack, settings);
}

} // namespace

void detectLayers(Regions& regions, const QvPatchValues& values)
{
    const Axis axis = Axis::ofDefinedDynamics(values);
    const bool hasFades = values.articulationDefinedXFade.get();
    for (Region& region : regions)
        region.layer = hasFades ? axis.read(region).withoutFades() : region.getRange(axis.condition);
}

void placeLayers(Regions& regions, const QvPatchValues& values)
{
    const Settings settings{Axis::ofDefinedDynamics(values), Axis::ofDynamics(values), values.articulationXFade.get(),
                            values.articulationDefinedXFade.get()};
    const auto layers = values.dynamicLayers.snapshot();
    const ElementList<QvPatchDynamicLayer>::Snapshot noLayers(nullptr);
    if (!std::ranges::all_of(layers, [](const auto& layer) { return layer->enabled.get(); }))
        separateShortNotes(regions);

    Regions placed;
    placed.reserve(regions.size());
    for (const Range variation : findVariations(regions))
    {
        const auto noteRanges = findLayers(regions, RegionKind::Note, variation);
        const auto releaseRanges = findLayers(regions, RegionKind::Release, variation);
        Stack notes = makeStack(noteRanges, layers, settings.isCrossfaded);
        // If there are more or fewer release layers than note layers, the user's settings for the layers don't apply to
        // the releases.
        const bool releasesAreLayers = noteRanges.empty() || releaseRanges.size() == noteRanges.size();
        Stack releases = makeStack(releaseRanges, releasesAreLayers ? layers : noLayers, settings.isCrossfaded);
        if (!noteRanges.empty())
            notes.lowestLayer = releases.lowestLayer = noteRanges.front();
        for (const Region& region : regions)
            if (region.variation == variation && region.kind == RegionKind::Transition && region.legatoZone != 0)
                addPieces(notes, region.layer, settings.isCrossfaded);

        for (const Region& region : regions)
            if (region.variation == variation)
                placeRegion(region, region.kind == RegionKind::Release ? releases : notes, settings, placed);
    }
    regions = std::move(placed);
}

} // namespace Sampler::Rewriting
