#include "QvBackend/Patch/Rewriting/Axis.h"

#include <set>

namespace Sampler::Rewriting
{
namespace
{

constexpr double equalPower = 0.5;

Axis wheelOrVelocity(bool isOnWheel, const QvPatchValues& values)
{
    const std::uint32_t wheel = values.velCCXFade.get();
    return isOnWheel && wheel <= 127 ? Axis::controller(static_cast<int>(wheel)) : Axis::velocity();
}

} // namespace

Range Placement::withoutFades() const
{
    return condition.cutTo({fadeIn.high > 0 ? fadeIn.middle() + 1 : 0, fadeOut.low < 127 ? fadeOut.middle() : 127});
}

Axis Axis::velocity()
{
    return {velocities,
            {velmo_sfz_op_xfin_lovel, velmo_sfz_op_xfin_hivel, Placement::noFadeIn},
            {velmo_sfz_op_xfout_lovel, velmo_sfz_op_xfout_hivel, Placement::noFadeOut},
            velmo_sfz_op_xf_velcurve};
}

Axis Axis::controller(int number)
{
    return {controllerValues(number),
            {{velmo_sfz_op_xfin_locc, number}, {velmo_sfz_op_xfin_hicc, number}, Placement::noFadeIn},
            {{velmo_sfz_op_xfout_locc, number}, {velmo_sfz_op_xfout_hicc, number}, Placement::noFadeOut},
            velmo_sfz_op_xf_cccurve};
}

Axis Axis::ofDefinedDynamics(const QvPatchValues& values)
{
    return wheelOrVelocity(values.articulationDefinedModWheelControl.get(), values);
}

Axis Axis::ofDynamics(const QvPatchValues& values)
{
    return wheelOrVelocity(values.articulationModWheelControl.get(), values);
}

Placement Axis::read(const Region& region) const
{
    return {region.getRange(condition), region.getRange(fadeIn), region.getRange(fadeOut)};
}

void Axis::write(Region& region, const Placement& placement) const
{
    region.setRange(condition, placement.condition);
    region.setRange(fadeIn, placement.fadeIn);
    region.setRange(fadeOut, placement.fadeOut);
}

void Axis::fade(Region& region, Range in, Range out) const
{
    if (in != Placement::noFadeIn && in.high > region.getRange(fadeIn).high)
    {
        region.set(fadeIn.low, in.low);
        region.set(fadeIn.high, in.high);
    }
    if (out != Placement::noFadeOut && out.low < region.getRange(fadeOut).low)
    {
        region.set(fadeOut.low, out.low);
        region.set(fadeOut.high, out.high);
    }
    if (region.get(curve, equalPower) != equalPower)
        region.set(curve, equalPower);
}

void Axis::copyCurve(Region& region, const Axis& other) const
{
    if (const double wanted = region.get(other.curve, equalPower); wanted != region.get(curve, equalPower))
        region.set(curve, wanted);
}

std::vector<Range> findLayers(const Regions& regions, RegionKind kind, std::optional<Range> variation)
{
    std::set<Range> ranges;
    for (const Region& region : regions)
        if (region.kind == kind && region.variation == variation.value_or(region.variation) && !region.layer.isEmpty())
            ranges.insert(region.layer);

    std::vector<Range> layers;
    for (const Range range : ranges)
        if (std::ranges::none_of(ranges, [&](Range other) { return other != range && range.contains(other); }))
            layers.push_back(range);
    return layers;
}

std::vector<Range> findVariations(const Regions& regions)
{
    std::set<Range> found;
    for (const Region& region : regions)
        found.insert(region.variation);
    return {found.begin(), found.end()};
}

} // namespace Sampler::Rewriting
