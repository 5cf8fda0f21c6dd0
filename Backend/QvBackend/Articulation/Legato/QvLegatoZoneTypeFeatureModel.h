// One kind of legato transition of an articulation. A change is heard after the patches' next deployment.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Articulation/QvMirroredList.h"

namespace Sampler
{

class QvLegatoZoneTypeFeatureDynamicLayerModel : public Model
{
public:
    using Entry = QvPatchLegatoZoneTypeFeatureDynamicLayer;

    explicit QvLegatoZoneTypeFeatureDynamicLayerModel(QvPatchEntries<Entry> patchEntries)
        : entries(std::move(patchEntries))
    {
    }

    Property<float> loudness{0.0f, [this](float value) { pushLoudness(value); }};

    void reset() { loudness.reset(); }
    void push() const { pushLoudness(loudness.get()); }
    void copySettingsTo(QvLegatoZoneTypeFeatureDynamicLayerModel& target) const { target.loudness.set(loudness.get()); }

    void pushLoudness(float value) const { entries.push(&Entry::loudness, value); }

private:
    const QvPatchEntries<Entry> entries;
};

class QvLegatoZoneTypeFeatureModel : public Model
{
public:
    using Entry = QvPatchLegatoZoneTypeFeature;

    explicit QvLegatoZoneTypeFeatureModel(QvPatchEntries<Entry> patchEntries);

    /// What zones and the articulation's file map know it by. 0 is none.
    Property<int> id{0, [this](int value) { pushId(value); }};
    Property<std::string> title{{}, [this](const std::string& value) { pushTitle(value); }};
    // Milliseconds.
    Property<float> hold{160.0f, [this](float value) { pushHold(value); }};
    Property<float> decay{700.0f, [this](float value) { pushDecay(value); }};
    Property<float> decaySlope{0.5f, [this](float value) { pushDecaySlope(value); }};

    QvMirroredList<QvLegatoZoneTypeFeatureDynamicLayerModel, Entry> dynamicLayers;

    std::shared_ptr<QvLegatoZoneTypeFeatureDynamicLayerModel> addDynamicLayer();

    void reset();
    void push() const;
    void copySettingsTo(QvLegatoZoneTypeFeatureModel& target) const;

    void pushId(int value) const { entries.push(&Entry::id, value); }
    void pushTitle(const std::string& value) const { entries.push(&Entry::title, value); }
    void pushHold(float value) const { entries.push(&Entry::hold, value); }
    void pushDecay(float value) const { entries.push(&Entry::decay, value); }
    void pushDecaySlope(float value) const { entries.push(&Entry::decaySlope, value); }

private:
    const QvPatchEntries<Entry> entries;
};

} // namespace Sampler
