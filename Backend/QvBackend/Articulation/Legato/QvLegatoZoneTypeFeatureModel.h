// A type of legato transition, such as a slur. Changes are only audible after the next Patch::redeploy().

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Articulation/QvMirroredList.h"
#include "QvBackend/Patch/PatchSetting.h"

namespace Sampler
{

class QvLegatoZoneTypeFeatureDynamicLayerModel
    : public Model,
      public PatchSettings<QvLegatoZoneTypeFeatureDynamicLayerModel, QvPatchLegatoZoneTypeFeatureDynamicLayer>
{
public:
    using PatchSettings::PatchSettings;

    PatchSetting<float, Entry> loudness{*this, 0.0f, &Entry::loudness};
};

class QvLegatoZoneTypeFeatureModel : public Model,
                                     public PatchSettings<QvLegatoZoneTypeFeatureModel, QvPatchLegatoZoneTypeFeature>
{
public:
    explicit QvLegatoZoneTypeFeatureModel(QvPatchEntries<Entry> patchEntries);

    /// `QvLegatoZoneModel::zoneTypeId` refers to this id. 0 if the id hasn't been set yet.
    PatchSetting<int, Entry> id{*this, 0, &Entry::id};
    PatchSetting<std::string, Entry> title{*this, {}, &Entry::title};
    // `hold` and `decay` are in milliseconds.
    PatchSetting<float, Entry> hold{*this, 160.0f, &Entry::hold};
    PatchSetting<float, Entry> decay{*this, 700.0f, &Entry::decay};
    PatchSetting<float, Entry> decaySlope{*this, 0.5f, &Entry::decaySlope};

    QvMirroredList<QvLegatoZoneTypeFeatureDynamicLayerModel, Entry> dynamicLayers;

    std::shared_ptr<QvLegatoZoneTypeFeatureDynamicLayerModel> addDynamicLayer() { return dynamicLayers.add(); }

    void reset();
    void push() const;
    void copySettingsTo(QvLegatoZoneTypeFeatureModel& target) const;
};

} // namespace Sampler
