// How the tempo-dependent samples of one articulation follow the host.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Patch/PatchSetting.h"

namespace Sampler
{

/// The "can" flags come from the library, and a reset keeps them. Message thread.
class QvTempoSettingsModel : public Model, public PatchSettings<>
{
public:
    using PatchSettings::PatchSettings;

    Property<bool> canSyncToHost, canLockToBeat, canAutoTempo;
    PatchSetting<bool> syncToHost{*this, false, &QvPatch::articulationSyncToHost,
                                  &QvPatch::setArticulationSyncToHostExt};
    PatchSetting<bool> lockToBeat{*this, false, &QvPatch::articulationLockToBeat,
                                  &QvPatch::setArticulationLockToBeatExt};
    PatchSetting<bool> autoTempo{*this, false, &QvPatch::articulationAutoTempo, &QvPatch::setArticulationAutoTempoExt};

    /// Copies the "can" flags alone.
    void copySettingsTo(QvTempoSettingsModel& target) const
    {
        using Self = QvTempoSettingsModel;
        copyProperties(*this, target, &Self::canSyncToHost, &Self::canLockToBeat, &Self::canAutoTempo);
    }
};

} // namespace Sampler
