// Where the dynamic layers lie on velocity or on the wheel.

#include "QvBackend/Patch/Rewriting/Axis.h"
#include "QvBackend/Patch/Rewriting/Passes.h"

#include <cmath>
#include <map>
#include <set>

namespace Sampler::Rewriting
{
namespace
{

/// The range of one layer, with the layer whose samples play in it and their gain there.
struct Slot
{
    Range range;
    std::size_t source;
    double gain = 1.0;
};
using Slots = std::vector<Slot>;

/// One use of a layer's samples, over the slots `first` to `last`.
struct Piece
{
    std::size_t first, last;
    double gain;
};

/// The layers of one variation's notes and transitions, or of its releases.
struct Stack
{
    Slots slots;
    /// By the range that the regions have in the text, which for a transition can be that of several layers; none for
    /// a disabled layer.
    std::map<Range, std::vector<Piece>> pieces;
    bool hasDisabledLayers = false;
    /// The range of the notes' lowest layer, for the releases too.
    std::optional<Range> lowestLayer;
};

struct Settings
{
    Axis defined, wanted;
    bool isCrossfaded, wasCrossfaded;

    bool changesAxis() const { return defined.getController() != wanted.getController(); }
};

/// Each disabled layer's range goes to the nearest enabled one; of two, to the louder, which needs no raising.
void lendToDisabledLayers(Slots& slots, const ElementList<QvPatchDynamicLayer>::Snapshot& layers)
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

/// Whether the slot plays what was recorded for a layer within `layers`.
bool isPlayedBy(const Slots& slots, std::size_t slot, Range layers)
{
    return layers.contains(slots[slots[slot].source].range);
}

/// A sample that crossfades into itself would swell by 3 dB. So its pieces are stacked instead: the softest level
/// lies under all its slots, and each louder one adds the difference.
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
    lendToDisabledLayers(stack.slots, layers);
    for (std::size_t i = 0; i < ranges.size(); ++i)
    {
        addPieces(stack, ranges[i], isCrossfaded);
        stack.hasDisabledLayers |= stack.slots[i].source != i;
    }
    return stack;
}

/// Unlike a velocity, the wheel can stand at 0. A fading region starts wherever it stands, to be there when it moves.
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

/// Crossfades run from the middle of one layer to the middle of the next.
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

void placeRegion(Region region, const Stack& stack, const Settings& settings, Regions& placed)
{
    // On the wheel, how hard the key is struck says nothing about the dynamics.
    if (settings.changesAxis() && !settings.wanted.isVelocity())
        region.set(velmo_sfz_op_amp_veltrack, 0);

    const auto found = stack.pieces.find(region.layer);
    if (found == stack.pieces.end())
    {
        keepPlacement(placed.emplace_back(region), settings);
        return;
    }
    const std::vector<Piece>& pieces = found->second;
    if (pieces.empty())
        region.drop();
    for (const Piece& piece : pieces)
        playPiece(placed.emplace_back(&piece == &pieces.back() ? region : region.copy()), piece, stack, settings);
}

} // namespace

void noteLayers(Regions& regions, const QvPatchValues& values)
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

    Regions placed;
    placed.reserve(regions.size());
    for (const Range variation : findVariations(regions))
    {
        const auto noteRanges = findLayers(regions, RegionKind::Note, variation);
        const auto releaseRanges = findLayers(regions, RegionKind::Release, variation);
        Stack notes = makeStack(noteRanges, layers, settings.isCrossfaded);
        // Releases that were recorded at another number of levels aren't the articulation's layers.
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
