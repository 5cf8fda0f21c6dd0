// The entries of a patch's lists. Entry i mirrors element i of the same list in the articulation's option models.

#pragma once

#include "Backend/Model/ElementList.h"
#include "Backend/Model/Property.h"

#include <string>

namespace Sampler
{

class QvPatch;

/// Setters ending in Ext store, and redeploy the owning patch when it is deployed; they notify nobody.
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
    /// The measured level of the layer's samples; 0 when unknown.
    Property<float> loudness{1.0f};
    Property<float> definedLoudness{1.0f};
};

/// Heard once the con-sordino bus is next built, or the patch redeployed.
struct QvPatchConSordinoBand : QvPatchElement
{
    using QvPatchElement::QvPatchElement;

    Property<double> frequency, qFactor, gain;
};

struct QvPatchLegatoSpeedZone : QvPatchElement
{
    using QvPatchElement::QvPatchElement;

    /// The zone holds the notes that come at least so many milliseconds after the note before.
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

/// Which kind of transition plays in one speed zone and one velocity zone. Both count from 1; 0 is none.
struct QvPatchLegatoZone : QvPatchElement
{
    using QvPatchElement::QvPatchElement;
    void setZoneTypeIdExt(int value) { storeAndRedeploy(zoneTypeId, value); }
    void setLockedExt(bool value) { storeAndRedeploy(locked, value); }

    Property<int> velocityZone, speedZone;
    /// -1 for no transition.
    Property<int> zoneTypeId{-1};
    Property<bool> locked;
};

struct QvPatchLegatoZoneTypeFeatureDynamicLayer
{
    Property<float> loudness{1.0f};
};

/// One kind of legato transition. Its regions lie in a file of their own.
struct QvPatchLegatoZoneTypeFeature : QvPatchElement
{
    using QvPatchElement::QvPatchElement;

    auto addDynamicLayer() { return dynamicLayers.add(std::make_shared<QvPatchLegatoZoneTypeFeatureDynamicLayer>()); }
    void resetDynamicLayers() { dynamicLayers.reset(); }

    Property<int> id;
    Property<std::string> title;
    /// Milliseconds.
    Property<float> hold{160.0f}, decay{700.0f};
    Property<float> decaySlope{0.5f};
    ElementList<QvPatchLegatoZoneTypeFeatureDynamicLayer> dynamicLayers;
};

} // namespace Sampler
