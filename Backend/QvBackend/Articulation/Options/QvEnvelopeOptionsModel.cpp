#include "QvBackend/Articulation/Options/QvEnvelopeOptionsModel.h"

#include "QvBackend/Patch/QvPatchSet.h"

namespace Sampler
{

void QvEnvelopeOptionsModel::reset()
{
    const RedeployBatch batch;
    resetAll(adhsrFilterAttack, adhsrFilterAttackSlope, adhsrFilterRelease, adhsrFilterReleaseSlope);
}

void QvEnvelopeOptionsModel::push() const
{
    const RedeployBatch batch;
    pushADHSRFilterAttack(adhsrFilterAttack.get());
    pushADHSRFilterAttackSlope(adhsrFilterAttackSlope.get());
    pushADHSRFilterRelease(adhsrFilterRelease.get());
    pushADHSRFilterReleaseSlope(adhsrFilterReleaseSlope.get());
}

void QvEnvelopeOptionsModel::copySettingsTo(QvEnvelopeOptionsModel& target) const
{
    using Self = QvEnvelopeOptionsModel;
    const RedeployBatch batch;
    copyProperties(*this, target, &Self::adhsrFilterAttack, &Self::adhsrFilterAttackSlope, &Self::adhsrFilterRelease,
                   &Self::adhsrFilterReleaseSlope);
}

void QvEnvelopeOptionsModel::pushADHSRFilterAttack(float value) const
{
    patches.push(&QvPatch::articulationADHSRFilterAttack, &QvPatch::setArticulationADHSRFilterAttackExt, value);
}

void QvEnvelopeOptionsModel::pushADHSRFilterAttackSlope(float value) const
{
    patches.push(&QvPatch::articulationADHSRFilterAttackSlope, &QvPatch::setArticulationADHSRFilterAttackSlopeExt,
                 value);
}

void QvEnvelopeOptionsModel::pushADHSRFilterRelease(float value) const
{
    patches.push(&QvPatch::articulationADHSRFilterRelease, &QvPatch::setArticulationADHSRFilterReleaseExt, value);
}

void QvEnvelopeOptionsModel::pushADHSRFilterReleaseSlope(float value) const
{
    patches.push(&QvPatch::articulationADHSRFilterReleaseSlope, &QvPatch::setArticulationADHSRFilterReleaseSlopeExt,
                 value);
}

} // namespace Sampler
