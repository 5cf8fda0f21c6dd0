// What follows the dynamics, once the layers have their places.

#include "QvBackend/Patch/Rewriting/Axis.h"
#include "QvBackend/Patch/Rewriting/Passes.h"

#include <cmath>

namespace Sampler::Rewriting
{
namespace
{

/// What is left of the soft low layer at the very bottom: -12 dB.
constexpr double softestGain = 0.25;

constexpr double openCutoffHz = 20000.0;
/// At the full range the softest dynamics are filtered five octaves lower, at 625 Hz.
constexpr double widestFilterRangeCents = 6000.0;

} // namespace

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
