/*
 * Copies the complete state of an articulation into its patches. push() renews the preload
 * listeners and lets pushSettings() run through the functions below, one for each value, and
 * through the push() of each option group. Most of these functions hand a value to patchSet.push()
 * together with the patch property that mirrors it and, for many values, a setter of the patch.
 * The variation CC value and the zone range loop over a snapshot of the patches instead. The
 * redeploys that the values cause are gathered in one batch.
 */
#include "QvBackend/Articulation/QvArticulationModel.h"

namespace Sampler
{

void QvArticulationModel::push()
{
    // Listeners of an earlier push() go first, so that a repeated call doesn't leave two of them
    // on a patch. They are added again only after the settings are written, so a stage change
    // during that step doesn't reach onPreloadStageChanged().
    removePreloadStageListeners();
    pushSettings();
    for (const auto& patch : patchSet.snapshot())
        patch->preloadStage.add(this, &QvArticulationModel::onPreloadStageChanged);
}

void QvArticulationModel::pushSettings() const
{
    // Stays open until the function returns, so that a patch is rebuilt once for all values and
    // not once for each changed setting.
    const RedeployBatch batch;
    pushId(id.get());
    pushTitle(title.get());
    pushEnabled(enabled.get());
    pushVolume(volume.get());
    pushKeyRangeLow(keyRangeLow.get());
    pushDefinedKeyRangeLow(definedKeyRangeLow.get());
    pushKeyRangeHigh(keyRangeHigh.get());
    pushDefinedKeyRangeHigh(definedKeyRangeHigh.get());
    pushKeyRangeExclusions(keyRangeExclusions.get());
    pushTransposition(transposition.get());
    pushSoftVoiceLimit(softVoiceLimit.get());
    pushSoftVoiceFadeOutTime(softVoiceFadeOutTime.get());
    pushVariationCCValue(variationCCValue.get());
    // The option groups write their own values while the batch is still open, so their changes
    // count towards the same rebuild.
    tempoSettings.push();
    pushTempoSync(tempoSync.get());
    mainOptions.push();
    roundRobinOptions.push();
    dynamicsOptions.push();
    envelopeOptions.push();
    legatoOptions.push();
    pushAutoSustainMute(autoSustainMute.get());
    pushPatchClusterIndex(patchClusterIndex.get());
    pushPolyMapPlace();
}

/// A handler of the activation events, or another thread, may switch it again before and while it is pushed.
void QvArticulationModel::pushCurrentActive() const
{
    // If `active` is true and a handler sets it to false during pushActive(true), equals(true)
    // fails, and a second pass writes false. The loop ends only when the value written last is
    // still the current one.
    bool pushed = false;
    do
    {
        pushed = active.get();
        pushActive(pushed);
    } while (!active.equals(pushed));
}

void QvArticulationModel::pushPolyMapPlace() const
{
    // The zone range is written before the flag, so a patch that learns that it is in the poly map
    // already has its range.
    pushCurrentActive();
    pushPolyMapZoneRange(polyMapZoneRange.get());
    pushIsInPolyMap(isInPolyMap.get());
}

void QvArticulationModel::pushVariationCCValue(int value) const
{
    // The patch's setter takes a second argument, for which 0 is passed, so the call is wrapped in
    // a lambda. The lambda ignores its own parameter and uses the captured value.
    for (const auto& patch : patchSet.snapshot())
        patch->variationCCValue.setThrough(value, [&](int) { patch->setVariationCCValueFromMidiEvent(value, 0); });
}

void QvArticulationModel::pushPolyMapZoneRange(const QvPolyMapZoneRange& value) const
{
    for (const auto& patch : patchSet.snapshot())
        patch->setPolyMapZoneRange(value);
}

// The id, the title and the defined key range name only a property of the patch. The other values
// that go through patchSet also name a setter.
void QvArticulationModel::pushId(const std::string& value) const
{
    patchSet.push(&QvPatch::articulationId, value);
}

void QvArticulationModel::pushTitle(const std::string& value) const
{
    patchSet.push(&QvPatch::articulationTitle, value);
}

void QvArticulationModel::pushEnabled(bool value) const
{
    patchSet.push(&QvPatch::articulationEnabled, &QvPatch::setArticulationEnabledExt, value);
}

// Makes one pass with a fixed value and doesn't notice if `active` changes meanwhile. Use
// pushCurrentActive() to write the current state.
void QvArticulationModel::pushActive(bool value) const
{
    patchSet.push(&QvPatch::articulationActive, &QvPatch::setArticulationActiveExt, value);
}

void QvArticulationModel::pushVolume(float value) const
{
    patchSet.push(&QvPatch::articulationVolume, &QvPatch::setArticulationVolumeExt, value);
}

void QvArticulationModel::pushKeyRangeLow(int value) const
{
    patchSet.push(&QvPatch::articulationKeyRangeLow, &QvPatch::setArticulationKeyRangeLowExt, value);
}

void QvArticulationModel::pushKeyRangeHigh(int value) const
{
    patchSet.push(&QvPatch::articulationKeyRangeHigh, &QvPatch::setArticulationKeyRangeHighExt, value);
}

void QvArticulationModel::pushKeyRangeExclusions(const KeySet& keys) const
{
    patchSet.push(&QvPatch::articulationKeyRangeExclusions, &QvPatch::setArticulationKeyRangeExclusionsExt, keys);
}

void QvArticulationModel::pushDefinedKeyRangeLow(int value) const
{
    patchSet.push(&QvPatch::articulationDefinedKeyRangeLow, value);
}

void QvArticulationModel::pushDefinedKeyRangeHigh(int value) const
{
    patchSet.push(&QvPatch::articulationDefinedKeyRangeHigh, value);
}

void QvArticulationModel::pushTransposition(int value) const
{
    patchSet.push(&QvPatch::articulationTransposition, &QvPatch::setArticulationTranspositionExt, value);
}

void QvArticulationModel::pushTempoSync(bool value) const
{
    patchSet.push(&QvPatch::articulationTempoSync, &QvPatch::setArticulationTempoSyncExt, value);
}

void QvArticulationModel::pushPatchClusterIndex(int value) const
{
    patchSet.push(&QvPatch::articulationPatchClusterIndex, &QvPatch::setArticulationPatchClusterIndexExt, value);
}

void QvArticulationModel::pushAutoSustainMute(bool value) const
{
    patchSet.push(&QvPatch::articulationAutoSustainMute, &QvPatch::setArticulationAutoSustainMuteExt, value);
}

void QvArticulationModel::pushSoftVoiceLimit(int value) const
{
    patchSet.push(&QvPatch::articulationSoftVoiceLimit, &QvPatch::setArticulationSoftVoiceLimitExt, value);
}

void QvArticulationModel::pushSoftVoiceFadeOutTime(float value) const
{
    patchSet.push(&QvPatch::articulationSoftVoiceFadeOutTime, &QvPatch::setArticulationSoftVoiceFadeOutTimeExt, value);
}

void QvArticulationModel::pushIsInPolyMap(bool value) const
{
    patchSet.push(&QvPatch::isInPolyMap, &QvPatch::setIsInPolyMapExt, value);
}

} // namespace Sampler
