// Connects the console page to the console of the process.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvConsoleModel;
class QvConsoleView;

class QvConsoleController : public Controller, public Undoable
{
public:
    QvConsoleController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    void bind(QvConsoleView& consoleView, QvConsoleModel& consoleModel);
};

} // namespace Sampler
