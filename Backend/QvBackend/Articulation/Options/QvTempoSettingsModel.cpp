#include "QvBackend/Articulation/Options/QvTempoSettingsModel.h"

#include "QvBackend/Patch/QvPatchSet.h"

namespace Sampler
{

void QvTempoSettingsModel::reset()
{
    const RedeployBatch batch;
    resetAll(syncToHost, lockToBeat, autoTempo);
}

void QvTempoSettingsModel::push() const
{
    const RedeployBatch batch;
    pushSyncToHost(syncToHost.get());
    pushLockToBeat(lockToBeat.get());
    pushAutoTempo(autoTempo.get());
}

void QvTempoSettingsModel::copySettingsTo(QvTempoSettingsModel& target) const
{
    using Self = QvTempoSettingsModel;
    copyProperties(*this, target, &Self::canSyncToHost, &Self::canLockToBeat, &Self::canAutoTempo);
}

void QvTempoSettingsModel::pushSyncToHost(bool value) const
{
    patches.push(&QvPatch::articulationSyncToHost, &QvPatch::setArticulationSyncToHostExt, value);
}

void QvTempoSettingsModel::pushLockToBeat(bool value) const
{
    patches.push(&QvPatch::articulationLockToBeat, &QvPatch::setArticulationLockToBeatExt, value);
}

void QvTempoSettingsModel::pushAutoTempo(bool value) const
{
    patches.push(&QvPatch::articulationAutoTempo, &QvPatch::setArticulationAutoTempoExt, value);
}

} // namespace Sampler
