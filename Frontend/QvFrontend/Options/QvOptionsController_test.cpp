/*
 * Tests the Options page in a complete editor, from the click to the engine and back. Each test
 * starts with the page open, and loadTone() loads an instrument and then returns to the page.
 * Changes go through widgets to see that the model follows, or through the model to see that the
 * page follows. Several tests then play a note, since a setting can look right and still break the
 * rendering. Controller events need a rendered block to reach the engine and a tick to show on the
 * page.
 */
#include "QvBackend/Processing/Preloading/QvPreloaderModel.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvFrontend/Options/QvOptionsView.h"
#include "QvFrontend/Toolkit/testing/RepaintCounter.h"
#include "testing/EditorRig.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::ElementsAre;
using testing::IsSupersetOf;

struct Settings : testing::Test, test::EditorRig
{
    Settings() { click("Options"); }

    QvOptionsView& page() { return test::findIn<QvOptionsView>(getEditor()); }
    QvAdvancedSettingsComponent& panel() { return page().advancedSettingsPanel; }
    QvControllerMapEntry& row(int index) { return page().controllerMap.getControllerMapEntry(index); }
    QvRendererModel& renderer() { return model.getRenderer(); }
    QvControllerMappingRule& rule(std::size_t index) { return *renderer().controllerMappingRules.at(index); }

    void loadTone()
    {
        load();
        click("Options");
    }

    void typeInto(juce::Component& edit, const juce::String& text)
    {
        click({test::findIn<juce::Label>(edit), 5, 10});
        enterText(text);
    }

    // The increment button comes first among the children of the spinbox.
    void stepUp(juce::Slider& spinbox) { click(*test::findAllIn<juce::Button>(spinbox).front()); }

    void sendController(int number, int value)
    {
        send(juce::MidiMessage::controllerEvent(1, number, value));
        render(blockFrames);
        tick();
    }

    /// Sends a controller event, and returns the value that the instrument's modulation wheel has afterwards.
    int mapDynamics(int controller, int value)
    {
        sendController(controller, value);
        return model.instruments.at(0)->modWheelValue.get();
    }

    std::vector<int> listInControllers()
    {
        std::vector<int> controllers;
        for (const auto& each : renderer().controllerMappingRules.snapshot())
            controllers.push_back(each->inController.get());
        return controllers;
    }
};

TEST_F(Settings, AFreshPageShowsTheDefaults)
{
    saveScreenshot("settings");
    EXPECT_THAT(test::getTextsIn(page()),
                IsSupersetOf({"C6", "C0", "B-1", "A-1", "250 ms", "CC001", "CC003", "CC123"}));
    EXPECT_EQ(test::findAllIn<QvControllerMapEntry>(page()).size(), 15u);

    click("Advanced Settings");
    saveScreenshot("settings-advanced");
    EXPECT_EQ(getDialog().getLocalBounds(), juce::Rectangle(600, 300));
    EXPECT_THAT(test::getTextsIn(panel()),
                IsSupersetOf<std::string>({QvSamplerModel::getSamplerVersion(), "256 pages", "32768 pages",
                                           "1024 pages", "12 pow2", "4096 bytes"}));
    answer("Close");
    EXPECT_FALSE(page().advancedSettingsButton.getToggleState());

    // With nothing changed, a tick must not repaint the page.
    const test::RepaintCounter repaints(page());
    tick();
    EXPECT_EQ(repaints.count, 0);
}

TEST_F(Settings, AShopAddressShowsInAnotherInstance)
{
    // This instance exists before the address changes, so it has to follow the change.
    test::EditorRig other;
    // These modifier keys also reveal the shop section, which makes the dialog 450 instead of 300
    // pixels high.
    click("Advanced Settings", test::ctrl | test::shift | test::alt);
    saveScreenshot("settings-extended");
    EXPECT_EQ(getDialog().getHeight(), 450);
    click(panel().startPageURLEdit);
    enterText("https://shop.example/start");
    EXPECT_EQ(test::findIn<QvOptionsView>(other.getEditor()).advancedSettingsPanel.startPageURLEdit.getText(),
              "https://shop.example/start");
}

