// Dynamic layers can be selected by the velocity or by a MIDI controller. An `Axis` reads and writes the opcodes for
// one of the two.

#pragma once

#include "QvBackend/Patch/QvPatchValues.h"
#include "QvBackend/Patch/Rewriting/Region.h"

namespace Sampler::Rewriting
{

/// The velocities or controller values at which a region plays, and where it fades in and out.
struct Placement
{
    static constexpr Range noFadeIn{0, 0};
    static constexpr Range noFadeOut{127, 127};

    /// The region plays if the velocity or controller value is in this range when the note begins.
    Range condition;
    Range fadeIn = noFadeIn;
    Range fadeOut = noFadeOut;

    /// Returns the range from the middle of the fade-in to the middle of the fade-out. So if two regions fade into each
    /// other, their ranges don't overlap, but meet in the middle of the crossfade.
    Range withoutFades() const;
};

class Axis
{
public:
    static Axis velocity();
    static Axis controller(int number);
    /// The first function returns the axis that the SFZ file uses for its dynamic layers. The second one returns the
    /// axis that the user has chosen.
    static Axis ofDefinedDynamics(const QvPatchValues& values);
    static Axis ofDynamics(const QvPatchValues& values);

    bool isVelocity() const { return getController() == velmo_sfz_no_suffix; }
    int getController() const { return condition.low.suffix; }

    Placement read(const Region& region) const;
    void write(Region& region, const Placement& placement) const;
    /// Sets the fade-in to `in`, unless the region already has a fade-in that ends at a higher value. Sets the fade-out
    /// to `out`, unless the region already has a fade-out that begins at a lower value. The fades have constant power.
    void fade(Region& region, Range in, Range out) const;
    /// Uses the same curve for the fades on this axis as for those on the axis `other`.
    void copyCurve(Region& region, const Axis& other) const;

    RangeOpcodes condition;

private:
    Axis(RangeOpcodes range, RangeOpcodes in, RangeOpcodes out, Opcode fadeCurve)
        : condition(range), fadeIn(in), fadeOut(out), curve(fadeCurve)
    {
    }

    RangeOpcodes fadeIn, fadeOut;
    Opcode curve;
};

/// Returns the `Region::layer` ranges of one kind of region, without duplicates, beginning with the softest. If
/// `variation` is empty, checks all variations. Leaves out ranges that contain another range, because a region with
/// such a range belongs to several layers.
std::vector<Range> findLayers(const Regions& regions, RegionKind kind, std::optional<Range> variation);

/// Returns the `Region::variation` ranges of these regions, without duplicates.
std::vector<Range> findVariations(const Regions& regions);

} // namespace Sampler::Rewriting
