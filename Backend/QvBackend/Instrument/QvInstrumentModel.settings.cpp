// An instrument's own settings: what they bring about, how they are copied, and how they reach its patches.

#include "QvBackend/Instrument/QvInstrumentModel.h"

#include "QvBackend/Scripting/ScriptRunner.h"

namespace Sampler
{

void QvInstrumentModel::setMidiChannelExt(int value)
{
    midiChannel.store(value);
    onInstrumentMidiChannelChanged();
}

void QvInstrumentModel::applyMidiChannel(int value)
{
    setMidiChannelExt(value);
    pushMidiChannel(value);
    followInput();
}

void QvInstrumentModel::applyOmniMode(bool value)
{
    pushOmniMode(value);
    followInput();
}

void QvInstrumentModel::setSortIndexExt(int value)
{
    sortIndex.store(value);
    onInstrumentSortIndexChanged();
}

void QvInstrumentModel::setSoloExt(bool value)
{
    solo.store(value);
    if (value)
        mutedBySolo.set(false);
    onInstrumentSoloChanged(this);
}

void QvInstrumentModel::applySolo(bool value)
{
    setSoloExt(value);
    pushSolo(value);
}

void QvInstrumentModel::onMicPositionSoloChanged(QvMicPositionModel*)
{
    const bool isAnySoloed = micPositions.find([](const auto& position) { return position.solo.get(); }) != nullptr;
    for (const auto& position : micPositions.snapshot())
        if (!position->solo.get())
            position->mutedBySolo.set(isAnySoloed);
}

void QvInstrumentModel::onMicPositionEnabledChanged(QvMicPositionModel*)
{
    // All microphones have to play the same take of a note.
    for (const auto& patch : patchSet.snapshot())
        patch->resetRoundRobinCounter();
    preloadInitiated.set(true);
}

void QvInstrumentModel::onArticulationSelection(QvArticulationModel* articulation)
{
    onArticulationSelection(this, articulation);
}

void QvInstrumentModel::onArticulationDeselection(QvArticulationModel* articulation)
{
    onArticulationDeselection(this, articulation);
}

void QvInstrumentModel::onArticulationSelectionExtendActive(QvArticulationModel* articulation)
{
    onArticulationSelectionExtendActive(this, articulation);
}

void QvInstrumentModel::onArticulationSelectionExtendActiveRange(QvArticulationModel* articulation)
{
    onArticulationSelectionExtendActiveRange(this, articulation);
}

void QvInstrumentModel::onPolyMapPresetSelection(QvPolyMapPresetModel* preset)
{
    onPolyMapPresetSelection(this, preset);
}

void QvInstrumentModel::onPolyMapPresetDeselection(QvPolyMapPresetModel* preset)
{
    onPolyMapPresetDeselection(this, preset);
}

void QvInstrumentModel::copySettingsTo(QvInstrumentModel& target) const
{
    copyOnlySettingsTo(target);
    copyArticulationsTo(target);
    copyMicPositionsTo(target);
}

void QvInstrumentModel::copyOnlySettingsTo(QvInstrumentModel& target) const
{
    using Self = QvInstrumentModel;
    copyProperties(*this, target, &Self::id, &Self::title, &Self::color, &Self::available, &Self::performanceType,
                   &Self::performanceScript, &Self::keyRangeLow, &Self::keyRangeHigh, &Self::transposition,
                   &Self::instrumentCanUseTempoSettings, &Self::midiChannel, &Self::volume, &Self::mute,
                   &Self::mutedBySolo, &Self::switchMode, &Self::switchType, &Self::polyMapPerformanceMode,
                   &Self::polyMapTrackingType, &Self::variationCC, &Self::syncToHost, &Self::lockToBeat,
                   &Self::autoTempo, &Self::multiplier);
    target.origins.store(origins.get());
    target.patchFileMap = patchFileMap;
    target.scriptRunner->setScript(scriptRunner->getScript());
    target.selected.set(false);
}

void QvInstrumentModel::copyArticulationsTo(QvInstrumentModel& target) const
{
    for (const auto& articulation : articulations.snapshot())
        articulation->copySettingsTo(*target.addArticulation());
}

void QvInstrumentModel::copyMicPositionsTo(QvInstrumentModel& target) const
{
    for (const auto& micPosition : micPositions.snapshot())
        micPosition->copySettingsTo(*target.addMicPosition());
}

void QvInstrumentModel::copyFilemapTo(QvInstrumentModel& target) const
{
    for (const auto& [key, path] : patchFileMap->getEntries())
        target.definePatchFilePath(key.first, key.second, path);
}

void QvInstrumentModel::addOriginsTo(QvInstrumentModel& target) const
{
    auto all = target.origins.get();
    for (const auto& origin : origins.get())
        if (std::ranges::find(all, origin) == all.end())
            all.push_back(origin);
    target.origins.store(all);
}

void QvInstrumentModel::pushId(const std::string& value) const
{
    patchSet.push(&QvPatch::instrumentId, value);
}

void QvInstrumentModel::pushTitle(const std::string& value) const
{
    patchSet.push(&QvPatch::instrumentTitle, value);
}

void QvInstrumentModel::pushMidiChannel(int value) const
{
    patchSet.push(&QvPatch::instrumentMIDIChannel, &QvPatch::setInstrumentMIDIChannelExt, value);
}

void QvInstrumentModel::pushOmniMode(bool value) const
{
    patchSet.push(&QvPatch::instrumentOmniMode, &QvPatch::setInstrumentOmniModeExt, value);
}

void QvInstrumentModel::pushVariationCC(int value) const
{
    patchSet.push(&QvPatch::instrumentVariationCC, value);
}

void QvInstrumentModel::pushVolume(float value) const
{
    patchSet.push(&QvPatch::instrumentVolume, &QvPatch::setInstrumentVolumeExt, value);
}

void QvInstrumentModel::pushMute(bool value) const
{
    patchSet.push(&QvPatch::instrumentMute, &QvPatch::setInstrumentMuteExt, value);
}

void QvInstrumentModel::pushSolo(bool value) const
{
    patchSet.push(&QvPatch::instrumentSolo, &QvPatch::setInstrumentSoloExt, value);
}

void QvInstrumentModel::pushMutedBySolo(bool value) const
{
    patchSet.push(&QvPatch::instrumentMutedBySolo, &QvPatch::setInstrumentMutedBySoloExt, value);
}

void QvInstrumentModel::pushSwitchMode(QvArticulationSwitchMode value) const
{
    patchSet.push(&QvPatch::instrumentSwitchMode, value);
}

void QvInstrumentModel::pushSyncToHost(bool value) const
{
    patchSet.push(&QvPatch::instrumentSyncToHost, &QvPatch::setInstrumentSyncToHostExt, value);
}

void QvInstrumentModel::pushLockToBeat(bool value) const
{
    patchSet.push(&QvPatch::instrumentLockToBeat, &QvPatch::setInstrumentLockToBeatExt, value);
}

void QvInstrumentModel::pushAutoTempo(bool value) const
{
    patchSet.push(&QvPatch::instrumentAutoTempo, &QvPatch::setInstrumentAutoTempoExt, value);
}

void QvInstrumentModel::pushMultiplier(float value) const
{
    patchSet.push(&QvPatch::instrumentTempoMultiplier, value);
}

void QvInstrumentModel::pushTempoIndex(int value) const
{
    patchSet.push(&QvPatch::instrumentTempoIndex, &QvPatch::setInstrumentTempoIndexExt, value);
}

} // namespace Sampler
