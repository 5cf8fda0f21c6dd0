#include "QvFrontend/MainWindow/QvMessageDialogController.h"

#include "QvBackend/Console/QvConsoleModel.h"
#include "QvFrontend/Console/CopyMessages.h"
#include "QvFrontend/Console/QvConsoleView.h"
#include "QvFrontend/Console/QvMessageDialogView.h"
#include "QvFrontend/MainWindow/QvSamplerView.h"
#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"

namespace Sampler
{
namespace
{

/// Returns the centre of the editor, or the centre of the main display if the editor isn't visible.
juce::Point<int> getDialogCentre(const juce::Component& mainView)
{
    const auto* display = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay();
    return mainView.isShowing() || display == nullptr ? mainView.getScreenBounds().getCentre()
                                                      : display->totalArea.getCentre();
}

} // namespace

QvMessageDialogController::QvMessageDialogController(MasterController& masterController,
                                                     juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

QvMessageDialogController::~QvMessageDialogController() = default;

void QvMessageDialogController::bind(QvSamplerView& samplerView, QvMessageDialogView& dialogView,
                                     QvConsoleModel& consoleModel)
{
    mainView = &samplerView;
    view = &dialogView;
    model = &consoleModel;
    addComponentSubmitListener(view->closeButton, [this] { closeClicked(); });
    addComponentSubmitListener(view->messagesButton, [this] { messagesClicked(); });
    addModelHandler(model->currentMessage, [this] { triggerAsyncUpdate(); });
    addModelHandler(model->dialogMessageDismissed, [this] { onDismissed(); });
    triggerAsyncUpdate();
}

void QvMessageDialogController::handleAsyncUpdate()
{
    // Don't report an exception here. The report would open the same dialog, which could fail again.
    try
    {
        onCurrentMessage();
    }
    catch (const std::exception&)
    {
    }
}

void QvMessageDialogController::onCurrentMessage()
{
    // Show the newest message that is severe enough for a dialog. Less severe messages may have been added since the
    // dialog was requested.
    const auto messages = copyMessages(*model);
    const auto newest = std::ranges::find_if(messages, [level = model->dialogMessageLevel.get()](const auto& message)
                                             { return message.severity >= level; });
    if (newest == messages.end() || model->dialogMessageDismissed.get())
        return;

    view->show(*newest);
    if (window == nullptr || !window->isVisible())
        window = QvDialogWindow::initialiseWindowAndLaunchAsync(
            view->getLocalBounds().withCentre(getDialogCentre(*mainView)), *view,
            QvLookAndFeel::getQvColour(QvColours::light), nullptr);
}

/// All editors of this process show the same message. Closes the dialog of this editor if the user has closed the
/// dialog of another editor, or if the problem is solved.
void QvMessageDialogController::onDismissed()
{
    if (window != nullptr && model->dialogMessageDismissed.get())
        window->dismiss();
}

void QvMessageDialogController::closeClicked()
{
    model->dialogMessageDismissed.set(true);
}

void QvMessageDialogController::messagesClicked()
{
    closeClicked();
    mainView->setActiveView(*mainView->consoleView, false);
}

} // namespace Sampler
