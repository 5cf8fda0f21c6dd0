// Connects the performance tab to the selected instrument.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvInstrumentModel;
class QvMidiKeyboardController;
class QvPerformancePageController;
class QvPerformanceView;
class QvSamplerModel;

/// It keeps the header and the keyboard. The page follows the selection by itself, so it doesn't matter which of the
/// two controllers hears of a change first.
class QvPerformanceController : public Controller, public Undoable
{
public:
    QvPerformanceController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    ~QvPerformanceController() override;

    /// Once. Both outlive the controller.
    void bind(QvPerformanceView& performanceView, QvSamplerModel& samplerModel);

private:
    void followSelection();
    void onSelectedEntryChanged();
    void onBeforeInstrumentRemoved(std::size_t index);
    void bindBackend(QvInstrumentModel& selected);
    void unbindBackend();
    void onInstrumentChannelOrTitleChanged();

    const std::unique_ptr<QvMidiKeyboardController> keyboardController;
    const std::unique_ptr<QvPerformancePageController> pageController;
    QvPerformanceView* view = nullptr;
    QvSamplerModel* model = nullptr;
    std::weak_ptr<QvInstrumentModel> instrument;
};

} // namespace Sampler
