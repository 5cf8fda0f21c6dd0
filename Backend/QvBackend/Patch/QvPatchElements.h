// The elements of the lists in a patch, such as its list of round robins. The articulation to which the patch belongs
// has the same lists in its settings. QvMirroredList copies the values from there to the patch.

#pragma once

#include "Backend/Model/ElementList.h"
#include "Backend/Model/Property.h"

#include <string>

namespace Sampler
{

class QvPatch;

/// The base class of the list elements below, such as QvPatchRoundRobin. In the derived classes, the functions whose
/// names end in `Ext` store a value without notifying listeners. Most of them also redeploy the patch.
class QvPatchElement
{
public:
    explicit QvPatchElement(QvPatch& owner) : patch(owner) {}

protected:
    template <typename T>
    void storeAndRedeploy(Property<T>& property, T value)
    {
        property.store(value);
        redeployPatch();
    }

private:
    void redeployPatch();

    QvPatch& patch;
};

struct QvPatchRoundRobin : QvPatchElement
{
    using QvPatchElement::QvPatchElement;
    void setEnabledExt(bool value) { storeAndRedeploy(enabled, value); }

    Property<bool> enabled{true};
};

struct QvPatchDynamicLayer : QvPatchElement
{
    using QvPatchElement::QvPatchElement;
    void setEnabledExt(bool value) { storeAndRedeploy(enabled, value); }
    void setLoudnessExt(float value) { storeAndRedeploy(loudness, value); }

    Property<std::string> title;
    Property<bool> enabled{true};
    /// How loud the layer's samples are, as an amplitude. The articulation sets this to 0 if the loudness isn't known.
    Property<float> loudness{1.0f};
    Property<float> definedLoudness{1.0f};
};

/// A band of the equaliser that imitates *con sordino*, the sound of an instrument with a mute. Changes are only
/// audible after the next Patch::redeploy().
struct QvPatchConSordinoBand : QvPatchElement
{
    using QvPatchElement::QvPatchElement;

    Property<double> frequency, qFactor, gain;
};

struct QvPatchLegatoSpeedZone : QvPatchElement
{
    using QvPatchElement::QvPatchElement;

    /// The minimum time since the previous note began, in milliseconds. The zones are sorted by this value, the longest
    /// time first. So each zone ends where the zone before it begins. The last zone ignores this value, and begins at
    /// 0.
    Property<float> fromValue;
};

struct QvPatchLegatoVelocityZone : QvPatchElement
{
    using QvPatchElement::QvPatchElement;

    void setFromValueExt(int value)
    {
        oldFromValue.store(fromValue.get());
        fromValue.store(value);
    }

    Property<int> fromValue;
    Property<int> oldFromValue{-1};
};

/// Chooses the type of legato transition for a speed zone and a velocity zone. The zones are counted from 1. If
/// `speedZone` is 0, the transition plays at any speed. If `velocityZone` is 0, it plays at any velocity.
struct QvPatchLegatoZone : QvPatchElement
{
    using QvPatchElement::QvPatchElement;
    void setZoneTypeIdExt(int value) { storeAndRedeploy(zoneTypeId, value); }
    void setLockedExt(bool value) { storeAndRedeploy(locked, value); }

    Property<int> velocityZone, speedZone;
    /// -1 if no transition plays.
    Property<int> zoneTypeId{-1};
    Property<bool> locked;
};

struct QvPatchLegatoZoneTypeFeatureDynamicLayer
{
    Property<float> loudness{1.0f};
};

/// A type of legato transition, such as a slur. Its regions are in a separate SFZ file.
struct QvPatchLegatoZoneTypeFeature : QvPatchElement
{
    using QvPatchElement::QvPatchElement;

    auto addDynamicLayer() { return dynamicLayers.add(std::make_shared<QvPatchLegatoZoneTypeFeatureDynamicLayer>()); }
    void resetDynamicLayers() { dynamicLayers.reset(); }

    Property<int> id;
    Property<std::string> title;
    /// In milliseconds.
    Property<float> hold{160.0f}, decay{700.0f};
    Property<float> decaySlope{0.5f};
    ElementList<QvPatchLegatoZoneTypeFeatureDynamicLayer> dynamicLayers;
};

} // namespace Sampler
