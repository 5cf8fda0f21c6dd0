#include "QvBackend/Articulation/Options/QvMainOptionsModel.h"

#include "QvBackend/Patch/QvPatchSet.h"
#include "QvBackend/Processing/Midi/MIDIUtils.h"

namespace Sampler
{

QvMainOptionsModel::QvMainOptionsModel(QvModelBubblingNode* articulation, const QvPatchSet& patchSet)
    : QvModelBubblingNode(articulation), patches(patchSet)
{
}

void QvMainOptionsModel::setSwitchValueExt(int value)
{
    switchValue.store(value);
    onArticulationSwitchChangedInternal();
}

void QvMainOptionsModel::setSwitchIsRangeExt(bool value)
{
    switchIsRange.store(value);
    onArticulationSwitchChanged();
}

void QvMainOptionsModel::setKeyswitchNote(const std::string& noteName)
{
    switchValue.set(MIDIUtils::getNoteNumber(noteName));
}

std::string QvMainOptionsModel::getKeyswitchNote() const
{
    return MIDIUtils::getNoteName(switchValue.get());
}

void QvMainOptionsModel::reset()
{
    const RedeployBatch batch;
    resetAll(switchValue, switchIsRange, purge, releases, sustainPedalEnabled, definedReleases, modwheelControl,
             definedModWheelControl, xfade, definedXFade, timestretch, releaseVolume, definedReleaseVolume,
             autoSustainEnabled);
}

void QvMainOptionsModel::push() const
{
    const RedeployBatch batch;
    pushPurge(purge.get());
    pushReleases(releases.get());
    pushSustainPedalEnabled(sustainPedalEnabled.get());
    pushDefinedReleases(definedReleases.get());
    pushModWheelControl(modwheelControl.get());
    pushDefinedModWheelControl(definedModWheelControl.get());
    pushXFade(xfade.get());
    pushDefinedXFade(definedXFade.get());
    pushTimestretch(timestretch.get());
    pushReleaseVolume(releaseVolume.get());
    pushDefinedReleaseVolume(definedReleaseVolume.get());
    pushAutoSustain(autoSustainEnabled.get());
    pushHasAlternativeRelease(hasAlternativeRelease.get());
    pushAlternativeReleaseCC(alternativeReleaseCC.get());
}

void QvMainOptionsModel::copySettingsTo(QvMainOptionsModel& target) const
{
    using Self = QvMainOptionsModel;
    const RedeployBatch batch;
    copyProperties(*this, target, &Self::switchValue, &Self::switchIsRange, &Self::purge, &Self::canUseReleases,
                   &Self::releases, &Self::sustainPedalEnabled, &Self::modwheelControl, &Self::xfade,
                   &Self::timestretch, &Self::releaseVolume, &Self::autoSustainEnabled, &Self::canUseAutoSustain,
                   &Self::hasAlternativeRelease, &Self::alternativeReleaseCC);
    // The copy plays the same files, and only what differs from these is applied to them.
    copyProperties(*this, target, &Self::definedReleases, &Self::definedReleaseVolume, &Self::definedXFade,
                   &Self::definedModWheelControl);
}

void QvMainOptionsModel::pushPurge(bool value) const
{
    patches.push(&QvPatch::articulationPurge, &QvPatch::setArticulationPurgeExt, value);
    // Unloading takes time, and any MIDI event ends a purge. The patches that came after that have to come back too.
    if (value && !purge.get())
        pushPurge(false);
}

void QvMainOptionsModel::pushReleases(bool value) const
{
    patches.push(&QvPatch::articulationReleases, &QvPatch::setArticulationReleasesExt, value);
}

void QvMainOptionsModel::pushDefinedReleases(bool value) const
{
    patches.push(&QvPatch::articulationDefinedReleases, value);
}

void QvMainOptionsModel::pushReleaseVolume(float value) const
{
    patches.push(&QvPatch::articulationReleaseVolume, &QvPatch::setArticulationReleaseVolumeExt, value);
}

void QvMainOptionsModel::pushDefinedReleaseVolume(float value) const
{
    patches.push(&QvPatch::articulationDefinedReleaseVolume, value);
}

void QvMainOptionsModel::pushHasAlternativeRelease(bool value) const
{
    patches.push(&QvPatch::articulationHasAlternativeRelease, value);
}

void QvMainOptionsModel::pushAlternativeReleaseCC(int value) const
{
    patches.push(&QvPatch::articulationAlternativeReleaseCC, value);
}

void QvMainOptionsModel::pushXFade(bool value) const
{
    patches.push(&QvPatch::articulationXFade, &QvPatch::setArticulationXFadeExt, value);
}

void QvMainOptionsModel::pushDefinedXFade(bool value) const
{
    patches.push(&QvPatch::articulationDefinedXFade, value);
}

void QvMainOptionsModel::pushModWheelControl(bool value) const
{
    patches.push(&QvPatch::articulationModWheelControl, &QvPatch::setArticulationModWheelControlExt, value);
}

void QvMainOptionsModel::pushDefinedModWheelControl(bool value) const
{
    patches.push(&QvPatch::articulationDefinedModWheelControl, value);
}

void QvMainOptionsModel::pushTimestretch(float value) const
{
    patches.push(&QvPatch::articulationTimestretch, &QvPatch::setArticulationTimestretchExt, value);
}

void QvMainOptionsModel::pushSustainPedalEnabled(bool value) const
{
    patches.push(&QvPatch::articulationSustainPedalEnabled, &QvPatch::setArticulationSustainPedalEnabledExt, value);
}

void QvMainOptionsModel::pushAutoSustain(bool value) const
{
    patches.push(&QvPatch::articulationAutoSustain, &QvPatch::setArticulationAutoSustainExt, value);
}

} // namespace Sampler
