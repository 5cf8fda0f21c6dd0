// Connects the library page to the library and the instance.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvFrontend/Keyboard/QvMidiKeyboardController.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvLibraryModel;
class QvLibraryView;
class QvSamplerModel;

class QvLibraryController : public Controller, public Undoable, public QvControllerBubblingNode
{
public:
    QvLibraryController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    void bind(QvLibraryView& libraryView, QvLibraryModel& libraryModel, QvSamplerModel& samplerModel);

private:
    QvMidiKeyboardController keyboardController;
};

} // namespace Sampler
