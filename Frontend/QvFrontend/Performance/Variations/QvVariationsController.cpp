/*
 * Fills the variations panel with a slider for each active articulation that has a choice of
 * variations, and keeps the controller number in the title bar in step with the instrument. bind()
 * has to come first, because the other methods use the panel. bindBackend() connects the handlers,
 * and init() builds the list from scratch. Each slider has its own
 * QvArticulationVariationsController, which passes the variation index between the slider and its
 * articulation.
 */
#include "QvFrontend/Performance/Variations/QvVariationsController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvFrontend/Performance/Variations/QvVariationsComponent.h"

namespace Sampler
{

QvArticulationVariationsController::QvArticulationVariationsController(MasterController& masterController,
                                                                       juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

void QvArticulationVariationsController::bind(QvVariationsComponentItem& variationsItem,
                                              QvArticulationModel& shownArticulation)
{
    using Self = QvArticulationVariationsController;
    item = &variationsItem;
    articulation = shownArticulation.weak_from_this();
    addModelChangeHandler(shownArticulation.variationCCValue, &Self::onVariationChanged, true);
    addComponentChangeListener(item->slider, createComponentListener(this, &Self::onSliderMoved));
}

void QvArticulationVariationsController::onVariationChanged()
{
    // The notification is suppressed, because it would call onSliderMoved() and select the same
    // variation again.
    if (const auto shown = articulation.lock())
        item->slider.setValue(shown->getActiveVariationIndex(), juce::dontSendNotification);
}

void QvArticulationVariationsController::onSliderMoved()
{
    if (const auto shown = articulation.lock())
        shown->selectVariation(static_cast<int>(item->slider.getValue()));
}

QvVariationsController::QvVariationsController(MasterController& masterController,
                                               juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

void QvVariationsController::bind(QvVariationsComponent& variationsPanel)
{
    panel = &variationsPanel;
    addComponentChangeListener(panel->controllerEdit,
                               createComponentListener(this, &QvVariationsController::onVariationCCValueChanged));
}

void QvVariationsController::bindBackend(QvInstrumentModel& shownInstrument, QvSamplerModel& samplerModel)
{
    using Self = QvVariationsController;
    removeModelListeners();
    instrument = shownInstrument.weak_from_this();
    // A plain pointer, unlike the weak one to the instrument. The sampler model must exist for as
    // long as onMappingRulesSorted() can be called.
    model = &samplerModel;

    // The index isn't needed, because the whole list is built again.
    const auto onAddedOrRemoved = [this](std::size_t) { onArticulationsChanged(); };
    addModelHandler(shownInstrument.articulations.added, onAddedOrRemoved);
    addModelHandler(shownInstrument.articulations.removed, onAddedOrRemoved);
    addModelHandler(shownInstrument.articulations.beforeRemoved, &Self::onBeforeArticulationRemoved);
    addModelHandler(shownInstrument.childrenSorted, &Self::onArticulationsChanged);
    addModelChangeHandler(shownInstrument.variationCC, &Self::onVariationCCChanged, true);
    addModelHandler(model->getRenderer().controllerMappingRulesSorted, &Self::onMappingRulesSorted);
}

void QvVariationsController::unbindBackend()
{
    removeModelListeners();
    instrument.reset();
    clearItems();
}

void QvVariationsController::clearItems()
{
    // The controllers go first, because they refer to the items that the panel deletes in the next
    // step.
    itemControllers.clear();
    panel->clearItems();
}

void QvVariationsController::init()
{
    // Comes before the check, so the panel is also emptied if the instrument no longer exists.
    clearItems();
    const auto shown = instrument.lock();
    if (!shown)
        return;
    for (const auto& articulation : shown->articulations.snapshot())
    {
        if (!articulation->active.get())
            continue;
        addItem(*articulation);
        // In MONO mode, only the first active articulation counts. If it has just one variation,
        // addItem() adds nothing, and the panel stays empty even if later articulations have more.
        if (shown->switchMode.equals(QvArticulationSwitchMode::MONO))
            break;
    }
}

void QvVariationsController::addItem(QvArticulationModel& articulation)
{
    juce::StringArray titles;
    for (const auto& variation : articulation.variations.snapshot())
        titles.add(variation->title.get());
    // With fewer than two variations, there is nothing to choose.
    if (titles.size() < 2)
        return;

    auto& item = panel->addItem(std::make_unique<QvVariationsComponentItem>(articulation.title.get()));
    // Comes before bind(), so that the slider already has an entry for each variation when it is
    // connected to the articulation.
    item.slider.setItems(titles);
    itemControllers.push_back(
        std::make_unique<QvArticulationVariationsController>(*getMasterController(), getUndoManager()));
    itemControllers.back()->bind(item, articulation);
}

void QvVariationsController::onArticulationsChanged()
{
    // In other modes, the items stay as they are when articulations are added, removed or sorted.
    if (const auto shown = instrument.lock(); shown && shown->switchMode.equals(QvArticulationSwitchMode::POLY))
        init();
}

// Removes a single item while its articulation is still in the list. In POLY mode, the handler for
// `removed` builds the list again anyway, but in MONO mode it does nothing, so the item has to go
// here.
void QvVariationsController::onBeforeArticulationRemoved(std::size_t index)
{
    const auto shown = instrument.lock();
    if (!shown)
        return;
    // The index is valid only because the articulation hasn't been removed yet. An articulation
    // that is inactive or has fewer than two variations has no controller, so it isn't found.
    const auto found = std::ranges::find(itemControllers, shown->articulations.at(index),
                                         &QvArticulationVariationsController::getArticulationModel);
    if (found == itemControllers.end())
        return onArticulationsChanged();
    // Has to be read before erase() deletes the controller. The item itself is deleted last,
    // because the controller listens to its slider.
    const auto* item = (*found)->getVariationsComponentItem();
    itemControllers.erase(found);
    panel->removeItem(item);
}

void QvVariationsController::onVariationCCChanged()
{
    if (const auto shown = instrument.lock())
        panel->controllerEdit.setValue(shown->variationCC.get());
}

void QvVariationsController::onVariationCCValueChanged()
{
    if (const auto shown = instrument.lock())
        shown->variationCC.set(panel->controllerEdit.getValue());
}

void QvVariationsController::onMappingRulesSorted()
{
    // Looks for a mapping rule whose output is the variation controller, and takes over its input.
    // If that rule has 20 as `inController`, variationCC becomes 20, and onVariationCCChanged()
    // shows it in the title bar. Without such a rule, the number stays the same.
    const auto rule = model->getRenderer().controllerMappingRules.find(
        [](const auto& candidate)
        { return candidate.outController.equals(QvControllerMappingRule::variationController); });
    if (const auto shown = instrument.lock(); shown && rule)
        shown->variationCC.set(rule->inController.get());
}

} // namespace Sampler
