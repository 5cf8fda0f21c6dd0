// The grid of playing speeds and velocities that chooses the kind of a legato transition.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Articulation/QvMirroredList.h"
#include "QvBackend/ModelTree/QvModelBubblingNode.h"
#include "QvBackend/Patch/PatchSetting.h"

namespace Sampler
{

/// A zone on one of the grid's two axes. When a start changes, the legato options sort the starts of that axis among
/// its zones and push them all: a zone may end up with another value than it was given.
template <typename Value, void (QvModelBubblingNode::*onFromValueChanged)()>
class QvLegatoAxisZone : public Model, public QvModelBubblingNode
{
public:
    using QvModelBubblingNode::QvModelBubblingNode;

    Property<Value> fromValue{-1, [this](Value) { (this->*onFromValueChanged)(); }};

    /// Neither compares nor notifies.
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

/// One cell of the grid.
class QvLegatoZoneModel : public Model, public PatchSettings<QvLegatoZoneModel, QvPatchLegatoZone>
{
public:
    using PatchSettings::PatchSettings;

    // Both count from 1; 0 is none.
    PatchSetting<int, Entry> velocityZone{*this, 0, &Entry::velocityZone};
    PatchSetting<int, Entry> speedZone{*this, 0, &Entry::speedZone};
    /// The id of a zone-type feature; -1 for no transition.
    PatchSetting<int, Entry> zoneTypeId{*this, -1, &Entry::zoneTypeId, &Entry::setZoneTypeIdExt};
    PatchSetting<bool, Entry> locked{*this, false, &Entry::locked, &Entry::setLockedExt};
};

} // namespace Sampler
