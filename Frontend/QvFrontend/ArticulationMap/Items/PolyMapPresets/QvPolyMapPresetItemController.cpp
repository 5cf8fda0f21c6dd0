#include "QvFrontend/ArticulationMap/Items/PolyMapPresets/QvPolyMapPresetItemController.h"

#include "QvBackend/Articulation/QvPolyMapPresetModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/ArticulationMap/Editing/MapEdits.h"
#include "QvFrontend/ArticulationMap/Items/PolyMapPresets/QvPolyMapPresetItemView.h"

namespace Sampler
{

QvPolyMapPresetItemController::QvPolyMapPresetItemController(MasterController& masterController,
                                                             juce::UndoManager& instanceUndoManager,
                                                             QvControllerBubblingNode* parentNode, Listener& owner)
    : ChildItemController(masterController, instanceUndoManager, parentNode), listener(owner)
{
}

void QvPolyMapPresetItemController::bind(QvPolyMapPresetItemView& itemView,
                                         std::shared_ptr<QvPolyMapPresetModel> presetModel,
                                         InstrumentPtr instrumentModel, QvSamplerModel& samplerModel)
{
    preset = std::move(presetModel);
    itemView.getState().polyMapPresetModel = preset;
    bindChild(itemView, preset, std::move(instrumentModel), samplerModel);
}

void QvPolyMapPresetItemController::onClick(juce::ModifierKeys modifiers)
{
    if (modifiers.isShiftDown())
        return;
    if (modifiers.isCommandDown())
    {
        if (countActiveArticulations() <= 1)
            preset->active.set(true);
    }
    else if (isInstrumentSelected())
        selectChild(*preset);
    else
        listener.selectInstrumentPMP();
}

void QvPolyMapPresetItemController::purge()
{
    for (const auto& member : preset->articulations.snapshot())
        member->mainOptions.purge.set(true);
}

void QvPolyMapPresetItemController::transpose(int semitones)
{
    stepValue(preset->transposition, semitones);
}

void QvPolyMapPresetItemController::moveKeyRange(KeyRangeEnd end, int keys)
{
    stepValue(end == KeyRangeEnd::low ? preset->keyRangeLo : preset->keyRangeHi, keys, 0, highestKey);
}

float QvPolyMapPresetItemController::getPreloadProgress() const
{
    const auto members = preset->articulations.snapshot();
    float progress = 0;
    for (const auto& member : members)
        progress += QvSamplerModel::getPreloadProgressArticulation(member.get()) / static_cast<float>(members.size());
    return progress;
}

bool QvPolyMapPresetItemController::isInterestedInLibraryArticulationsDrag(const QvLibraryInstrumentModel& source,
                                                                           const LibraryEntries& entries)
{
    return isSameInstrumentAs(source) && listEntryIds(source, {{}, entries.presets}).size() == 1;
}

bool QvPolyMapPresetItemController::onLibraryArticulationsDropped(const QvLibraryInstrumentModel& source,
                                                                  const LibraryEntries& entries, int)
{
    // If the old preset was active, activate the new one too. Without an active preset or articulation, the instrument
    // would be silent.
    const bool wasActive = preset->active.get();
    const auto successor = MapEdits::replaceChild(*sampler, source, listEntryIds(source, entries), instrument, preset);
    if (successor && wasActive)
        selectChild(*successor);
    return true;
}

} // namespace Sampler
