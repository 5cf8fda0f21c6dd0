// How the tempo-dependent samples of one articulation follow the host.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Patch/PatchSetting.h"

namespace Sampler
{

/// The "can" flags come from the library. Message thread.
class QvTempoSettingsModel : public Model, public PatchSettings<QvTempoSettingsModel>
{
public:
    using PatchSettings::PatchSettings;

    Setting<bool> canSyncToHost{*this, false, KeptBy::reset};
    Setting<bool> canLockToBeat{*this, false, KeptBy::reset};
    Setting<bool> canAutoTempo{*this, false, KeptBy::reset};
    PatchSetting<bool> syncToHost{*this, false, &QvPatch::articulationSyncToHost,
                                  &QvPatch::setArticulationSyncToHostExt};
    PatchSetting<bool> lockToBeat{*this, false, &QvPatch::articulationLockToBeat,
                                  &QvPatch::setArticulationLockToBeatExt};
    PatchSetting<bool> autoTempo{*this, false, &QvPatch::articulationAutoTempo, &QvPatch::setArticulationAutoTempoExt};
};

} // namespace Sampler