TEST_F(Settings, TheAdvancedSettingsShowTheValuesOfTheEngineWithinTheirRange)
{
    loadTone();
    click("Advanced Settings");
    // 20 is above the box's maximum of 10. The box is limited, but must not write its 10 back.
    renderer().latencyBufferCount.set(20);
    EXPECT_EQ(panel().latencySpinbox.getValue(), 10);
    EXPECT_EQ(renderer().latencyBufferCount.get(), 20u);
    renderer().latencyBufferCount.set(0);

    noteOn(64);
    render(blockFrames);
    // The wheel must have no effect: the one click leads from 2^12 to 2^13 = 8192.
    turnWheel(panel().readerCachePageSizeSpinbox, 1);
    stepUp(panel().readerCachePageSizeSpinbox);
    EXPECT_TRUE(isShowing("8192 bytes"));
    EXPECT_EQ(listHeard(play()[0]).substr(0, 3), "sus");

    EXPECT_ANY_THROW(renderer().readerCachePageSize.set(3));
    EXPECT_TRUE(isShowing("8192 bytes") && isShowing("13 pow2"));
}

TEST_F(Settings, ANewCachePageSizeIsKeptWhenTheHostChangesTheSampleRate)
{
    loadTone();
    click("Advanced Settings");
    // Change the page size twice: first before the host changes its sample rate, and then afterwards.
    for (const auto* label : {"8192 bytes", "16384 bytes"})
    {
        noteOn(64);
        render(blockFrames);
        stepUp(panel().readerCachePageSizeSpinbox);
        // True only in the first pass, so the second one changes the page size at the new rate.
        if (renderer().getSampleRate() != 44100)
            renderer().prepareToPlay(44100, blockFrames);
        // Samples played at the wrong rate would be off in pitch.
        EXPECT_NEAR(test::pitch(play()[0], 44100), content::getTestToneFrequency("sus"), 0.5);
        EXPECT_TRUE(isShowing(label));
    }
}

TEST_F(Settings, ANewPreloadTimeOffersToReloadAndCanBeUndone)
{
    loadTone();
    EXPECT_FALSE(isShowing("Reload All Patches"));
    typeInto(page().dfdPreloadBufferEdit, "500");
    EXPECT_EQ(model.getPreloader().preloadTime.get(), 0.5);
    click("Reload All Patches");
    EXPECT_FALSE(isShowing("Reload All Patches"));
    EXPECT_EQ(listHeard(play()[0]), "sus");

    undoManager.undo();
    EXPECT_TRUE(isShowing("250 ms"));
    // Infinity stays infinity when multiplied by 1000, and truncateToShow() has to limit it to the
    // largest int.
    model.getPreloader().preloadTime.store(INFINITY);
    model.getPreloader().preloadTime.notify();
    EXPECT_EQ(page().dfdPreloadBufferEdit.getValue(), std::numeric_limits<int>::max());
}

TEST_F(Settings, TheKeySwitchAreaAppliesToTheNextInstrument)
{
    // C1 is note 36, as C3 is 60. The area is set before load(), because it applies to instruments
    // loaded afterwards.
    typeInto(page().ksAreaStartHighInstrEdit, "C1");
    EXPECT_THAT(load().instrument->getKeySwitchNotes(), ElementsAre(36, 37, 38, 39, 40));
}

TEST_F(Settings, TheExpressionControllerStaysOffInAReopenedEditor)
{
    loadTone();
    click("Advanced Settings");
    click("Disable Expression CC");
    // Controller 11 is expression in MIDI. At 0 it would silence the note if it weren't disabled.
    sendController(11, 0);
    EXPECT_GT(test::peak(play()[0]), 0.4);
    openEditor();
    EXPECT_TRUE(panel().disableExpressionCCToggle.getToggleState());
}

