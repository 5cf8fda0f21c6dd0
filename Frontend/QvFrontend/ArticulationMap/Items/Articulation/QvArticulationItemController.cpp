#include "QvFrontend/ArticulationMap/Items/Articulation/QvArticulationItemController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/ArticulationMap/Editing/MapEdits.h"
#include "QvFrontend/ArticulationMap/Items/Articulation/QvArticulationItemView.h"
#include "QvFrontend/Keyboard/KeyboardMarks.h"

namespace Sampler
{

void QvArticulationItemController::bind(QvArticulationItemView& itemView,
                                        std::shared_ptr<QvArticulationModel> articulationModel,
                                        InstrumentPtr instrumentModel, QvSamplerModel& samplerModel)
{
    articulation = std::move(articulationModel);
    bindChild(itemView, articulation, std::move(instrumentModel), samplerModel);

    auto& state = itemView.getState();
    state.articulationModel = articulation;
    addModelHandler(state.beforePopupEvents, [this, &state] { state.takenSwitchValues = getTakenSwitchValues(); });
}

KeySet QvArticulationItemController::getTakenSwitchValues() const
{
    KeySet taken;
    const int ownValue = articulation->mainOptions.switchValue.get();
    for (const auto& other : instrument->sharedSortList.snapshot())
        if (const int value = getProperties(*other).switchValue.get(); isKey(value) && value != ownValue)
            taken.set(value);
    if (instrument->switchType.equals(QvArticulationSwitchType::KEYSWITCH))
    {
        const auto marks = readKeyboardMarks(*sampler, *instrument, true);
        taken |= marks.playable | marks.otherKeySwitches;
    }
    return taken;
}

void QvArticulationItemController::onClick(juce::ModifierKeys modifiers)
{
    if (modifiers.isShiftDown())
    {
        articulation->selectExtendActiveRange();
        if (countActiveArticulations() == 0)
            articulation->active.set(true);
    }
    else if (modifiers.isCommandDown())
    {
        // A Ctrl-click toggles an articulation. But the last active one has to stay active.
        if (countActiveArticulations() > 1)
            articulation->selectExtendActive();
        else
            articulation->active.set(true);
    }
    else if (!isInstrumentSelected())
        sampler->setSelectedInstrument(instrument);
    // In POLY mode, several articulations can be active. select() would deactivate all others, so only change the
    // selection.
    else if (isPoly(*instrument) && countActiveArticulations() > 1)
        selectWithoutActivating(*sampler, instrument, *articulation);
    else
        articulation->select();
}

void QvArticulationItemController::purge()
{
    articulation->mainOptions.purge.set(true);
}

void QvArticulationItemController::transpose(int semitones)
{
    stepValue(articulation->transposition, semitones, -highestKey, highestKey);
}

void QvArticulationItemController::moveKeyRange(KeyRangeEnd end, int keys)
{
    if (!articulation->keyRangeLocked.get())
        stepValue(end == KeyRangeEnd::low ? articulation->keyRangeLow : articulation->keyRangeHigh, keys, 0,
                  highestKey);
}

float QvArticulationItemController::getPreloadProgress() const
{
    return QvSamplerModel::getPreloadProgressArticulation(articulation.get());
}

bool QvArticulationItemController::isInterestedInLibraryArticulationsDrag(const QvLibraryInstrumentModel& source,
                                                                          const LibraryEntries& entries)
{
    return isSameInstrumentAs(source) && listEntryIds(source, entries).size() == 1;
}

bool QvArticulationItemController::onLibraryArticulationsDropped(const QvLibraryInstrumentModel& source,
                                                                 const LibraryEntries& entries, int)
{
    // Copy these members first, because replaceChild() deletes this controller.
    auto& instance = *sampler;
    const auto owner = instrument;
    if (const auto successor =
            MapEdits::replaceChild(instance, source, listEntryIds(source, entries), owner, articulation))
        selectSuccessor(instance, owner, *successor);
    return true;
}

} // namespace Sampler
