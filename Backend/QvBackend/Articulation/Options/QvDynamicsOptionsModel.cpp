#include "QvBackend/Articulation/Options/QvDynamicsOptionsModel.h"

namespace Sampler
{

QvDynamicsOptionsModel::QvDynamicsOptionsModel(const QvPatchSet& patchSet)
    : PatchSettings(patchSet),
      dynamicLayers(patchSet, {&QvPatch::dynamicLayers, &QvPatch::addDynamicLayer, &QvPatch::resetDynamicLayers}),
      conSordinoBands(patchSet, {&QvPatch::conSordinoBands, &QvPatch::addConSordinoBand, nullptr})
{
}

void QvDynamicsOptionsModel::reset()
{
    const RedeployBatch batch;
    PatchSettings::reset();
    dynamicLayers.reset();
}

void QvDynamicsOptionsModel::push() const
{
    const RedeployBatch batch;
    PatchSettings::push();
    conSordinoBands.push();
    dynamicLayers.push();
}

void QvDynamicsOptionsModel::copySettingsTo(QvDynamicsOptionsModel& target) const
{
    const RedeployBatch batch;
    // Copy the bands of the equaliser first. If the next line turns con sordino on, the equaliser is created with the
    // bands that exist at that moment.
    conSordinoBands.appendCopiesTo(target.conSordinoBands);
    PatchSettings::copySettingsTo(target);
    dynamicLayers.appendCopiesTo(target.dynamicLayers);
}

} // namespace Sampler