TEST_F(Settings, MidiLearnUsesTheNextControllerWithoutSendingItToTheInstrument)
{
    loadTone();
    for (const int index : {0, 4})
    {
        click(row(index).learnButton);
        render(blockFrames);
        // The learned event is swallowed, so the wheel keeps its 64. Once learning is over, the
        // same event sets it to 99.
        EXPECT_EQ(mapDynamics(5, 99), 64);
        EXPECT_EQ(row(index).inControllerEdit.getValue(), 5);
        EXPECT_FALSE(row(index).learnButton.getToggleState());
    }
    EXPECT_EQ(mapDynamics(5, 99), 99);

    typeInto(row(0).inControllerEdit, "127");
    EXPECT_EQ(rule(0).inController.get(), 127);
    typeInto(row(0).inControllerEdit, "0");
    click(test::findIn(row(0), "Decrease"));
    EXPECT_EQ(rule(0).inController.get(), 0);
    EXPECT_EQ(row(0).inControllerEdit.getValue(), 0);
}

TEST_F(Settings, CancelledLearningDoesNotSuppressTheNextController)
{
    loadTone();
    // Ways to end learning: a second click on the button, a new rule, another page, and closing
    // the editor, which comes last because the others need the page.
    const std::function<void()> endings[]{[&] { click(row(2).learnButton); },
                                          [&] { renderer().addControllerMappingRule(); },
                                          [&]
                                          {
                                              click("Mixer");
                                              click("Options");
                                          },
                                          [&] { closeEditor(); }};
    // A new value in each round, 11 to 14, so that one left from the round before can't pass.
    for (int value = 10; const auto& end : endings)
    {
        click(row(1).learnButton);
        // Only one row can learn at a time, so this ends learning in row 1.
        click(row(2).learnButton);
        EXPECT_FALSE(row(1).learnButton.getToggleState());
        render(blockFrames);
        end();
        render(blockFrames);
        send(juce::MidiMessage::controllerEvent(1, 1, ++value));
        render(blockFrames);
        EXPECT_EQ(model.instruments.at(0)->modWheelValue.get(), value);
    }
}

TEST_F(Settings, AnEditedCurveIsAppliedOnlyWithOkAndIsSavedInTheProject)
{
    const auto editCurve = [&]
    {
        click(row(0).curveButton);
        click("Lin. Down");
    };
    editCurve();
    saveScreenshot("settings-curve");
    EXPECT_LE(getDialog().getScreenBounds().getCentre().getDistanceFrom(getEditor().getScreenBounds().getCentre()), 1);
    answer("Cancel");
    editCurve();
    // A click outside the dialog closes it like Cancel.
    click({page(), 700, 20});
    EXPECT_FALSE(row(0).curveButton.getToggleState());
    // Lin. Down would start at 127, so 0 shows that neither attempt was applied.
    EXPECT_EQ(rule(0).getCurvePointValue(0), 0);

    // Clear this flag, because a loaded project can contain a rule without it. "OK" has to set the flag again.
    rule(0).useCustomCurve.set(false);
    editCurve();
    answer("OK");
    model.deserialize(model.serialize());
    load();
    // The falling curve maps 0 to 127.
    EXPECT_EQ(mapDynamics(1, 0), 127);
}

TEST_F(Settings, EachRowEditsItsOwnRuleAfterTheListHasChanged)
{
    const auto withAll = model.serialize();
    while (renderer().controllerMappingRules.size() > 3)
        renderer().removeControllerMappingRule(renderer().controllerMappingRules.at(1));
    const auto withThree = model.serialize();

    // The first change loads the same number of rules again, the second goes back to the full
    // list, and the third removes the first rule, which shifts the others.
    const std::function<void()> changes[]{
        [&] { model.deserialize(withThree); }, [&] { model.deserialize(withAll); },
        [&] { renderer().removeControllerMappingRule(renderer().controllerMappingRules.at(0)); }};
    for (const auto& change : changes)
    {
        click(row(0).curveButton);
        // The open dialog belongs to a rule that may be gone now, so it has to close.
        change();
        EXPECT_FALSE(isShowing("Lin. Up"));
        click("Options");

        auto expected = listInControllers();
        EXPECT_EQ(test::findAllIn<QvControllerMapEntry>(page()).size(), expected.size());
        // If the rows still pointed to the old rules, a different rule or none would change.
        click(test::findIn(row(1), "Increase"));
        ++expected[1];
        EXPECT_EQ(listInControllers(), expected);
    }
}

} // namespace
} // namespace Sampler
