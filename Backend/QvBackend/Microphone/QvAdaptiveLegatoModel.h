// In fast passages, legato notes can sound different than in slow ones, for example with a shorter attack. This class
// defines which notes count as fast. Each microphone position has its own values, which come from its ".qvmf" file.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Patch/PatchSetting.h"

namespace Sampler
{

/// All values are times since the previous note, in milliseconds. Up to the `Lo` time, the SFZ opcodes for fast notes
/// have their full effect. From the `Hi` time on, they have none.
///
/// Changes are only audible after the next Patch::redeploy(). Message thread only.
class QvAdaptiveLegatoModel : public Model, public PatchSettings<QvAdaptiveLegatoModel>
{
public:
    using PatchSettings::PatchSettings;

    PatchSetting<float> amplitudeLoTime{*this, 40.0f, &QvPatch::adaptiveLegatoAmplitudeLoTime};
    PatchSetting<float> amplitudeHiTime{*this, 800.0f, &QvPatch::adaptiveLegatoAmplitudeHiTime};
    PatchSetting<float> offsetLoTime{*this, 40.0f, &QvPatch::adaptiveLegatoOffsetLoTime};
    PatchSetting<float> offsetHiTime{*this, 500.0f, &QvPatch::adaptiveLegatoOffsetHiTime};
};

} // namespace Sampler
