// Velocity or a controller, as the thing along which layers lie and fade.

#pragma once

#include "QvBackend/Patch/QvPatchValues.h"
#include "QvBackend/Patch/Rewriting/Region.h"

namespace Sampler::Rewriting
{

/// Where a region sounds on an axis.
struct Placement
{
    static constexpr Range noFadeIn{0, 0};
    static constexpr Range noFadeOut{127, 127};

    /// Judged once, when the note begins.
    Range condition;
    Range fadeIn = noFadeIn;
    Range fadeOut = noFadeOut;

    /// From the middle of one fade to the middle of the other.
    Range withoutFades() const;
};

class Axis
{
public:
    static Axis velocity();
    static Axis controller(int number);
    /// Where the patch's text has its layers, and where they are to be played.
    static Axis ofDefinedDynamics(const QvPatchValues& values);
    static Axis ofDynamics(const QvPatchValues& values);

    bool isVelocity() const { return getController() == velmo_sfz_no_suffix; }
    int getController() const { return condition.low.suffix; }

    Placement read(const Region& region) const;
    void write(Region& region, const Placement& placement) const;
    /// Adds fades of equal power. A region has only one fade at each end: of two, the one further inside stays.
    void fade(Region& region, Range in, Range out) const;
    /// Gives the region's fades on this axis the curve that it has on `other`.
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

/// The distinct `layer` ranges of the regions of one kind and variation, from the bottom. A range that spans another
/// belongs to something that sounds with several layers, and is none itself.
std::vector<Range> findLayers(const Regions& regions, RegionKind kind, std::optional<Range> variation);

/// The distinct `variation` ranges.
std::vector<Range> findVariations(const Regions& regions);

} // namespace Sampler::Rewriting
