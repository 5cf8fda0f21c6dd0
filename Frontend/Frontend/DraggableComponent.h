// A component that turns a mouse drag into steps.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Steps are counted from where the drag began, so a drag that returns has reported as many downs as ups.
class DraggableComponent : public juce::Component
{
public:
    /// Rightwards and upwards are up.
    enum class DragDirection
    {
        Horizontal,
        Vertical
    };

    explicit DraggableComponent(DragDirection dragDirection) : direction(dragDirection) {}

    void setDragStep(std::uint32_t pixels) { dragStep = std::max(pixels, 1u); }

    void mouseDown(const juce::MouseEvent&) override { reportedSteps = 0; }
    void mouseDrag(const juce::MouseEvent& event) override;

    virtual void onDraggedUp() = 0;
    virtual void onDraggedDown() = 0;

private:
    const DragDirection direction;
    std::uint32_t dragStep = 10;
    std::int32_t reportedSteps = 0;
};

} // namespace Sampler
