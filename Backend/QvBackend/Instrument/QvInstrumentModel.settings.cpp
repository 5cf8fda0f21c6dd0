// An instrument's own settings: what they bring about, and how they are copied.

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
    PatchSettings::copySettingsTo(target);
    copyProperties(*this, target, &Self::color, &Self::available, &Self::performanceType, &Self::performanceScript,
                   &Self::keyRangeLow, &Self::keyRangeHigh, &Self::transposition, &Self::instrumentCanUseTempoSettings,
                   &Self::switchType, &Self::polyMapPerformanceMode, &Self::polyMapTrackingType);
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

} // namespace Sampler
