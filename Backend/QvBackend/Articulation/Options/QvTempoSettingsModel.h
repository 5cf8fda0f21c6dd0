// How the tempo-dependent samples of one articulation follow the host.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"

namespace Sampler
{

class QvPatchSet;

/// The "can" flags come from the library. Message thread.
class QvTempoSettingsModel : public Model
{
public:
    explicit QvTempoSettingsModel(const QvPatchSet& patchSet) : patches(patchSet) {}

    Property<bool> canSyncToHost, canLockToBeat, canAutoTempo;
    Property<bool> syncToHost{false, [this](bool value) { pushSyncToHost(value); }};
    Property<bool> lockToBeat{false, [this](bool value) { pushLockToBeat(value); }};
    Property<bool> autoTempo{false, [this](bool value) { pushAutoTempo(value); }};

    /// Keeps the "can" flags.
    void reset();
    void push() const;
    /// Copies the "can" flags alone.
    void copySettingsTo(QvTempoSettingsModel& target) const;

    void pushSyncToHost(bool value) const;
    void pushLockToBeat(bool value) const;
    void pushAutoTempo(bool value) const;

private:
    const QvPatchSet& patches;
};

} // namespace Sampler
