#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvFrontend/ArticulationMap/Items/ChildItemComponent.h"
#include "QvFrontend/ArticulationOptions/QvArticulationOptionsView.h"
#include "QvFrontend/Mixer/Strips/StripSliders.h"
#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"
#include "testing/EditorRig.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using Key = juce::KeyPress;

struct ClickFocus : testing::Test, test::EditorRig
{
    ClickFocus()
    {
        resizeEditor(1380, 840);
        load();
    }

    juce::Slider& getKnob() { return test::findIn<juce::Slider>(find<QvArticulationOptionsView>()); }
    bool isPlaying(int note) { return model.getRenderer().getMidiKeyboardState().isNoteOn(1, note); }
    bool isTyping() { return dynamic_cast<juce::TextEditor*>(juce::Component::getCurrentlyFocusedComponent()); }
};

TEST_F(ClickFocus, TheReturnKeyPressesNoButtonAfterMouseGesturesOrTab)
{
    const std::tuple<const char*, const char*, std::function<void()>> cases[]{
        {"a fader", "Mixer", [&] { dragBy(find<Fader>(), 0, 5); }},
        {"a balance", "Mixer", [&] { dragBy(find<BalanceSlider>(), 5, 0); }},
        {"the last click", "Mixer", [&] { click("M"); }},
        {"an empty spot", "Mixer",
         [&] {
             click({find("Mixer"), 5, find("Mixer").getHeight() - 20});
         }},
        {"a knob", "Library", [&] { dragBy(getKnob(), 0, 5); }},
        {"the page's button", "Library", [] {}},
        {"Tab", "Performance",
         [&]
         {
             click("Search");
             pressKey(Key::tabKey);
         }},
    };
    for (const auto& [name, page, gesture] : cases)
    {
        SCOPED_TRACE(name);
        click(find<juce::Button>(page));
        gesture();
        const auto before = model.serialize();
        pressKey(Key::returnKey);
        pressKey(Key::returnKey);
        EXPECT_EQ(model.serialize(), before);
        EXPECT_EQ(juce::Component::getNumCurrentlyModalComponents(), 0);
    }
}

TEST_F(ClickFocus, ComputerKeysPlayNotesUnlessATextFieldOrAMenuHasTheFocus)
{
    const std::tuple<const char*, bool, std::function<void()>> cases[]{
        {"the start", true, [] {}},
        {"a click on a row", true, [&] { click(find<ChildItemComponent>()); }},
        {"another page", true, [&] { click(find<juce::Button>("Performance")); }},
        {"a page without a keyboard", false, [&] { click(find<juce::Button>("Mixer")); }},
        {"a return", true, [&] { click(find<juce::Button>("Library")); }},
        {"a text field", false, [&] { click("Search"); }},
        {"an open menu", false, [&] { click("InstanceMenuButton"); }},
    };
    for (const auto& [name, isHeard, gesture] : cases)
    {
        SCOPED_TRACE(name);
        gesture();
        holdKey('a');
        EXPECT_EQ(isPlaying(72), isHeard);
        // Press the next key before releasing the first one, like somebody who types fast.
        holdKey('s');
        releaseKey('a');
        EXPECT_FALSE(isPlaying(72));
        EXPECT_EQ(isPlaying(74), isHeard);
        releaseKey('s');
    }
}

TEST_F(ClickFocus, ANoteLastsAsLongAsItsKeyIsHeld)
{
    test::Screen otherWindow;
    juce::Component otherContent;
    otherWindow.show(otherContent, 100, 100);
    const std::pair<const char*, std::function<void()>> cases[]{
        {"a knob", [&] { dragBy(getKnob(), 0, 10); }},
        {"a button", [&] { click(test::findIn<juce::Button>(find<QvArticulationOptionsView>(), "RR")); }},
        {"a text field", [&] { click("Search"); }},
        {"Ctrl",
         [&] {
             click({getEditor(), 100, 95}, test::ctrl);
         }},
        {"another page", [&] { click(find<juce::Button>("Mixer")); }},
        {"another window", [&] { otherContent.getPeer()->grabFocus(); }},
    };
    for (const auto& [name, gesture] : cases)
    {
        SCOPED_TRACE(name);
        click(find<juce::Button>("Library"));
        holdKey('a');
        gesture();
        runFor(std::chrono::milliseconds(100));
        EXPECT_TRUE(isPlaying(72));
        releaseKey('a');
        EXPECT_TRUE(waitUntil([&] { return !isPlaying(72); }));
    }
}

TEST_F(ClickFocus, TheEditorDoesNotTakeTheFocusBackFromAnotherWindowAfterAClick)
{
    test::Screen otherWindow;
    juce::Component otherContent;
    otherWindow.show(otherContent, 100, 100);
    click(getKnob());
    otherContent.getPeer()->grabFocus();
    runFor(std::chrono::milliseconds(100));
    EXPECT_TRUE(otherContent.getPeer()->isFocused());
}

/// Shows the editor inside another window, like an LV2 host.
struct HostedClickFocus : ClickFocus
{
    HostedClickFocus()
    {
        host.show(hostContent, getEditor().getWidth(), getEditor().getHeight());
        getEditor().addToDesktop(0, hostContent.getWindowHandle());
        getEditor().setTopLeftPosition(0, 0);
        // Imitate a host that uses Qt. Such hosts set this property, which can prevent the editor from getting the
        // focus. See allowFocusAtAnyTime().
        test::display::setProperty(getEditor(), "_NET_WM_USER_TIME", {1});
        moveTo("Mixer");
    }
    ~HostedClickFocus() { closeEditor(); }

    void focusHost() { test::display::focus(hostContent); }
    /// Clicks while the host has the keyboard focus. The usual click() would first give the focus to the editor's
    /// window.
    void clickFromHost(const test::Spot& spot)
    {
        focusHost();
        moveTo(spot);
        for (const bool isDown : {true, false})
            test::display::setButton(test::display::Button::left, isDown);
        settle();
    }

    test::Screen host;
    juce::Component hostContent;
};

TEST_F(HostedClickFocus, AClickedTextFieldTakesTheFocusFromTheHost)
{
    clickFromHost("Search");
    type("horn");
    EXPECT_EQ(test::findIn<juce::TextEditor>(find("Search")).getText(), "horn");

    // Test a label too, because it shows its text field only when the mouse button is released.
    clickFromHost(test::findIn<juce::Label>(find("TuneTempoSearch")));
    enterText("442");
    EXPECT_EQ(model.masterTune.get(), 442);
}

TEST_F(HostedClickFocus, TheEditorTakesTheFocusBackOnlyWhileThePointerIsOverIt)
{
    click("Search");
    focusHost();
    settle();
    type("horn");
    EXPECT_EQ(test::findIn<juce::TextEditor>(find("Search")).getText(), "horn");

    moveAway();
    focusHost();
    runFor(std::chrono::milliseconds(100));
    EXPECT_FALSE(getEditor().getPeer()->isFocused());
}

TEST_F(ClickFocus, AClickElsewhereEndsTyping)
{
    click(find<juce::Button>("Mixer"));
    for (const auto& elsewhere : {test::Spot("M"), {find("HeaderBar"), 5, 5}, {getEditor(), 100, 95}, {getKnob()}})
    {
        click("Search");
        ASSERT_TRUE(isTyping());
        click(elsewhere);
        EXPECT_FALSE(isTyping());
        EXPECT_TRUE(getEditor().hasKeyboardFocus(true));
    }
}

} // namespace
} // namespace Sampler
