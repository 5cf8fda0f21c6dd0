// The attack and the release of one articulation.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"

namespace Sampler
{

class QvPatchSet;

/// Times are in milliseconds. Message thread.
class QvEnvelopeOptionsModel : public Model
{
public:
    explicit QvEnvelopeOptionsModel(const QvPatchSet& patchSet) : patches(patchSet) {}

    Property<float> adhsrFilterAttack{5.0f, [this](float value) { pushADHSRFilterAttack(value); }};
    Property<float> adhsrFilterAttackSlope{0.5f, [this](float value) { pushADHSRFilterAttackSlope(value); }};
    Property<float> adhsrFilterRelease{2700.0f, [this](float value) { pushADHSRFilterRelease(value); }};
    Property<float> adhsrFilterReleaseSlope{0.5f, [this](float value) { pushADHSRFilterReleaseSlope(value); }};

    void reset();
    void push() const;
    void copySettingsTo(QvEnvelopeOptionsModel& target) const;

    void pushADHSRFilterAttack(float value) const;
    void pushADHSRFilterAttackSlope(float value) const;
    void pushADHSRFilterRelease(float value) const;
    void pushADHSRFilterReleaseSlope(float value) const;

private:
    const QvPatchSet& patches;
};

} // namespace Sampler
