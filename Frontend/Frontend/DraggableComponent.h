// A component that converts mouse drags into steps, for example to change a number.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// The steps are counted from the point where the drag began. So if the mouse returns to this point, there have been as
/// many steps down as up.
class DraggableComponent : public juce::Component
{
public:
    /// Moving the mouse to the right or upwards counts as a step up.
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
