/*
 * Resets, pushes and copies the settings of a legato zone by naming each one, so a new setting has
 * to be added to all three functions.
 */
#include "QvBackend/Articulation/Legato/QvLegatoZoneModels.h"

namespace Sampler
{

void QvLegatoZoneModel::reset()
{
    resetAll(velocityZone, speedZone, zoneTypeId, locked);
}

void QvLegatoZoneModel::push() const
{
    pushVelocityZone(velocityZone.get());
    pushSpeedZone(speedZone.get());
    pushZoneTypeId(zoneTypeId.get());
    pushLocked(locked.get());
}

void QvLegatoZoneModel::copySettingsTo(QvLegatoZoneModel& target) const
{
    using Self = QvLegatoZoneModel;
    copyProperties(*this, target, &Self::velocityZone, &Self::speedZone, &Self::zoneTypeId, &Self::locked);
}

} // namespace Sampler
