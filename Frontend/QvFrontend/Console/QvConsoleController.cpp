/*
 * Keeps the three level boxes and the message list in step with the console model. A choice in a
 * box is written to its property, and a change of the property is shown in the box. New messages
 * only trigger an asynchronous update, which copies the messages into the list if the page is
 * visible.
 */
#include "QvFrontend/Console/QvConsoleController.h"

#include "QvBackend/Console/QvConsoleModel.h"
#include "QvFrontend/Console/CopyMessages.h"
#include "QvFrontend/Console/QvConsoleView.h"

namespace Sampler
{

QvConsoleController::QvConsoleController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

QvConsoleController::~QvConsoleController()
{
    // The view is null if bind() was never called.
    if (view != nullptr)
        view->removeComponentListener(this);
}

void QvConsoleController::bind(QvConsoleView& consoleView, QvConsoleModel& consoleModel)
{
    view = &consoleView;
    model = &consoleModel;
    bindLevel(view->dialogLevelBox, model->dialogMessageLevel);
    bindLevel(view->consoleLevelBox, model->consoleMessageLevel);
    bindLevel(view->logFileLevelBox, model->logFileMessageLevel);
    view->addComponentListener(this);
    addModelHandler(model->consoleMessage, [this] { triggerAsyncUpdate(); });
    onConsoleMessage();
}

void QvConsoleController::bindLevel(juce::ComboBox& box, Property<ConsoleMessageSeverity>& level)
{
    // Both lambdas refer to the box and the property themselves, not to the parameters, so they
    // stay usable after this function returns.
    const auto choose = [&]
    {
        // JUCE returns the ID 0 if nothing is selected. Otherwise the ID is the severity plus 1.
        if (const int id = box.getSelectedId(); id != 0)
            level.set(static_cast<ConsoleMessageSeverity>(id - 1));
    };
    const auto show = [&] { box.setSelectedId(static_cast<int>(level.get()) + 1, juce::dontSendNotification); };
    addComponentChangeListener(box, choose);
    addModelChangeHandler(level, show, true);
}

void QvConsoleController::onConsoleMessage()
{
    if (view->isVisible())
        runAndReport([this] { view->messageList.showMessages(copyMessages(*model)); });
}

} // namespace Sampler
