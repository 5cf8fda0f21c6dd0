// Puts the newest serious message in front of the user.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvConsoleModel;
class QvDialogWindow;
class QvMessageDialogView;
class QvSamplerView;

/// The dialog opens from a posted call, so a burst of messages gives one.
class QvMessageDialogController : public Controller, public Undoable, private juce::AsyncUpdater
{
public:
    QvMessageDialogController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    ~QvMessageDialogController() override;

    /// Once. All three outlive the controller. A message that nobody has acknowledged yet is shown.
    void bind(QvSamplerView& samplerView, QvMessageDialogView& dialogView, QvConsoleModel& consoleModel);

private:
    void onCurrentMessage();
    void onDismissed();
    void closeClicked();
    void messagesClicked();
    void handleAsyncUpdate() override;

    QvSamplerView* mainView = nullptr;
    QvMessageDialogView* view = nullptr;
    QvConsoleModel* model = nullptr;
    std::unique_ptr<QvDialogWindow> window;
};

} // namespace Sampler
