#include "QvFrontend/Toolkit/Values/QvKnobWidget.h"
#include "QvFrontend/Toolkit/Values/QvLinearSlider.h"
#include "QvFrontend/Toolkit/testing/ChangeCounter.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

template <typename Widget>
void expectResetTo(double resetValue, Widget& widget, test::Screen& screen)
{
    test::ChangeCounter changes;
    widget.addListener(&changes);
    screen.dragBy({widget, 70, 5}, 10, 0);
    EXPECT_NE(widget.getValue(), resetValue);

    changes.count = 0;
    screen.dragBy({widget, 70, 5}, 1, 0, test::ctrl);
    EXPECT_NEAR(widget.getValue(), resetValue, 1e-7);
    EXPECT_EQ(changes.count, 1);
    EXPECT_EQ(changes.source, static_cast<juce::Component*>(&widget));
    widget.removeListener(&changes);
}

TEST(ResettableSlider, ACtrlClickSetsTheKnobToZeroEvenIfTheMouseMovesOnePixel)
{
    test::Screen screen;
    QvKnobWidget knob("Volume", "dB", 6.0, -180.0, 12.0, 0.001);
    screen.show(knob);
    expectResetTo(0.0, knob, screen);
}

TEST(QvKnobWidget, DraggingDownLowersTheVolumeFromEveryStartingPoint)
{
    test::Screen screen;
    QvKnobWidget knob("Volume", "dB", 6.0, -180.0, 12.0, 0.001);
    screen.show(knob);
    for (const int x : {30, 46, 62})
        for (const int y : {25, 37, 50})
            for (const int distance : {25, -25})
            {
                knob.setValue(-6.0, juce::dontSendNotification);
                screen.dragBy({knob, x, y}, 0, distance);
                EXPECT_NEAR(knob.getValue(), distance > 0 ? -11.7 : -1.1, 0.1) << x << " " << y;
            }
}

TEST(ResettableSlider, ACtrlClickResetsTheLinearSliderEvenIfTheMouseMovesOnePixel)
{
    test::Screen screen;
    QvLinearSlider slider("Volume Range", 10.0f, 11.5f, 0.15f);
    screen.show(slider, 120, 40);
    expectResetTo(0.15, slider, screen);
}

} // namespace
} // namespace Sampler
