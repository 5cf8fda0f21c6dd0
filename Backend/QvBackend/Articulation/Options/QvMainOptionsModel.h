// The main options of an articulation. They decide how the user selects it, and how its samples are loaded, released
// and crossfaded.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/ModelTree/KeySet.h"
#include "QvBackend/ModelTree/QvModelBubblingNode.h"
#include "QvBackend/Patch/PatchSetting.h"

namespace Sampler
{

/// The values whose names begin with `can`, `has` or `defined` come from the ".qvmf" file of the instrument.
///
/// Message thread only, with two exceptions: the audio thread may read the switch values, and may set `purge` to false.
class QvMainOptionsModel : public Model, public QvModelBubblingNode, public PatchSettings<QvMainOptionsModel>
{
public:
    static constexpr int noSwitchValue = 129;

    QvMainOptionsModel(QvModelBubblingNode* articulation, const QvPatchSet& patchSet);

    /// The value that selects this articulation. Depending on the instrument, this is a note, a program number, a
    /// controller value or a MIDI channel.
    Setting<int> switchValue{*this, noSwitchValue, [this](int) { onArticulationSwitchChangedInternal(); },
                             KeptBy::successors};
    Setting<bool> switchIsRange{*this, false, [this](bool) { onArticulationSwitchChanged(); }, KeptBy::successors};
    Setting<bool> purge{*this, false, [this](bool value) { pushPurge(value); }};

    Setting<bool> canUseReleases{*this, false, KeptBy::reset};
    PatchSetting<bool> releases{*this, true, &QvPatch::articulationReleases, &QvPatch::setArticulationReleasesExt};
    PatchSetting<bool> definedReleases{*this, true, &QvPatch::articulationDefinedReleases};
    PatchSetting<float> releaseVolume{*this, 0.0f, &QvPatch::articulationReleaseVolume,
                                      &QvPatch::setArticulationReleaseVolumeExt};
    PatchSetting<float> definedReleaseVolume{*this, 0.0f, &QvPatch::articulationDefinedReleaseVolume};
    PatchSetting<bool> hasAlternativeRelease{*this, false, &QvPatch::articulationHasAlternativeRelease, nullptr,
                                             KeptBy::reset};
    PatchSetting<int> alternativeReleaseCC{*this, 30, &QvPatch::articulationAlternativeReleaseCC, nullptr,
                                           KeptBy::reset};

    PatchSetting<bool> xfade{*this, false, &QvPatch::articulationXFade, &QvPatch::setArticulationXFadeExt};
    PatchSetting<bool> definedXFade{*this, false, &QvPatch::articulationDefinedXFade};
    PatchSetting<bool> modwheelControl{*this, false, &QvPatch::articulationModWheelControl,
                                       &QvPatch::setArticulationModWheelControlExt};
    PatchSetting<bool> definedModWheelControl{*this, false, &QvPatch::articulationDefinedModWheelControl};
    PatchSetting<float> timestretch{*this, 0.0f, &QvPatch::articulationTimestretch,
                                    &QvPatch::setArticulationTimestretchExt};

    PatchSetting<bool> sustainPedalEnabled{*this, true, &QvPatch::articulationSustainPedalEnabled,
                                           &QvPatch::setArticulationSustainPedalEnabledExt};
    Setting<bool> canUseAutoSustain{*this, false, KeptBy::reset};
    PatchSetting<bool> autoSustainEnabled{*this, false, &QvPatch::articulationAutoSustain,
                                          &QvPatch::setArticulationAutoSustainExt};

    KeySet getSwitchBitmap() const { return makeSwitchBitmap(switchValue.get(), switchIsRange.get()); }

    // The next two functions store the value and tell the instrument that the switch has changed, even if the value is
    // the same as before. They don't notify the listeners of the property.
    void setSwitchValueExt(int value);
    void setSwitchIsRangeExt(bool value);
    /// Doesn't update `sortValue` of the articulation. To do this later, call updateChildSwitchValue().
    void setSwitchValueNoNotification(int value) { switchValue.store(value); }

    void setKeyswitchNote(const std::string& noteName);
    std::string getKeyswitchNote() const;

    void push() const;

private:
    void pushPurge(bool value) const;
};

} // namespace Sampler
