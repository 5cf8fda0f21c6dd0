#include "Frontend/MasterController.h"
#include "QvBackend/Processing/Preloading/QvPreloaderModel.h"
#include "QvFrontend/HeaderBar/QvHeaderBarController.h"
#include "QvFrontend/HeaderBar/QvHeaderBarView.h"
#include "QvFrontend/Toolkit/testing/RepaintCounter.h"
#include "testing/EditorRig.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

struct HeaderBarTest : testing::Test, test::EditorRig
{
    using EditorRig::EditorRig;

    std::string enterInto(juce::Label& label, const char* text)
    {
        click(label);
        enterText(text);
        return label.getText().toStdString();
    }

    QvHeaderBarView& header = find<QvHeaderBarView>();
    QvTuneTempoSearch& block = header.tuneTempoSearch;
};

struct StandaloneHeaderBarTest : HeaderBarTest
{
    StandaloneHeaderBarTest() : HeaderBarTest({.standalone = true}) {}
};

TEST_F(StandaloneHeaderBarTest, TypedTuningsAndTemposAreLimitedAndShownRounded)
{
    for (const auto& [typed, hz, shown] : {std::tuple{"442.6hz", 443, "443Hz"},
                                           {"a", 443, "443Hz"},
                                           {"", 443, "443Hz"},
                                           {"442.5", 443, "443Hz"},
                                           {"2000", 1000, "1000Hz"},
                                           {"0", 1, "1Hz"}})
    {
        EXPECT_EQ(enterInto(block.tuneLabel, typed), shown);
        EXPECT_EQ(model.masterTune.get(), hz);
    }
    for (const auto& [typed, bpm, shown] : {std::tuple{"97.5 bpm", 97.5, "98 BPM"},
                                            {"96.5", 96.5, "96 BPM"},
                                            {"900", 500.0, "500 BPM"},
                                            {"nan", 500.0, "500 BPM"},
                                            {"", 500.0, "500 BPM"}})
    {
        EXPECT_EQ(enterInto(block.tempoLabel, typed), shown);
        EXPECT_EQ(model.masterTempo.get(), bpm);
    }
}

TEST_F(HeaderBarTest, ClosingTheEditorAppliesTheValueThatIsBeingTyped)
{
    click(block.tuneLabel);
    type("442");
    closeEditor();
    EXPECT_EQ(model.masterTune.get(), 442);
}

TEST_F(HeaderBarTest, TheMasterTuningChangesThePitch)
{
    load();
    enterInto(block.tuneLabel, "443");
    const auto left = play()[0];
    EXPECT_NEAR(test::pitch(test::Signal(left).subspan(2000), sampleRate),
                content::getTestToneFrequency("sus") * 443 / 440, 0.1);
}

TEST_F(StandaloneHeaderBarTest, ATypedTempoAffectsPlaybackUntilTheProjectIsCleared)
{
    const auto loadForSlowSongs = [this]
    {
        load();
        test::writeFile(folder / (std::to_string(writeCount) + "/testtone/close/Patches/sus.qv"),
                        "<region> lobpm=80 hibpm=100 sample=../Samples/sine60.wav\n");
        model.getPreloader().reloadPatches();
        render(1);
    };
    loadForSlowSongs();
    EXPECT_EQ(listHeard(play()[0]), "");
    enterInto(block.tempoLabel, "90");
    render(1);
    EXPECT_EQ(listHeard(play()[0]), "sus");

    model.reset();
    loadForSlowSongs();
    EXPECT_EQ(listHeard(play()[0]), "");
}

TEST_F(StandaloneHeaderBarTest, TheMouseWheelAndDraggingAdjustValuesWithoutRounding)
{
    model.masterTune.set(440.25);
    turnWheel(block.tuneLabel, 1);
    turnWheel(block.searchBox, 1);
    EXPECT_EQ(model.masterTune.get(), 441.25);

    press(block.tempoLabel);
    moveBy(0, -7);
    EXPECT_EQ(model.masterTempo.get(), 123);
    holdModifiers(test::shift);
    moveBy(0, 19);
    EXPECT_EQ(model.masterTempo.get(), 123);
    moveBy(0, 1);
    EXPECT_EQ(model.masterTempo.get(), 122);
    release();
}

TEST_F(HeaderBarTest, TheHostsTempoIsShownWhileSyncToHostIsOn)
{
    model.hostMasterTempo.set(90);
    EXPECT_TRUE(isShowing("90 BPM"));
    EXPECT_FALSE(block.tempoLabel.isShowing());
    click(block.syncToHostButton);
    EXPECT_FALSE(model.syncToHost.get());
    EXPECT_TRUE(block.tempoLabel.isShowing());
}

TEST_F(StandaloneHeaderBarTest, WithoutAHostTheSyncCanOnlyBeSwitchedOff)
{
    model.setSyncToHost(true);
    for (int time = 0; time < 2; ++time)
    {
        click(block.syncToHostButton);
        EXPECT_FALSE(model.syncToHost.get());
        EXPECT_FALSE(block.syncToHostButton.getToggleState());
    }
}

