/*
 * Keeps the header and the keyboard in step with the selected instrument. bind() registers the
 * model handlers and then handles the current selection as if it had just changed. From there,
 * bindBackend() adds the handlers of one instrument, and unbindBackend() goes back to those that
 * only follow the selection.
 */
#include "QvFrontend/Performance/QvPerformanceController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Keyboard/QvMidiKeyboardController.h"
#include "QvFrontend/Performance/Page/QvPerformancePageController.h"
#include "QvFrontend/Performance/QvPerformanceView.h"

namespace Sampler
{

QvPerformanceController::QvPerformanceController(MasterController& masterController,
                                                 juce::UndoManager& instanceUndoManager)
    : Controller(masterController),
      Undoable(instanceUndoManager),
      keyboardController(std::make_unique<QvMidiKeyboardController>(masterController, instanceUndoManager)),
      pageController(std::make_unique<QvPerformancePageController>(masterController, instanceUndoManager))
{
}

// Defined here because the header only declares the types that the unique pointers own.
QvPerformanceController::~QvPerformanceController() = default;

// The pointers are set first, because the functions called below use them.
void QvPerformanceController::bind(QvPerformanceView& performanceView, QvSamplerModel& samplerModel)
{
    view = &performanceView;
    model = &samplerModel;
    keyboardController->bind(*view->keyboard, *model);
    pageController->bind(*view->page, *model);
    followSelection();
    onSelectedEntryChanged();
}

void QvPerformanceController::followSelection()
{
    removeModelListeners();
    addModelHandler(model->selectedEntryChanged, &QvPerformanceController::onSelectedEntryChanged);
    addModelHandler(model->instruments.beforeRemoved, &QvPerformanceController::onBeforeInstrumentRemoved);
}

// Selecting the bound instrument again changes nothing. In other cases the old instrument is
// released before the new one is bound, so their handlers don't mix.
void QvPerformanceController::onSelectedEntryChanged()
{
    const auto selected = model->getSelectedInstrument();
    if (selected && selected == instrument.lock())
        return;
    unbindBackend();
    if (selected && model->hasSelectedEntry())
        bindBackend(*selected);
}

// The instrument is still in the list at this point, so it can be compared by its index.
void QvPerformanceController::onBeforeInstrumentRemoved(std::size_t index)
{
    if (model->instruments.at(index) == instrument.lock())
        unbindBackend();
}

void QvPerformanceController::bindBackend(QvInstrumentModel& selected)
{
    // A weak pointer, so the controller doesn't keep a removed instrument alive.
    instrument = selected.weak_from_this();
    addModelHandler(selected.midiChannel, &QvPerformanceController::onInstrumentChannelOrTitleChanged);
    addModelChangeHandler(selected.title, &QvPerformanceController::onInstrumentChannelOrTitleChanged, true);
    keyboardController->bindBackend(selected);
}

void QvPerformanceController::unbindBackend()
{
    followSelection();
    instrument.reset();
    keyboardController->unbindBackend();
    // During a removal the count still includes the instrument that is about to go, so 1 means
    // that none will be left. With more instruments, the old text stays until another one is
    // bound.
    if (model->instruments.size() <= 1)
        view->header->setText({}, juce::dontSendNotification);
}

void QvPerformanceController::onInstrumentChannelOrTitleChanged()
{
    // Channel 3 and the title "Piano" give "03 Piano".
    if (const auto shown = instrument.lock())
        view->header->setText(juce::String(shown->midiChannel.get()).paddedLeft('0', 2) + " " + shown->title.get(),
                              juce::dontSendNotification);
}

} // namespace Sampler
