// Whether and how one articulation connects its notes.

#pragma once

#include "QvBackend/Articulation/Legato/QvLegatoZoneModels.h"
#include "QvBackend/Articulation/Legato/QvLegatoZoneTypeFeatureModel.h"

namespace Sampler
{

/// The root of a small tree of its own: its zones' events end here. Message thread; the audio thread reads `legato`.
class QvLegatoOptionsModel : public Model, public QvModelBubblingNode
{
public:
    explicit QvLegatoOptionsModel(const QvPatchSet& patchSet);

    Property<bool> canUseAdaptiveLegato{false, [this](bool value) { pushCanUseAdaptiveLegato(value); }};
    Property<bool> legato{false, [this](bool value) { pushLegato(value); }};
    Property<float> legatoVolume{0.0f, [this](float value) { pushLegatoVolume(value); }};
    Property<float> legatoReleaseVolume{0.0f, [this](float value) { pushLegatoReleaseVolume(value); }};
    Property<float> legatoReleaseVolumeRange{0.0f, [this](float value) { pushLegatoReleaseVolumeRange(value); }};
    Property<int> secondLongNoteStartOffset{0, [this](int value) { pushLegatoSecondLongNoteStartOffset(value); }};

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

    void pushCanUseAdaptiveLegato(bool value) const;
    void pushLegato(bool value) const;
    void pushLegatoVolume(float value) const;
    void pushLegatoReleaseVolume(float value) const;
    void pushLegatoReleaseVolumeRange(float value) const;
    void pushLegatoSecondLongNoteStartOffset(int value) const;

private:
    const QvPatchSet& patches;
};

} // namespace Sampler
