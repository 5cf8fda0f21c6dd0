#include "QvFrontend/Options/ControllerMap/QvOptionsControllerMapController.h"

#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvFrontend/Options/ControllerMap/QvControllerConstants.h"
#include "QvFrontend/Options/ControllerMap/QvOptionsControllerMap.h"

namespace Sampler
{

/// Connects one row of the controller map to its mapping rule. The rule says which MIDI controller the user has chosen
/// for a function of the player.
class QvOptionsControllerMapController::QvOptionsControllerMapItemController : public PropertyController
{
public:
    QvOptionsControllerMapItemController(QvOptionsControllerMapController& owner, QvControllerMapEntry& row,
                                         const std::shared_ptr<QvControllerMappingRule>& shown)
        : entry(row), rule(shown)
    {
        entry.inControllerEdit.setTitle(QvControllerConstants::getCCName(shown->outController.get()));
        follow(shown->inController, [this](int controller) { entry.inControllerEdit.setValue(controller); });
        addComponentChangeListener(entry.inControllerEdit,
                                   [this] { setInController(entry.inControllerEdit.getValue()); });
        addComponentChangeListener(entry.curveButton, [this, &owner] { owner.onShowCurveButtonClicked(*this); });
        addComponentChangeListener(entry.learnButton, [this, &owner] { owner.onLearnCCButtonClicked(*this); });
    }

    /// Ignores a value outside 0 to 127, which means "no controller". A rule without a controller would be lost when
    /// the project is loaded again.
    void setInController(int controller)
    {
        const auto edited = rule.lock();
        if (!edited)
            return;
        if (juce::isPositiveAndBelow(controller, ControllerRuleLists::controllerCount))
            edited->inController.set(controller);
        entry.inControllerEdit.setValue(edited->inController.get());
    }

    QvControllerMapEntry& entry;
    const std::weak_ptr<QvControllerMappingRule> rule;
};

QvOptionsControllerMapController::QvOptionsControllerMapController(MasterController& masterController)
    : Controller(masterController)
{
}

QvOptionsControllerMapController::~QvOptionsControllerMapController()
{
    stopLearning();
    if (controllerMap != nullptr)
        controllerMap->curveComponent.removeListener(this);
}

void QvOptionsControllerMapController::bind(QvOptionsControllerMap& map, QvSamplerModel& model)
{
    controllerMap = &map;
    samplerModel = &model;
    map.curveComponent.addListener(this);
    pageWatcher.emplace(map, [this](bool) { stopLearning(); });

    removeModelListeners();
    const auto& renderer = model.getRenderer();
    addModelHandler(renderer.controllerMappingRules.added, [this](std::size_t) { rebind(); });
    addModelHandler(renderer.controllerMappingRules.removed, [this](std::size_t) { rebind(); });
    addModelHandler(renderer.controllerMappingRulesSorted, &QvOptionsControllerMapController::rebind);
    addModelHandler(model.learnedCC, &QvOptionsControllerMapController::onLearnedCCValueChanged);
    // The audio thread sets `learnedCC`, and notifies the listeners through a queue. If the queue is full, the
    // notification is lost. So check the value regularly, too.
    removeRefreshListeners();
    addRefreshListener([this] { onLearnedCCValueChanged(); });
    rebind();
}

void QvOptionsControllerMapController::rebind()
{
    stopLearning();
    controllerMap->closeCurveWindow();
    itemControllers.clear();

    const auto rules = samplerModel->getRenderer().controllerMappingRules.snapshot();
    controllerMap->setControllerMapEntryCount(static_cast<int>(rules.size()));
    for (int index = 0; const auto& rule : rules)
        itemControllers.push_back(std::make_unique<Item>(*this, controllerMap->getControllerMapEntry(index++), rule));
}

void QvOptionsControllerMapController::onLearnCCButtonClicked(Item& item)
{
    const bool isOn = item.entry.learnButton.getToggleState();
    stopLearning();
    if (!isOn)
        return;
    learning = &item;
    samplerModel->setLearnCC(true);
}

void QvOptionsControllerMapController::onLearnedCCValueChanged()
{
    const int controller = samplerModel->learnedCC.get();
    if (learning == nullptr || controller < 0)
        return;
    learning->setInController(controller);
    stopLearning();
}

void QvOptionsControllerMapController::stopLearning()
{
    if (learning == nullptr)
        return;
    std::exchange(learning, nullptr)->entry.learnButton.setToggleState(false, juce::dontSendNotification);
    // Tell the renderer that learning has ended. Otherwise, it would store the number of the next controller event
    // instead of playing the event, which could be the release of a pedal.
    samplerModel->setLearnCC(false);
}

void QvOptionsControllerMapController::onShowCurveButtonClicked(Item& item)
{
    const auto rule = item.rule.lock();
    if (!rule)
        return;
    std::array<int, QvControllerMappingRule::curveSize> curve;
    for (int index = 0; int& value : curve)
        value = rule->getCurvePointValue(index++);
    ruleInCurveEditor = rule;
    controllerMap->curveComponent.initialise(curve);
    controllerMap->openCurveWindow();
}

void QvOptionsControllerMapController::curveChanged(std::span<const std::uint8_t> curve)
{
    if (const auto rule = ruleInCurveEditor.lock())
        for (int index = 0; index < QvControllerMappingRule::curveSize; ++index)
            if (rule->getCurvePointValue(index) != curve[index])
            {
                // Set this flag too. Otherwise, the curve wouldn't be saved in the project.
                rule->useCustomCurve.set(true);
                rule->setCurvePointValue(index, curve[index]);
            }
    controllerMap->closeCurveWindow();
}

void QvOptionsControllerMapController::cancelButtonClicked()
{
    controllerMap->closeCurveWindow();
}

} // namespace Sampler
