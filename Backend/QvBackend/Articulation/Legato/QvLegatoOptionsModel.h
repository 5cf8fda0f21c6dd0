// Whether and how one articulation connects its notes.

#pragma once

#include "QvBackend/Articulation/Legato/QvLegatoZoneModels.h"
#include "QvBackend/Articulation/Legato/QvLegatoZoneTypeFeatureModel.h"

namespace Sampler
{

/// The root of a small tree of its own: its zones' events end here. Message thread; the audio thread reads `legato`.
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
    /// Their starts descend.
    QvMirroredList<QvLegatoSpeedZoneModel> speedZones;
    /// Their starts ascend.
    QvMirroredList<QvLegatoVelocityZoneModel> velocityZones;
    QvMirroredList<QvLegatoZoneModel> zones;

    std::shared_ptr<QvLegatoZoneTypeFeatureModel> addLegatoZoneTypeFeature();
    // Give a new speed or velocity zone its start before adding the next: its -1 is sorted like any other start.
    std::shared_ptr<QvLegatoSpeedZoneModel> addLegatoSpeedZone();
    std::shared_ptr<QvLegatoVelocityZoneModel> addLegatoVelocityZone();
    std::shared_ptr<QvLegatoZoneModel> addLegatoZone();

    /// The first zone in that cell, or null.
    std::shared_ptr<QvLegatoZoneModel> getLegatoZone(std::size_t speedZone, std::size_t velocityZone) const;

    void reset();
    void push() const;
    void copySettingsTo(QvLegatoOptionsModel& target) const;

    // Only the starts move; the zones keep their places. Neither pushes nor notifies.
    void sortLegatoSpeedZones();
    void sortLegatoVelocityZones();

    void onLegatoSpeedZoneFromValueChanged() override;
    void onLegatoVelocityZoneFromValueChanged() override;
};

} // namespace Sampler
