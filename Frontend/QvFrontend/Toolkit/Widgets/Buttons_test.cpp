#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"
#include "QvFrontend/Toolkit/Widgets/QvSingleLineButton.h"
#include "QvFrontend/Toolkit/Widgets/QvViewSelectorButton.h"

#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

struct ButtonTest : testing::Test, test::Screen
{
};

std::uint32_t paintedAt(juce::Component& component, int x, int y)
{
    return component.createComponentSnapshot(component.getLocalBounds()).getPixelAt(x, y).getARGB();
}

TEST_F(ButtonTest, TheColourOfARoundedButtonDependsOnItsStyleAndState)
{
    struct Case
    {
        bool isDark, isOn, isEnabled;
        std::uint32_t face;
    };
    for (const auto& [isDark, isOn, isEnabled, face] : {Case{false, true, true, 0xffeeeeee},
                                                        {false, false, true, 0xff4d4d4d},
                                                        {false, true, false, 0xffaaaaaa},
                                                        {false, false, false, 0xff373737},
                                                        {true, true, true, 0xff151515},
                                                        {true, false, true, 0xff181818}})
    {
        juce::Component parent;
        QvRoundedCornerButton button("Button", "Text", false, 11, 0, isDark);
        EXPECT_TRUE(button.getToggleState());
        parent.addAndMakeVisible(button);
        button.setSize(100, 20);
        button.setToggleState(isOn, juce::dontSendNotification);
        parent.setEnabled(isEnabled);
        EXPECT_EQ(paintedAt(button, 10, 10), face);
    }
}

TEST_F(ButtonTest, ARoundedButtonHasSquareCornersAtConnectedEdgesAndCanHideItsFrame)
{
    QvRoundedCornerButton button("Button", "Text", false, 11, 0, false);
    button.setSize(100, 20);
    button.setConnectedEdges(juce::Button::ConnectedOnRight | juce::Button::ConnectedOnTop);
    EXPECT_EQ(paintedAt(button, 1, 1), 0u);
    EXPECT_NE(paintedAt(button, 98, 1), 0u);

    button.setHideFrameWhileDisabled(true);
    EXPECT_EQ(paintedAt(button, 10, 10), 0xffeeeeee);
    button.setToggleState(false, juce::dontSendNotification);
    EXPECT_EQ(paintedAt(button, 10, 10), 0u);
}

TEST_F(ButtonTest, TheCallbackRunsOnlyWhenAClickSwitchesTheButtonOn)
{
    int calls = 0;
    QvViewSelectorButton button("Button", [&](QvViewSelectorButton*) { ++calls; });
    show(button, 100, 20);
    for (const int expected : {1, 1, 2})
    {
        click(button);
        EXPECT_EQ(calls, expected);
    }
}

TEST_F(ButtonTest, TheCallbackMayThrowOrDeleteItsButton)
{
    std::unique_ptr<QvRoundedCornerButton> button;
    const auto callback = [&](QvRoundedCornerButton* clicked)
    {
        EXPECT_EQ(clicked, button.get());
        button.reset();
        throw std::runtime_error("failed");
    };
    juce::Component page;
    button = std::make_unique<QvRoundedCornerButton>("Button", callback, false, 0, 0);
    page.addAndMakeVisible(*button);
    button->setSize(100, 20);
    show(page, 100, 20);
    click(page);
    EXPECT_EQ(button, nullptr);
}

TEST_F(ButtonTest, ASingleLineButtonIsUnderlinedUnderTheMouseAndDoesNotToggle)
{
    QvSingleLineButton button("Button", true);
    EXPECT_EQ(button.getButtonText(), "");
    show(button, 100, 20);
    moveAway();
    EXPECT_EQ(paintedAt(button, 90, 16), 0u);
    moveTo(button);
    EXPECT_EQ(paintedAt(button, 90, 16), 0xffeeeeee);
    click(button);
    EXPECT_FALSE(button.getToggleState());
}

} // namespace
} // namespace Sampler
