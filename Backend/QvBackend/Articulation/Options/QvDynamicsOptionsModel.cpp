#include "QvBackend/Articulation/Options/QvDynamicsOptionsModel.h"

namespace Sampler
{

void QvDynamicLayerModel::reset()
{
    resetAll(enabled, loudness, definedLoudness);
}

void QvDynamicLayerModel::push() const
{
    pushEnabled(enabled.get());
    pushLoudness(loudness.get());
    pushDefinedLoudness(definedLoudness.get());
}

void QvDynamicLayerModel::copySettingsTo(QvDynamicLayerModel& target) const
{
    using Self = QvDynamicLayerModel;
    copyProperties(*this, target, &Self::title, &Self::enabled, &Self::loudness);
}

void QvConSordinoBandModel::push() const
{
    pushFrequency(frequency.get());
    pushQFactor(qFactor.get());
    pushGain(gain.get());
}

void QvConSordinoBandModel::copySettingsTo(QvConSordinoBandModel& target) const
{
    using Self = QvConSordinoBandModel;
    copyProperties(*this, target, &Self::frequency, &Self::qFactor, &Self::gain);
}

QvDynamicsOptionsModel::QvDynamicsOptionsModel(const QvPatchSet& patchSet)
    : dynamicLayers(patchSet, {&QvPatch::dynamicLayers, &QvPatch::addDynamicLayer, &QvPatch::resetDynamicLayers}),
      conSordinoBands(patchSet, {&QvPatch::conSordinoBands, &QvPatch::addConSordinoBand, nullptr}),
      patches(patchSet)
{
}

std::shared_ptr<QvDynamicLayerModel> QvDynamicsOptionsModel::addDynamicLayer()
{
    return dynamicLayers.add();
}

std::shared_ptr<QvConSordinoBandModel> QvDynamicsOptionsModel::addConSordinoBand()
{
    return conSordinoBands.add();
}

void QvDynamicsOptionsModel::reset()
{
    const RedeployBatch batch;
    resetAll(niente, softLowLayer, conSordino, cutOffFilter, filterRange, volumeRange);
    dynamicLayers.reset();
}

void QvDynamicsOptionsModel::push() const
{
    const RedeployBatch batch;
    pushNiente(niente.get());
    pushSoftLowLayer(softLowLayer.get());
    pushConSordino(conSordino.get());
    conSordinoBands.push();
    pushCutOffFilter(cutOffFilter.get());
    pushFilterRange(filterRange.get());
    pushVolumeRange(volumeRange.get());
    dynamicLayers.push();
}

void QvDynamicsOptionsModel::copySettingsTo(QvDynamicsOptionsModel& target) const
{
    using Self = QvDynamicsOptionsModel;
    const RedeployBatch batch;
    copyProperties(*this, target, &Self::niente, &Self::softLowLayer);
    // Switching con sordino on builds the equalizer from the bands that are there.
    conSordinoBands.appendCopiesTo(target.conSordinoBands);
    copyProperties(*this, target, &Self::conSordino, &Self::cutOffFilter, &Self::filterRange, &Self::volumeRange);
    dynamicLayers.appendCopiesTo(target.dynamicLayers);
}

void QvDynamicsOptionsModel::pushNiente(bool value) const
{
    patches.push(&QvPatch::articulationNiente, &QvPatch::setArticulationNienteExt, value);
}

void QvDynamicsOptionsModel::pushSoftLowLayer(bool value) const
{
    patches.push(&QvPatch::articulationSoftLowLayer, &QvPatch::setArticulationSoftLowLayerExt, value);
}

void QvDynamicsOptionsModel::pushConSordino(bool value) const
{
    patches.push(&QvPatch::articulationConSordino, &QvPatch::setArticulationConSordinoExt, value);
}

void QvDynamicsOptionsModel::pushCutOffFilter(bool value) const
{
    patches.push(&QvPatch::articulationCutOffFilter, &QvPatch::setArticulationCutOffFilterExt, value);
}

void QvDynamicsOptionsModel::pushFilterRange(float value) const
{
    patches.push(&QvPatch::articulationFilterRange, &QvPatch::setArticulationFilterRangeExt, value);
}

void QvDynamicsOptionsModel::pushVolumeRange(float value) const
{
    patches.push(&QvPatch::articulationVolumeRange, &QvPatch::setArticulationVolumeRangeExt, value);
}

} // namespace Sampler
