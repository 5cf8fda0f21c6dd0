// What follows the dynamics or the poly map, once the layers have their places.

#include "QvBackend/Patch/Rewriting/Axis.h"
#include "QvBackend/Patch/Rewriting/Passes.h"

#include <cmath>

namespace Sampler::Rewriting
{
namespace
{

constexpr int polyMapController = 20;

/// What is left of the soft low layer at the very bottom: -12 dB.
constexpr double softestGain = 0.25;

constexpr double openCutoffHz = 20000.0;
/// At the full range the softest dynamics are filtered five octaves lower, at 625 Hz.
constexpr double widestFilterRangeCents = 6000.0;

} // namespace

void fitPolyMapZone(Regions& regions, const QvPatchValues& values)
{
    if (!values.isInPolyMap.get())
        return;
    const QvPolyMapZoneRange zone = values.polyMapZoneRange.get();
    const Axis axis =
        zone.trackingType == QvPolyMapTrackingType::VELOCITY ? Axis::velocity() : Axis::controller(polyMapController);
    const Range in = zone.isFirst ? Placement::noFadeIn : Range{zone.previousMid, zone.mid};
    const Range out = zone.isLast ? Placement::noFadeOut : Range{zone.mid, zone.nextMid};
    // A zone that ends below 0 has wrapped round in its eight bits.
    const Range switched{zone.from, static_cast<std::int8_t>(zone.to)};

    for (Region& region : regions)
    {
        if (zone.performanceMode == QvPolyMapPerformanceMode::SWITCH)
        {
            region.limit(axis.condition, switched);
            continue;
        }
        axis.fade(region, in, out);
        if (axis.isVelocity())
            region.limit(axis.condition, {in.low, out.high});
    }
}

void softenLowestLayer(Regions& regions, const QvPatchValues& values)
{
    const bool fromSilence = values.articulationNiente.get();
    if (!fromSilence && !values.articulationSoftLowLayer.get())
        return;

    const Axis axis = Axis::ofDynamics(values);
    Regions floors;
    for (Region& region : regions)
    {
        // What takes its level from the note that is heard has become softer with it.
        if (!region.lowestLayer || region.get(velmo_sfz_op_volume_audible_scaling) > 0)
            continue;
        // A fade can only begin at silence, so what is left at the bottom is a copy that doesn't fade.
        if (!fromSilence)
        {
            floors.emplace_back(region.copy()).add(velmo_sfz_op_volume, 20 * std::log10(softestGain));
            region.add(velmo_sfz_op_volume, 20 * std::log10(1 - softestGain));
        }
        axis.fade(region, {0, region.lowestLayer->middle()}, Placement::noFadeOut);
    }
    append(regions, floors);
}

void addCutOffFilter(Regions& regions, const QvPatchValues& values)
{
    const double cents = std::min(values.articulationFilterRange.get(), 1.0f) * widestFilterRangeCents;
    if (!values.articulationCutOffFilter.get() || !(cents > 0))
        return;

    const Axis axis = Axis::ofDynamics(values);
    const Opcode tracking =
        axis.isVelocity() ? velmo_sfz_op_fil_veltrack : Opcode(velmo_sfz_op_cutoff_cc, axis.getController());
    const double closedHz = openCutoffHz * std::exp2(-cents / 1200);
    for (Region& region : regions)
    {
        region.set(velmo_sfz_op_fil_type, velmo_sfz_fil_type_lpf_2p);
        region.set(velmo_sfz_op_cutoff, closedHz);
        region.set(tracking, cents);
    }
}

} // namespace Sampler::Rewriting
