// The attack and the release of an articulation.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Patch/PatchSetting.h"

namespace Sampler
{

/// All times are in milliseconds. Message thread only.
class QvEnvelopeOptionsModel : public Model, public PatchSettings<QvEnvelopeOptionsModel>
{
public:
    using PatchSettings::PatchSettings;

    PatchSetting<float> adhsrFilterAttack{*this, 5.0f, &QvPatch::articulationADHSRFilterAttack,
                                          &QvPatch::setArticulationADHSRFilterAttackExt};
    PatchSetting<float> adhsrFilterAttackSlope{*this, 0.5f, &QvPatch::articulationADHSRFilterAttackSlope,
                                               &QvPatch::setArticulationADHSRFilterAttackSlopeExt};
    PatchSetting<float> adhsrFilterRelease{*this, 2700.0f, &QvPatch::articulationADHSRFilterRelease,
                                           &QvPatch::setArticulationADHSRFilterReleaseExt};
    PatchSetting<float> adhsrFilterReleaseSlope{*this, 0.5f, &QvPatch::articulationADHSRFilterReleaseSlope,
                                                &QvPatch::setArticulationADHSRFilterReleaseSlopeExt};
};

} // namespace Sampler
