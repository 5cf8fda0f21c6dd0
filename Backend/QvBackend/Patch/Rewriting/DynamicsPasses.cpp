// Changes the SFZ opcodes of a patch to apply the settings that make soft notes even softer, or darker. Call
// placeLayers() before these functions.

#include "QvBackend/Patch/Rewriting/Axis.h"
#include "QvBackend/Patch/Rewriting/Passes.h"

#include <cmath>

namespace Sampler::Rewriting
{
namespace
{

/// The volume of the softest notes if the *Soft Low Layer* setting is on: -12 dB.
constexpr double softestGain = 0.25;

constexpr double openCutoffHz = 20000.0;
/// With the widest filter range, the cutoff frequency of the softest notes is five octaves lower, at 625 Hz.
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
        // Skip releases whose volume follows the volume of the note. They become softer together with the note.
        if (!region.lowestLayer || region.get(velmo_sfz_op_volume_audible_scaling) > 0)
            continue;
        // The softest notes must not be silent, but a fade-in always begins at silence. So add a copy of the region
        // that doesn't fade. The copy is as loud as the softest notes should be, and the original region adds the rest
        // of the volume.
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
