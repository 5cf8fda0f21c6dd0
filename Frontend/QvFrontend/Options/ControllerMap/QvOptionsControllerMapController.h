// Ties the rows of the controller map to the renderer's rules.

#pragma once

#include "Frontend/PropertyController.h"
#include "QvFrontend/Toolkit/Values/QvCurveComponent.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

namespace Sampler
{

class QvControllerMapEntry;
class QvControllerMappingRule;
class QvOptionsControllerMap;
class QvSamplerModel;

/// At most one row learns, until the page is left, and at most one has its curve in the editor.
class QvOptionsControllerMapController : public Controller, private QvCurveComponent::Listener
{
public:
    explicit QvOptionsControllerMapController(MasterController& masterController);
    ~QvOptionsControllerMapController() override;

    /// Both outlive the controller.
    void bind(QvOptionsControllerMap& map, QvSamplerModel& model);
    /// One row for each rule. It ends learning, and closes the curve editor without writing.
    void rebind();

private:
    class QvOptionsControllerMapItemController;
    using Item = QvOptionsControllerMapItemController;

    void onLearnCCButtonClicked(Item& item);
    void onLearnedCCValueChanged();
    void stopLearning();

    void onShowCurveButtonClicked(Item& item);
    void curveChanged(std::span<const std::uint8_t> curve) override;
    void cancelButtonClicked() override;

    QvOptionsControllerMap* controllerMap = nullptr;
    QvSamplerModel* samplerModel = nullptr;
    std::vector<std::unique_ptr<Item>> itemControllers;
    Item* learning = nullptr;
    std::weak_ptr<QvControllerMappingRule> ruleInCurveEditor;
    std::optional<VisibilityWatcher> pageWatcher;
};

} // namespace Sampler
