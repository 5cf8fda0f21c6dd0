#include "QvFrontend/Library/QvLibraryController.h"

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
}

} // namespace Sampler
