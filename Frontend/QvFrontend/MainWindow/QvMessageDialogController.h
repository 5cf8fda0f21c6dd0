// Shows the newest serious message in a dialog.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvConsoleModel;
class QvDialogWindow;
class QvMessageDialogView;
class QvSamplerView;

/// The dialog opens asynchronously, so only one dialog opens if many messages arrive at once.
class QvMessageDialogController : public Controller, public Undoable, private juce::AsyncUpdater
{
public:
    QvMessageDialogController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    ~QvMessageDialogController() override;

    /// Call this only once. All three objects must outlive the controller. If there is already a message that the user
    /// hasn't closed yet, the dialog opens.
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
