/*
 * Keeps the legato settings and four lists of zones and transition types in step with the patches.
 * Resetting, pushing and copying handle the plain settings first and then each list, within one
 * `RedeployBatch`. A changed `fromValue` of a speed or velocity zone arrives here as an event,
 * upon which the values of that axis are sorted and the whole list is pushed.
 */
#include "QvBackend/Articulation/Legato/QvLegatoOptionsModel.h"

namespace Sampler
{

namespace
{

// Collects the values, sorts them, and hands them out again by position. For example, if the speed
// zones have 300, 100 and -1, and the last is set to 200, they end up with 300, 200 and 100: the
// changed zone has 100, and its neighbour 200.
template <typename Zone, typename Order>
void sortFromValues(const ElementList<Zone>& list, Order order)
{
    const auto zones = list.snapshot();
    std::vector<typename decltype(Zone::fromValue)::Value> values;
    for (const auto& zone : zones)
        values.push_back(zone->fromValue.get());
    std::ranges::stable_sort(values, order);
    // `store` doesn't notify, so this doesn't trigger the event that started the sorting.
    for (std::size_t i = 0; i < zones.size(); ++i)
        zones[i]->fromValue.store(values[i]);
}

} // namespace

QvLegatoOptionsModel::QvLegatoOptionsModel(const QvPatchSet& patchSet)
    : QvModelBubblingNode(nullptr),
      PatchSettings(patchSet),
      zoneTypeFeatures(patchSet, {&QvPatch::legatoZoneTypeFeatures, &QvPatch::addLegatoZoneTypeFeature,
                                  &QvPatch::resetLegatoZoneTypeFeatures}),
      speedZones(patchSet, {&QvPatch::legatoSpeedZones, &QvPatch::addLegatoSpeedZone, &QvPatch::resetLegatoSpeedZones}),
      velocityZones(patchSet, {&QvPatch::legatoVelocityZones, &QvPatch::addLegatoVelocityZone,
                               &QvPatch::resetLegatoVelocityZones}),
      zones(patchSet, {&QvPatch::legatoZones, &QvPatch::addLegatoZone, &QvPatch::resetLegatoZones})
{
}

std::shared_ptr<QvLegatoZoneTypeFeatureModel> QvLegatoOptionsModel::addLegatoZoneTypeFeature()
{
    return zoneTypeFeatures.add();
}

std::shared_ptr<QvLegatoSpeedZoneModel> QvLegatoOptionsModel::addLegatoSpeedZone()
{
    // The new zone gets this object as its parent, so that its `fromValue` events arrive here.
    return speedZones.add(this);
}

std::shared_ptr<QvLegatoVelocityZoneModel> QvLegatoOptionsModel::addLegatoVelocityZone()
{
    return velocityZones.add(this);
}

std::shared_ptr<QvLegatoZoneModel> QvLegatoOptionsModel::addLegatoZone()
{
    return zones.add();
}

std::shared_ptr<QvLegatoZoneModel> QvLegatoOptionsModel::getLegatoZone(std::size_t speedZone,
                                                                       std::size_t velocityZone) const
{
    // The comparison is exact: a zone whose number is 0 isn't found as a match for other numbers.
    // `std::cmp_equal` keeps a negative `int` from matching a huge unsigned number.
    return zones.find(
        [&](const QvLegatoZoneModel& zone) {
            return std::cmp_equal(zone.speedZone.get(), speedZone) &&
                   std::cmp_equal(zone.velocityZone.get(), velocityZone);
        });
}

void QvLegatoOptionsModel::reset()
{
    const RedeployBatch batch;
    PatchSettings::reset();
    zoneTypeFeatures.reset();
    speedZones.reset();
    velocityZones.reset();
    zones.reset();
}

void QvLegatoOptionsModel::push() const
{
    const RedeployBatch batch;
    PatchSettings::push();
    zoneTypeFeatures.push();
    speedZones.push();
    velocityZones.push();
    zones.push();
}

void QvLegatoOptionsModel::copySettingsTo(QvLegatoOptionsModel& target) const
{
    const RedeployBatch batch;
    PatchSettings::copySettingsTo(target);
    zoneTypeFeatures.appendCopiesTo(target.zoneTypeFeatures);
    // The copies report to the target, not to this object.
    speedZones.appendCopiesTo(target.speedZones, &target);
    velocityZones.appendCopiesTo(target.velocityZones, &target);
    zones.appendCopiesTo(target.zones);
}

void QvLegatoOptionsModel::sortLegatoSpeedZones()
{
    sortFromValues(speedZones, std::greater());
}

void QvLegatoOptionsModel::sortLegatoVelocityZones()
{
    sortFromValues(velocityZones, std::less());
}

void QvLegatoOptionsModel::onLegatoSpeedZoneFromValueChanged()
{
    sortLegatoSpeedZones();
    // Pushes all zones, as sorting may have changed more than one. It has to come after sorting,
    // or the patches would get the unsorted values.
    speedZones.push();
}

void QvLegatoOptionsModel::onLegatoVelocityZoneFromValueChanged()
{
    sortLegatoVelocityZones();
    velocityZones.push();
}

} // namespace Sampler
