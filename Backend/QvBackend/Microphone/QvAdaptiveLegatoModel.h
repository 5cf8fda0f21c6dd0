// The times between which legato transitions adapt to the playing speed, at one microphone position.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Patch/PatchSetting.h"

namespace Sampler
{

/// Milliseconds, heard after a patch's next deployment. Message thread.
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
