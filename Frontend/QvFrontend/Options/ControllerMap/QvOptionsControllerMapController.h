// Connects the rows of the controller map with the mapping rules of the renderer.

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

/// If the user clicks "Learn" in a row, the row gets the next MIDI controller that moves. Only one row can learn at a
/// time, and learning ends when the user leaves the page. All rows share one curve editor.
class QvOptionsControllerMapController : public Controller, private QvCurveComponent::Listener
{
public:
    explicit QvOptionsControllerMapController(MasterController& masterController);
    ~QvOptionsControllerMapController() override;

    /// Both objects must outlive the controller.
    void bind(QvOptionsControllerMap& map, QvSamplerModel& model);
    /// Creates one row for each rule. Ends learning, and closes the curve editor without changing the curve.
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
