#include "QvFrontend/Library/QvLibraryController.h"

#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Library/QvLibraryView.h"

namespace Sampler
{

QvLibraryController::QvLibraryController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
    : Controller(masterController),
      Undoable(instanceUndoManager),
      QvControllerBubblingNode(nullptr),
      keyboardController(masterController, instanceUndoManager)
{
}

void QvLibraryController::bind(QvLibraryView& libraryView, QvLibraryModel&, QvSamplerModel& samplerModel)
{
    keyboardController.bind(libraryView.keyboard, samplerModel);
    const auto showSelectedInstrument = [this, &samplerModel]
    {
        if (const auto instrument = samplerModel.getSelectedInstrument())
            keyboardController.bindBackend(*instrument);
        else
            keyboardController.unbindBackend();
    };
    addModelChangeHandler(samplerModel.selectedEntryChanged, showSelectedInstrument, true);
}

} // namespace Sampler