TEST_F(StandaloneHeaderBarTest, ALongNameIsShrunkToFit)
{
    auto& label = header.instanceNameLabel;
    enterInto(label, "Strings and woodwinds for the second act");
    EXPECT_EQ(model.instanceName.get(), "Strings and woodwinds for the second act");
    EXPECT_NEAR(label.getFont().getStringWidthFloat(label.getText()), 236, 1);
    resizeEditor(1000, 730);
    saveScreenshot("header-small");
}

TEST_F(HeaderBarTest, PanicEndsAHeldNoteAndTheNextOneSounds)
{
    load();
    noteOn();
    render(4800);
    for (int step = 0; step < 3; ++step)
        tick();
    EXPECT_GT(header.voicesRam.getVoiceCount(), 0u);
    EXPECT_GT(header.outputMeter.left.getValue(), -30);
    saveScreenshot("header-playing");

    click(header.panicButton);
    EXPECT_EQ(test::peak(render(4800)[0]), 0);
    EXPECT_EQ(listHeard(play()[0]), "sus");
}

TEST_F(HeaderBarTest, TheMemoryOfPreloadedSamplesIsShownEvenIfNoAudioIsRunning)
{
    load();
    EXPECT_TRUE(waitUntil([&] { return header.voicesRam.getMemoryText().getDoubleValue() > 0; }));
}

TEST_F(HeaderBarTest, TheCpuLoadAndTheMetersReachNewValuesInThreeSteps)
{
    MasterController master;
    QvHeaderBarView view;
    QvHeaderBarController controller(master, undoManager, nullptr);
    controller.bind(view, model);

    std::vector<int> shown;
    for (int step = 0; step < 3; ++step)
    {
        controller.showReadings({.cpuPercent = 90, .diskPercent = 29, .leftDecibels = 0, .rightDecibels = NAN});
        shown.push_back(view.loadDisplay.getCPUPercent());
    }
    EXPECT_THAT(shown, testing::ElementsAre(30, 60, 90));
    EXPECT_EQ(view.loadDisplay.getDiskPercent(), 29);
    EXPECT_NEAR(view.outputMeter.left.getValue(), 0, 0.01);
    EXPECT_EQ(view.outputMeter.right.getValue(), -90);

    for (const auto& [bytes, text] : {std::pair{0u, "0.0 MB"}, {(1u << 30) - 1, "1024.0 MB"}, {3u << 29, "1.5 GB"}})
    {
        view.voicesRam.setRam(bytes, false);
        EXPECT_EQ(view.voicesRam.getMemoryText(), text);
    }
}

TEST_F(HeaderBarTest, AnIdleHeaderRepaintsNothing)
{
    stopTicking();
    for (int step = 0; step < 10; ++step)
        tick();
    const test::RepaintCounter repaints(header);
    for (int step = 0; step < 10; ++step)
        tick();
    EXPECT_EQ(repaints.count, 0);
}

TEST_F(HeaderBarTest, KeysPressedInTheSearchFieldDoNotReachTheHost)
{
    struct Host : juce::KeyListener
    {
        bool keyPressed(const juce::KeyPress&, juce::Component*) override { return ++keys > 0; }
        int keys = 0;
    } host;
    getEditor().addKeyListener(&host);

    click(block.searchBox);
    type("a b\n");
    pressKey(juce::KeyPress::F5Key);
    EXPECT_EQ(host.keys, 0);
    EXPECT_TRUE(block.searchBox.editor.hasKeyboardFocus(false));
    saveScreenshot("header-search");

    click({header, 600, 10});
    pressKey(juce::KeyPress::spaceKey);
    EXPECT_EQ(host.keys, 1);
    getEditor().removeKeyListener(&host);
}

TEST_F(HeaderBarTest, TypingAfterAClickReplacesTheOldSearchTextAndEscapeLeavesTheField)
{
    auto& field = block.searchBox.editor;
    click(block.searchBox);
    type("piano\n");
    click({header, 600, 10});
    click(block.searchBox);
    type("tone");
    EXPECT_EQ(field.getText(), "tone");
    type("\n");
    click(block.searchBox);
    type("horn");
    EXPECT_EQ(field.getText(), "horn") << "it had kept the focus";

    pressKey(juce::KeyPress::escapeKey);
    type("a");
    EXPECT_EQ(field.getText(), "horn");
    EXPECT_FALSE(field.hasKeyboardFocus(false));
}

TEST_F(StandaloneHeaderBarTest, DraggingTheHeaderBarMovesTheWindow)
{
    const auto before = header.getScreenPosition();
    dragBy(header.logo, 30, 20);
    EXPECT_EQ(header.getScreenPosition(), before.translated(30, 20));
    EXPECT_FALSE(isShowing("Credit Dialog View"));
}

TEST_F(HeaderBarTest, TheHeaderBarDoesNotMoveOrResizeTheHostsWindow)
{
    const auto before = header.getScreenBounds();
    dragBy({header, 600, 10}, 30, 20);
    doubleClick({header, 600, 10});
    EXPECT_EQ(header.getScreenBounds(), before);
    EXPECT_FALSE(header.closeButton.isShowing());
}

} // namespace
} // namespace Sampler
