#pragma once

#include "QvFrontend/ArticulationMap/Items/ChildItemView.h"
#include "QvFrontend/ArticulationMap/Items/PolyMapPresets/QvPolyMapPresetItemState.h"

namespace Sampler
{

class QvPolyMapPresetItemView : public ChildItemView
{
public:
    QvPolyMapPresetItemView() : ChildItemView(48) {}

    QvPolyMapPresetItemState& getState() const override { return *state; }

private:
    std::unique_ptr<juce::Component> createActiveComponent() override;

    const std::shared_ptr<QvPolyMapPresetItemState> state = std::make_shared<QvPolyMapPresetItemState>();
};

} // namespace Sampler
