// Connects the console page to the console of the process.

#pragma once

#include "Backend/Console/ConsoleMessage.h"
#include "Backend/Model/Property.h"
#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvConsoleModel;
class QvConsoleView;

/// A burst of messages gives one refresh, and a hidden page none until it is shown.
class QvConsoleController : public Controller,
                            public Undoable,
                            private juce::AsyncUpdater,
                            private juce::ComponentListener
{
public:
    QvConsoleController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    ~QvConsoleController() override;

    /// Once. Both outlive the controller.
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
