#include "QvFrontend/ArticulationMap/Items/MapItemController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Library/Series/QvLibraryInstrumentModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/ArticulationMap/Items/MapItemState.h"
#include "QvFrontend/ArticulationMap/Items/MapItemView.h"

namespace Sampler
{

MapItemController::MapItemController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                     QvControllerBubblingNode* parentNode)
    : Controller(masterController), Undoable(instanceUndoManager), QvControllerBubblingNode(parentNode)
{
}

void MapItemController::bindItem(MapItemView& view, MapItemState& state, InstrumentPtr instrumentModel,
                                 QvSamplerModel& samplerModel)
{
    instrument = std::move(instrumentModel);
    sampler = &samplerModel;
    state.instrumentModel = instrument;
    view.setDropListener(*this, samplerModel);

    mirror(instrument->available, state.available);
    mirror(instrument->switchType, state.switchType);
    addModelHandler(state.mouseUpEvents, &MapItemController::onMouseUp);
    addModelHandler(state.keyPressEvents, &MapItemController::onKeyPress);
    addModelHandler(state.contextMenuEvents, [this](int itemId) { onContextMenuClicked(itemId); });
}

void MapItemController::onMouseUp(const juce::MouseEvent& event)
{
    if (event.mods.isLeftButtonDown() && !event.mods.isRightButtonDown())
        onClick(event.mods);
}

void MapItemController::onKeyPress(const juce::KeyPress& key)
{
    if (key.isKeyCode(juce::KeyPress::deleteKey) || key.isKeyCode(juce::KeyPress::backspaceKey))
        requestRemoval();
}

bool MapItemController::isInstrumentSelected() const
{
    return sampler->getSelectedInstrument() == instrument;
}

bool MapItemController::isSameInstrumentAs(const QvLibraryInstrumentModel& libraryInstrument) const
{
    return instrument->id.equals(libraryInstrument.id.get());
}

} // namespace Sampler
