#include "QvBackend/Microphone/QvAdaptiveLegatoModel.h"

#include "QvBackend/Patch/QvPatchSet.h"

namespace Sampler
{

void QvAdaptiveLegatoModel::reset()
{
    resetAll(amplitudeHiTime, amplitudeLoTime, offsetHiTime, offsetLoTime);
}

void QvAdaptiveLegatoModel::push() const
{
    pushAmplitudeHiTime(amplitudeHiTime.get());
    pushAmplitudeLoTime(amplitudeLoTime.get());
    pushOffsetHiTime(offsetHiTime.get());
    pushOffsetLoTime(offsetLoTime.get());
}

void QvAdaptiveLegatoModel::copySettingsTo(QvAdaptiveLegatoModel& target) const
{
    using Self = QvAdaptiveLegatoModel;
    copyProperties(*this, target, &Self::amplitudeLoTime, &Self::amplitudeHiTime, &Self::offsetLoTime,
                   &Self::offsetHiTime);
}

void QvAdaptiveLegatoModel::pushAmplitudeLoTime(float value) const
{
    patches.push(&QvPatch::adaptiveLegatoAmplitudeLoTime, value);
}

void QvAdaptiveLegatoModel::pushAmplitudeHiTime(float value) const
{
    patches.push(&QvPatch::adaptiveLegatoAmplitudeHiTime, value);
}

void QvAdaptiveLegatoModel::pushOffsetLoTime(float value) const
{
    patches.push(&QvPatch::adaptiveLegatoOffsetLoTime, value);
}

void QvAdaptiveLegatoModel::pushOffsetHiTime(float value) const
{
    patches.push(&QvPatch::adaptiveLegatoOffsetHiTime, value);
}

} // namespace Sampler
