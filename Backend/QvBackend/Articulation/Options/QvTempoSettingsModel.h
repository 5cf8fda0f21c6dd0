// Decides whether an articulation follows the tempo of the host.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Patch/PatchSetting.h"

namespace Sampler
{

/// The values whose names begin with `can` come from the ".qvmf" file of the instrument. Message thread only.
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
