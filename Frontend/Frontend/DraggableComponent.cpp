#include "Frontend/DraggableComponent.h"

namespace Sampler
{

void DraggableComponent::mouseDrag(const juce::MouseEvent& event)
{
    const auto moved = event.position - event.mouseDownPosition;
    const double distance = std::nearbyint(direction == DragDirection::Horizontal ? moved.x : -moved.y);
    const auto steps = static_cast<std::int32_t>(distance / dragStep);

    for (; reportedSteps < steps; ++reportedSteps)
        onDraggedUp();
    for (; reportedSteps > steps; --reportedSteps)
        onDraggedDown();
}

} // namespace Sampler
