// Changes the SFZ opcodes of a patch to apply the settings of the releases, the envelope and the tempo.

#include "QvBackend/Patch/Rewriting/Passes.h"

namespace Sampler::Rewriting
{
namespace
{

bool isRelease(const Region& region)
{
    return region.kind == RegionKind::Release;
}

} // namespace

void setReleases(Regions& regions, const QvPatchValues& values)
{
    if (!values.articulationReleases.get())
        dropIf(regions, isRelease);

    const double decibels = values.articulationReleaseVolume.get() - values.articulationDefinedReleaseVolume.get();
    for (Region& region : regions)
        if (isRelease(region))
            region.add(velmo_sfz_op_volume, decibels);
}

void chooseAlternativeRelease(Regions& regions, const QvPatchValues& values)
{
    if (!values.articulationHasAlternativeRelease.get())
        return;
    const RangeOpcodes controller = controllerValues(values.articulationAlternativeReleaseCC.get() & 0x7F);

    std::optional<int> alternativeFrom;
    for (const Region& region : regions)
        if (const int from = isRelease(region) ? region.getRange(controller).low : 0; from > 0)
            alternativeFrom = std::min(alternativeFrom.value_or(from), from);
    if (!alternativeFrom)
        return;

    for (Region& region : regions)
        if (isRelease(region) && region.getRange(controller).low == 0)
            region.limit(controller, {0, *alternativeFrom - 1});
}

void setEnvelope(Regions& regions, const QvPatchValues& values)
{
    for (Region& region : regions)
    {
        // Releases keep their own envelope. The notes after a legato transition, and the transition itself, only keep
        // their own attack.
        if (isRelease(region))
            continue;
        if (region.kind == RegionKind::Note && region.legatoZone == 0)
        {
            region.set(velmo_sfz_op_ampeg_attack, values.articulationADHSRFilterAttack.get() / 1000.0);
            region.set(velmo_sfz_op_ampeg_attack_slope, values.articulationADHSRFilterAttackSlope.get());
        }
        region.set(velmo_sfz_op_ampeg_release, values.articulationADHSRFilterRelease.get() / 1000.0);
        region.set(velmo_sfz_op_ampeg_release_slope, values.articulationADHSRFilterReleaseSlope.get());
    }
}

void applyTempoOptions(Regions& regions, const QvPatchValues& values)
{
    const bool locksToBeat = values.locksToBeat();
    const bool mustNotStretch = values.isStretchingDisabled();
    for (Region& region : regions)
    {
        const bool waitsForBeat = region.get(velmo_sfz_op_sync_beats) > 0;
        if (waitsForBeat && !locksToBeat)
            region.set(velmo_sfz_op_sync_beats, 0);
        else if (!waitsForBeat && locksToBeat && !isRelease(region))
            region.set(velmo_sfz_op_sync_beats, 1);
        if (mustNotStretch)
            region.set(velmo_sfz_op_bpmscaler, 0);
    }
}

} // namespace Sampler::Rewriting
