// Connects the console page to the console, which collects the messages of the whole program.

#pragma once

#include "Backend/Console/ConsoleMessage.h"
#include "Backend/Model/Property.h"
#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvConsoleModel;
class QvConsoleView;

/// If many messages arrive at once, the page is updated only once. If it is hidden, it is updated when it is shown
/// again.
class QvConsoleController : public Controller,
                            public Undoable,
                            private juce::AsyncUpdater,
                            private juce::ComponentListener
{
public:
    QvConsoleController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    ~QvConsoleController() override;

    /// Call this only once. Both arguments must outlive the controller.
    void bind(QvConsoleView& consoleView, QvConsoleModel& consoleModel);

private:
    void bindLevel(juce::ComboBox& box, Property<ConsoleMessageSeverity>& level);
    void onConsoleMessage();
    void handleAsyncUpdate() override { onConsoleMessage(); }
    void componentVisibilityChanged(juce::Component&) override { onConsoleMessage(); }

    QvConsoleView* view = nullptr;
    QvConsoleModel* model = nullptr;
};

} // namespace Sampler
