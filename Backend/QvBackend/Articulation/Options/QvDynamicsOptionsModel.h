// The settings for the dynamics of an articulation. They include the settings of an equaliser that imitates a mute (con
// sordino).

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Articulation/QvMirroredList.h"
#include "QvBackend/Patch/PatchSetting.h"

namespace Sampler
{

class QvDynamicLayerModel : public Model, public PatchSettings<QvDynamicLayerModel, QvPatchDynamicLayer>
{
public:
    using PatchSettings::PatchSettings;

    PatchSetting<std::string, Entry> title{*this, {}, &Entry::title};
    PatchSetting<bool, Entry> enabled{*this, true, &Entry::enabled, &Entry::setEnabledExt};
    PatchSetting<float, Entry> loudness{*this, 0.0f, &Entry::loudness, &Entry::setLoudnessExt};
    PatchSetting<float, Entry> definedLoudness{*this, 0.0f, &Entry::definedLoudness};
};

/// A band of the equaliser that imitates the sound of an instrument with a mute (con sordino). Changes are only audible
/// after the next Patch::redeploy().
class QvConSordinoBandModel : public Model, public PatchSettings<QvConSordinoBandModel, QvPatchConSordinoBand>
{
public:
    using PatchSettings::PatchSettings;

    PatchSetting<double, Entry> frequency{*this, 0.0, &Entry::frequency};
    PatchSetting<double, Entry> qFactor{*this, 0.0, &Entry::qFactor};
    PatchSetting<double, Entry> gain{*this, 0.0, &Entry::gain};
};

/// Message thread only.
class QvDynamicsOptionsModel : public Model, public PatchSettings<QvDynamicsOptionsModel>
{
public:
    explicit QvDynamicsOptionsModel(const QvPatchSet& patchSet);

    PatchSetting<bool> niente{*this, false, &QvPatch::articulationNiente, &QvPatch::setArticulationNienteExt};
    PatchSetting<bool> softLowLayer{*this, false, &QvPatch::articulationSoftLowLayer,
                                    &QvPatch::setArticulationSoftLowLayerExt};
    PatchSetting<bool> conSordino{*this, false, &QvPatch::articulationConSordino,
                                  &QvPatch::setArticulationConSordinoExt};
    PatchSetting<bool> cutOffFilter{*this, false, &QvPatch::articulationCutOffFilter,
                                    &QvPatch::setArticulationCutOffFilterExt};
    PatchSetting<float> filterRange{*this, 0.0f, &QvPatch::articulationFilterRange,
                                    &QvPatch::setArticulationFilterRangeExt};
    /// The difference between the softest and the loudest volume: 0 stands for 0 dB, and 1 for 80 dB.
    PatchSetting<float> volumeRange{*this, 0.0f, &QvPatch::articulationVolumeRange,
                                    &QvPatch::setArticulationVolumeRangeExt};

    QvMirroredList<QvDynamicLayerModel> dynamicLayers;
    QvMirroredList<QvConSordinoBandModel> conSordinoBands;

    std::shared_ptr<QvDynamicLayerModel> addDynamicLayer() { return dynamicLayers.add(); }
    std::shared_ptr<QvConSordinoBandModel> addConSordinoBand() { return conSordinoBands.add(); }

    /// Resets everything except `conSordinoBands`.
    void reset();
    void push() const;
    void copySettingsTo(QvDynamicsOptionsModel& target) const;
};

} // namespace Sampler
