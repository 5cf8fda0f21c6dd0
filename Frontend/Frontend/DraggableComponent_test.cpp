#include "Frontend/DraggableComponent.h"

#include <gtest/gtest.h>

using namespace Sampler;

namespace
{

struct Stepper : DraggableComponent
{
    using DraggableComponent::DraggableComponent;
    void onDraggedUp() override { steps += '+'; }
    void onDraggedDown() override { steps += '-'; }

    juce::MouseEvent eventAt(juce::Point<float> position)
    {
        return {juce::Desktop::getInstance().getMainMouseSource(),
                position,
                {},
                0,
                0,
                0,
                0,
                0,
                this,
                this,
                {},
                {},
                {},
                1,
                true};
    }

    std::string drag(std::initializer_list<juce::Point<float>> positions)
    {
        steps.clear();
        mouseDown(eventAt({}));
        for (const auto position : positions)
            mouseDrag(eventAt(position));
        return steps;
    }

    std::string steps;
};

} // namespace

TEST(DraggableComponent, ReportsEachStepCrossedSinceTheMouseWentDown)
{
    const juce::ScopedJuceInitialiser_GUI juce;
    Stepper vertical(DraggableComponent::DragDirection::Vertical);
    EXPECT_EQ(vertical.drag({{0, -9}}), "");
    EXPECT_EQ(vertical.drag({{0, -10}, {0, -35}}), "+++");
    EXPECT_EQ(vertical.drag({{0, -25}, {0, 5}}), "++--");

    Stepper horizontal(DraggableComponent::DragDirection::Horizontal);
    horizontal.setDragStep(20);
    EXPECT_EQ(horizontal.drag({{40, 100}}), "++");
}
