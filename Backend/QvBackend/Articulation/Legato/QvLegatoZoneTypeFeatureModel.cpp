#include "QvBackend/Articulation/Legato/QvLegatoZoneTypeFeatureModel.h"

namespace Sampler
{

QvLegatoZoneTypeFeatureModel::QvLegatoZoneTypeFeatureModel(QvPatchEntries<Entry> patchEntries)
    : dynamicLayers(patchEntries, {&Entry::dynamicLayers, &Entry::addDynamicLayer, &Entry::resetDynamicLayers}),
      entries(std::move(patchEntries))
{
}

std::shared_ptr<QvLegatoZoneTypeFeatureDynamicLayerModel> QvLegatoZoneTypeFeatureModel::addDynamicLayer()
{
    return dynamicLayers.add();
}

void QvLegatoZoneTypeFeatureModel::reset()
{
    resetAll(id, title, hold, decay, decaySlope);
    dynamicLayers.reset();
}

void QvLegatoZoneTypeFeatureModel::push() const
{
    pushId(id.get());
    pushTitle(title.get());
    pushHold(hold.get());
    pushDecay(decay.get());
    pushDecaySlope(decaySlope.get());
    dynamicLayers.push();
}

void QvLegatoZoneTypeFeatureModel::copySettingsTo(QvLegatoZoneTypeFeatureModel& target) const
{
    using Self = QvLegatoZoneTypeFeatureModel;
    copyProperties(*this, target, &Self::id, &Self::title, &Self::hold, &Self::decay, &Self::decaySlope);
    dynamicLayers.appendCopiesTo(target.dynamicLayers);
}

} // namespace Sampler
