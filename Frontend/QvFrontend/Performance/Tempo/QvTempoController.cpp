/*
 * Passes settings between the widgets of the tempo panel and the instrument that is currently
 * bound. bind() has to come first, because bindBackend() ends with showInstrument(), which uses
 * the panel. Changes in the widgets go to the instrument through the listeners from bind().
 */
#include "QvFrontend/Performance/Tempo/QvTempoController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvFrontend/Performance/Tempo/QvTempoComponent.h"

namespace Sampler
{

QvTempoController::QvTempoController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

void QvTempoController::bind(QvTempoComponent& tempoPanel)
{
    panel = &tempoPanel;
    // The getter and the setting are member pointers, so the same code serves widgets of different
    // types. The cast adapts the value, for example the double of a slider, to the type of the
    // setting.
    const auto connect = [this]<typename Setting>(auto& widget, auto getter, Setting QvInstrumentModel::*setting)
    {
        addComponentChangeListener(
            widget,
            [this, &widget, getter, setting]
            {
                // Looks up the instrument at the time of the change, so the value goes to the one
                // that is bound then, or nowhere if it no longer exists.
                if (const auto shown = instrument.lock())
                    ((*shown).*setting).set(static_cast<typename Setting::Value>((widget.*getter)()));
            });
    };
    connect(panel->lockToBeatButton, &juce::Button::getToggleState, &QvInstrumentModel::lockToBeat);
    connect(panel->autoTempoButton, &juce::Button::getToggleState, &QvInstrumentModel::autoTempo);
    connect(panel->tempoSlider, &juce::Slider::getValue, &QvInstrumentModel::tempoIndex);
    connect(panel->controllerEdit, &QvValueEdit::getValue, &QvInstrumentModel::tempoModeCC);
}

void QvTempoController::bindBackend(QvInstrumentModel& shownInstrument)
{
    // Otherwise, changes of the previous instrument would still refresh the panel.
    removeModelListeners();
    instrument = shownInstrument.weak_from_this();
    addModelHandler(shownInstrument.lockToBeat, &QvTempoController::showInstrument);
    addModelHandler(shownInstrument.autoTempo, &QvTempoController::showInstrument);
    addModelHandler(shownInstrument.tempoIndex, &QvTempoController::showInstrument);
    showInstrument();
}

void QvTempoController::unbindBackend()
{
    removeModelListeners();
    instrument.reset();
}

void QvTempoController::showInstrument()
{
    const auto shown = instrument.lock();
    if (!shown)
        return;
    // Without dontSendNotification, each refresh would call the listeners from bind(), which would
    // write the values back to the instrument.
    panel->lockToBeatButton.setToggleState(shown->lockToBeat.get(), juce::dontSendNotification);
    panel->autoTempoButton.setToggleState(shown->autoTempo.get(), juce::dontSendNotification);
    panel->tempoSlider.setValue(shown->tempoIndex.get(), juce::dontSendNotification);
}

} // namespace Sampler
