/*
 * Extends resetting, pushing and copying of a transition type to its dynamic layers, which the
 * base class doesn't cover.
 */
#include "QvBackend/Articulation/Legato/QvLegatoZoneTypeFeatureModel.h"

namespace Sampler
{

// `dynamicLayers` uses `entries` of the base class, which is initialised first, because
// `patchEntries` has been moved from by then.
QvLegatoZoneTypeFeatureModel::QvLegatoZoneTypeFeatureModel(QvPatchEntries<Entry> patchEntries)
    : PatchSettings(std::move(patchEntries)),
      dynamicLayers(entries, {&Entry::dynamicLayers, &Entry::addDynamicLayer, &Entry::resetDynamicLayers})
{
}

void QvLegatoZoneTypeFeatureModel::reset()
{
    PatchSettings::reset();
    dynamicLayers.reset();
}

void QvLegatoZoneTypeFeatureModel::push() const
{
    PatchSettings::push();
    dynamicLayers.push();
}

void QvLegatoZoneTypeFeatureModel::copySettingsTo(QvLegatoZoneTypeFeatureModel& target) const
{
    PatchSettings::copySettingsTo(target);
    dynamicLayers.appendCopiesTo(target.dynamicLayers);
}

} // namespace Sampler
