// The times between which legato transitions adapt to the playing speed, at one microphone position.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"

namespace Sampler
{

class QvPatchSet;

/// Milliseconds, heard after a patch's next deployment. Message thread.
class QvAdaptiveLegatoModel : public Model
{
public:
    explicit QvAdaptiveLegatoModel(const QvPatchSet& patchSet) : patches(patchSet) {}

    Property<float> amplitudeLoTime{40.0f, [this](float value) { pushAmplitudeLoTime(value); }};
    Property<float> amplitudeHiTime{800.0f, [this](float value) { pushAmplitudeHiTime(value); }};
    Property<float> offsetLoTime{40.0f, [this](float value) { pushOffsetLoTime(value); }};
    Property<float> offsetHiTime{500.0f, [this](float value) { pushOffsetHiTime(value); }};

    void reset();
    void push() const;
    void copySettingsTo(QvAdaptiveLegatoModel& target) const;

    void pushAmplitudeLoTime(float value) const;
    void pushAmplitudeHiTime(float value) const;
    void pushOffsetLoTime(float value) const;
    void pushOffsetHiTime(float value) const;

private:
    const QvPatchSet& patches;
};

} // namespace Sampler
