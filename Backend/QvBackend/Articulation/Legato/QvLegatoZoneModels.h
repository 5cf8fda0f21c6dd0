// Notes are divided into velocity zones and speed zones. The speed is measured as the time since the previous note, in
// milliseconds, so a high value means slow playing. Each combination of a speed zone and a velocity zone has its own
// type of legato transition.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Articulation/QvMirroredList.h"
#include "QvBackend/ModelTree/QvModelBubblingNode.h"
#include "QvBackend/Patch/PatchSetting.h"

namespace Sampler
{

/// A speed zone or a velocity zone, which begins at `fromValue`. If this value changes, the values of all zones are
/// sorted and passed to the patches. So afterwards, the zone may have a different value than you have set.
template <typename Value, void (QvModelBubblingNode::*onFromValueChanged)()>
class QvLegatoAxisZone : public Model, public QvModelBubblingNode
{
public:
    using QvModelBubblingNode::QvModelBubblingNode;

    Property<Value> fromValue{-1, [this](Value) { (this->*onFromValueChanged)(); }};

    /// Sets `fromValue` without notifying its listeners. Always sorts the values of all zones afterwards.
    void setFromValueExt(Value value)
    {
        fromValue.store(value);
        (this->*onFromValueChanged)();
    }

    void reset() { fromValue.reset(); }
    void copySettingsTo(QvLegatoAxisZone& target) const { target.fromValue.set(fromValue.get()); }
};

class QvLegatoSpeedZoneModel : public QvLegatoAxisZone<float, &QvModelBubblingNode::onLegatoSpeedZoneFromValueChanged>
{
public:
    using Entry = QvPatchLegatoSpeedZone;

    QvLegatoSpeedZoneModel(QvPatchEntries<Entry> patchEntries, QvModelBubblingNode* legatoOptions)
        : QvLegatoAxisZone(legatoOptions), entries(std::move(patchEntries))
    {
    }

    void push() const { entries.push(&Entry::fromValue, fromValue.get()); }

private:
    const QvPatchEntries<Entry> entries;
};

class QvLegatoVelocityZoneModel
    : public QvLegatoAxisZone<int, &QvModelBubblingNode::onLegatoVelocityZoneFromValueChanged>
{
public:
    using Entry = QvPatchLegatoVelocityZone;

    QvLegatoVelocityZoneModel(QvPatchEntries<Entry> patchEntries, QvModelBubblingNode* legatoOptions)
        : QvLegatoAxisZone(legatoOptions), entries(std::move(patchEntries))
    {
    }

    void push() const { entries.push(&Entry::fromValue, &Entry::setFromValueExt, fromValue.get()); }

private:
    const QvPatchEntries<Entry> entries;
};

/// Decides which type of transition plays for a combination of a speed zone and a velocity zone.
class QvLegatoZoneModel : public Model, public PatchSettings<QvLegatoZoneModel, QvPatchLegatoZone>
{
public:
    using PatchSettings::PatchSettings;

    // The zones are numbered from 1. 0 means that the velocity or the speed doesn't matter.
    PatchSetting<int, Entry> velocityZone{*this, 0, &Entry::velocityZone};
    PatchSetting<int, Entry> speedZone{*this, 0, &Entry::speedZone};
    /// The id of a QvLegatoZoneTypeFeatureModel, or -1 if no transition plays.
    PatchSetting<int, Entry> zoneTypeId{*this, -1, &Entry::zoneTypeId, &Entry::setZoneTypeIdExt};
    PatchSetting<bool, Entry> locked{*this, false, &Entry::locked, &Entry::setLockedExt};
};

} // namespace Sampler
