// The switch of one articulation, and how its samples are loaded, released and crossfaded.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"
#include "QvBackend/ModelTree/KeySet.h"
#include "QvBackend/ModelTree/QvModelBubblingNode.h"

namespace Sampler
{

class QvPatchSet;

/// The "can use", "has" and "defined" values come from the library. The audio thread reads the switch and un-purges.
class QvMainOptionsModel : public Model, public QvModelBubblingNode
{
public:
    static constexpr int noSwitchValue = 129;

    QvMainOptionsModel(QvModelBubblingNode* articulation, const QvPatchSet& patchSet);

    /// A note, a program, a controller value or a channel, by the instrument's switch type.
    Property<int> switchValue{noSwitchValue, [this](int) { onArticulationSwitchChangedInternal(); }};
    Property<bool> switchIsRange{false, [this](bool) { onArticulationSwitchChanged(); }};
    Property<bool> purge{false, [this](bool value) { pushPurge(value); }};

    Property<bool> canUseReleases;
    Property<bool> releases{true, [this](bool value) { pushReleases(value); }};
    Property<bool> definedReleases{true, [this](bool value) { pushDefinedReleases(value); }};
    Property<float> releaseVolume{0.0f, [this](float value) { pushReleaseVolume(value); }};
    Property<float> definedReleaseVolume{0.0f, [this](float value) { pushDefinedReleaseVolume(value); }};
    Property<bool> hasAlternativeRelease{false, [this](bool value) { pushHasAlternativeRelease(value); }};
    Property<int> alternativeReleaseCC{30, [this](int value) { pushAlternativeReleaseCC(value); }};

    Property<bool> xfade{false, [this](bool value) { pushXFade(value); }};
    Property<bool> definedXFade{false, [this](bool value) { pushDefinedXFade(value); }};
    Property<bool> modwheelControl{false, [this](bool value) { pushModWheelControl(value); }};
    Property<bool> definedModWheelControl{false, [this](bool value) { pushDefinedModWheelControl(value); }};
    Property<float> timestretch{0.0f, [this](float value) { pushTimestretch(value); }};

    Property<bool> sustainPedalEnabled{true, [this](bool value) { pushSustainPedalEnabled(value); }};
    Property<bool> canUseAutoSustain;
    Property<bool> autoSustainEnabled{false, [this](bool value) { pushAutoSustain(value); }};

    KeySet getSwitchBitmap() const { return makeSwitchBitmap(switchValue.get(), switchIsRange.get()); }

    // These raise the switch event, but neither compare nor notify.
    void setSwitchValueExt(int value);
    void setSwitchIsRangeExt(bool value);
    /// The articulation's sort value stays behind until its updateChildSwitchValue().
    void setSwitchValueNoNotification(int value) { switchValue.store(value); }

    void setKeyswitchNote(const std::string& noteName);
    std::string getKeyswitchNote() const;

    /// Keeps what the articulation offers: the "can use" flags and the alternative release.
    void reset();
    void push() const;
    void copySettingsTo(QvMainOptionsModel& target) const;

    void pushPurge(bool value) const;
    void pushReleases(bool value) const;
    void pushDefinedReleases(bool value) const;
    void pushReleaseVolume(float value) const;
    void pushDefinedReleaseVolume(float value) const;
    void pushHasAlternativeRelease(bool value) const;
    void pushAlternativeReleaseCC(int value) const;
    void pushXFade(bool value) const;
    void pushDefinedXFade(bool value) const;
    void pushModWheelControl(bool value) const;
    void pushDefinedModWheelControl(bool value) const;
    void pushTimestretch(float value) const;
    void pushSustainPedalEnabled(bool value) const;
    void pushAutoSustain(bool value) const;

private:
    const QvPatchSet& patches;
};

} // namespace Sampler
