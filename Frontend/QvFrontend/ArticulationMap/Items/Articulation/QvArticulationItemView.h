// The row of an articulation in the articulation map.

#pragma once

#include "QvFrontend/ArticulationMap/Items/Articulation/QvArticulationItemState.h"
#include "QvFrontend/ArticulationMap/Items/ChildItemView.h"

namespace Sampler
{

class QvArticulationItemView : public ChildItemView
{
public:
    QvArticulationItemView() : ChildItemView(63) {}

    QvArticulationItemState& getState() const override { return *state; }

private:
    std::unique_ptr<juce::Component> createActiveComponent() override;

    const std::shared_ptr<QvArticulationItemState> state = std::make_shared<QvArticulationItemState>();
};

} // namespace Sampler
