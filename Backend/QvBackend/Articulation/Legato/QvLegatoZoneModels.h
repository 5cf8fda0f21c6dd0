// The grid of playing speeds and velocities that chooses the kind of a legato transition.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Articulation/QvMirroredList.h"
#include "QvBackend/ModelTree/QvModelBubblingNode.h"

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

    void push() const { pushFromValue(fromValue.get()); }
    void pushFromValue(float value) const { entries.push(&Entry::fromValue, value); }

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

    void push() const { pushFromValue(fromValue.get()); }
    void pushFromValue(int value) const { entries.push(&Entry::fromValue, &Entry::setFromValueExt, value); }

private:
    const QvPatchEntries<Entry> entries;
};

/// One cell of the grid.
class QvLegatoZoneModel : public Model
{
public:
    using Entry = QvPatchLegatoZone;

    explicit QvLegatoZoneModel(QvPatchEntries<Entry> patchEntries) : entries(std::move(patchEntries)) {}

    // Both count from 1; 0 is none.
    Property<int> velocityZone{0, [this](int value) { pushVelocityZone(value); }};
    Property<int> speedZone{0, [this](int value) { pushSpeedZone(value); }};
    /// The id of a zone-type feature; -1 for no transition.
    Property<int> zoneTypeId{-1, [this](int value) { pushZoneTypeId(value); }};
    Property<bool> locked{false, [this](bool value) { pushLocked(value); }};

    void reset();
    void push() const;
    void copySettingsTo(QvLegatoZoneModel& target) const;

    void pushVelocityZone(int value) const { entries.push(&Entry::velocityZone, value); }
    void pushSpeedZone(int value) const { entries.push(&Entry::speedZone, value); }
    void pushZoneTypeId(int value) const { entries.push(&Entry::zoneTypeId, &Entry::setZoneTypeIdExt, value); }
    void pushLocked(bool value) const { entries.push(&Entry::locked, &Entry::setLockedExt, value); }

private:
    const QvPatchEntries<Entry> entries;
};

} // namespace Sampler
