#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvFrontend/ArticulationOptions/QvArticulationOptionsView.h"
#include "QvFrontend/Keyboard/QvKeyboardComponent.h"
#include "QvFrontend/Mixer/Strips/StripSliders.h"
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
    bool isTyping() { return dynamic_cast<juce::TextEditor*>(juce::Component::getCurrentlyFocusedComponent()); }
};

TEST_F(ClickFocus, ReturnPressesNoButtonAfterAnyOtherGesture)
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

TEST_F(ClickFocus, ANoteOfTheComputersKeysSoundsOnWhileTheMouseWorksElsewhere)
{
    click(find<juce::Button>("Performance"));
    auto& keys = find<QvKeyboardComponent>();
    click({keys, keys.getRectangleForKey(60).getCentre().toInt()});
    const auto& state = model.getRenderer().getMidiKeyboardState();
    holdKey('a');
    ASSERT_TRUE(state.isNoteOn(1, 72));

    dragBy(getKnob(), 0, 10);
    click(test::findIn<juce::Button>(find<QvArticulationOptionsView>(), "RR"));
    click({getEditor(), 100, 95});
    EXPECT_TRUE(state.isNoteOn(1, 72));
    releaseKey('a');
    EXPECT_FALSE(state.isNoteOn(1, 72));
    holdKey('s');
    EXPECT_TRUE(state.isNoteOn(1, 74));
    releaseKey('s');
}

TEST_F(ClickFocus, ANoteSoundsOnThoughAClickLendsTheFocusToTheHost)
{
    test::Screen host;
    juce::Component hostContent;
    host.show(hostContent, 100, 100);
    click(find<juce::Button>("Performance"));
    auto& keys = find<QvKeyboardComponent>();
    keys.grabKeyboardFocus();
    holdKey('a');

    press(getKnob());
    hostContent.getPeer()->grabFocus();
    EXPECT_TRUE(waitUntil([&] { return getEditor().getPeer()->isFocused(); }));
    release();
    const auto& state = model.getRenderer().getMidiKeyboardState();
    EXPECT_TRUE(state.isNoteOn(1, 72));
    releaseKey('a');
    EXPECT_FALSE(state.isNoteOn(1, 72));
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
