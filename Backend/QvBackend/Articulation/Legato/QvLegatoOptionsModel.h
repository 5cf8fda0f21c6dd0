// The legato settings of an articulation. Its zones decide which type of transition is played at which speed and
// velocity.

#pragma once

#include "QvBackend/Articulation/Legato/QvLegatoZoneModels.h"
#include "QvBackend/Articulation/Legato/QvLegatoZoneTypeFeatureModel.h"

namespace Sampler
{

/// Message thread only, but the audio thread may read `legato`. Handles the events of its zones, and doesn't pass them
/// on to the articulation.
class QvLegatoOptionsModel : public Model, public QvModelBubblingNode, public PatchSettings<QvLegatoOptionsModel>
{
public:
    explicit QvLegatoOptionsModel(const QvPatchSet& patchSet);

    PatchSetting<bool> canUseAdaptiveLegato{*this, false, &QvPatch::articulationCanUseAdaptiveLegato};
    PatchSetting<bool> legato{*this, false, &QvPatch::articulationLegato, &QvPatch::setArticulationLegatoExt};
    PatchSetting<float> legatoVolume{*this, 0.0f, &QvPatch::articulationLegatoVolume,
                                     &QvPatch::setArticulationLegatoVolumeExt};
    PatchSetting<float> legatoReleaseVolume{*this, 0.0f, &QvPatch::articulationLegatoReleaseVolume,
                                            &QvPatch::setArticulationLegatoReleaseVolumeExt};
    PatchSetting<float> legatoReleaseVolumeRange{*this, 0.0f, &QvPatch::articulationLegatoReleaseVolumeRange,
                                                 &QvPatch::setArticulationLegatoReleaseVolumeRangeExt};
    PatchSetting<int> secondLongNoteStartOffset{*this, 0, &QvPatch::articulationLegatoSecondLongNoteStartOffset,
                                                &QvPatch::setArticulationLegatoSecondLongNoteStartOffsetExt};

    QvMirroredList<QvLegatoZoneTypeFeatureModel> zoneTypeFeatures;
    /// The zone with the highest `fromValue` comes first.
    QvMirroredList<QvLegatoSpeedZoneModel> speedZones;
    /// The zone with the lowest `fromValue` comes first.
    QvMirroredList<QvLegatoVelocityZoneModel> velocityZones;
    QvMirroredList<QvLegatoZoneModel> zones;

    std::shared_ptr<QvLegatoZoneTypeFeatureModel> addLegatoZoneTypeFeature();
    // The `fromValue` of a new speed or velocity zone is -1. Set it before you add the next zone. After each change,
    // the values of all zones are sorted. So if two zones had the value -1, the value that you set could move to the
    // other zone.
    std::shared_ptr<QvLegatoSpeedZoneModel> addLegatoSpeedZone();
    std::shared_ptr<QvLegatoVelocityZoneModel> addLegatoVelocityZone();
    std::shared_ptr<QvLegatoZoneModel> addLegatoZone();

    /// Returns the first zone with these numbers, or null.
    std::shared_ptr<QvLegatoZoneModel> getLegatoZone(std::size_t speedZone, std::size_t velocityZone) const;

    void reset();
    void push() const;
    void copySettingsTo(QvLegatoOptionsModel& target) const;

    // These two functions sort the values of `fromValue`, but not the zones: each zone keeps its place in the list, and
    // may get the value of another zone. The patches aren't updated, and no listeners are notified.
    void sortLegatoSpeedZones();
    void sortLegatoVelocityZones();

    void onLegatoSpeedZoneFromValueChanged() override;
    void onLegatoVelocityZoneFromValueChanged() override;
};

} // namespace Sampler
