// Tests the merging of microphone positions in the real editor, from the click on "Merge" to the new mixer strip.

#include "QvFrontend/Mixer/testing/MixerRig.h"

#include "QvBackend/Library/testing/TestLibrary.h"
#include "QvBackend/Processing/Merging/testing/MergeContent.h"
#include "support/FileSizeLimit.h"
#include "testing/BackgroundNotes.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

struct MicMergeDialog : testing::Test, test::WithoutLibraryFiles, test::MixerRig
{
    MicMergeDialog()
    {
        const test::Tone sine{
            .frequency = 440, .seconds = 1, .amplitude = 0.25, .channels = 2, .sampleRate = sampleRate};
        const auto definition =
            install(test::writeSinePositions(drive, {{"close", "CLOSE", sine}, {"room", "ROOM", sine}}));
        model.loadInstrument(definition);
        model.loadInstrument(definition);
        showMixer();
        filesAtStart = hashDrive();
    }

    QvMicMergeSetupView& openDialog(int section = 0)
    {
        click(getMainStrip(section).mergeButton);
        return find<QvMicMergeSetupView>();
    }

    /// Starts a merge without running the message loop. So the test can decide what happens before the editor notices
    /// the end of the merge.
    juce::AlertWindow& startMerge()
    {
        openDialog().startMicMergingButton.onClick();
        return *findAll<juce::AlertWindow>().at(0);
    }

    [[nodiscard]] bool waitForMergeToEnd(int section = 0)
    {
        return waitUntil([&] { return !getMainStrip(section).mergeButton.getToggleState(); });
    }

    std::map<fs::path, std::size_t> hashDrive() const
    {
        std::map<fs::path, std::size_t> hashes;
        for (const auto& entry : fs::recursive_directory_iterator(drive))
            hashes[entry] = entry.is_regular_file() ? std::hash<std::string>()(test::readFile(entry)) : 0;
        return hashes;
    }

    void expectNoTrace(std::size_t messageCount = 0)
    {
        EXPECT_EQ(hashDrive(), filesAtStart);
        EXPECT_EQ(model.getLibraryModel().tryGetMicPositionWithKey("strings", "custom 1"), nullptr);
        EXPECT_EQ(listMicStrips(), "CLOSE ROOM");
        EXPECT_EQ(reports.messages().size(), messageCount);
        EXPECT_FALSE(isShowing<juce::AlertWindow>());
    }

    const fs::path drive = folder / "drive";
    std::map<fs::path, std::size_t> filesAtStart;
};

TEST_F(MicMergeDialog, AfterAMergeTheNewPositionIsFirstAndTheOthersAreSwitchedOff)
{
    const double before = test::peak(play(60, 2)[0]);
    openDialog(1);
    EXPECT_TRUE(getMainStrip(1).mergeButton.getToggleState());
    answer("Merge");
    ASSERT_TRUE(waitForMergeToEnd(1));

    EXPECT_EQ(listMicStrips(1), "CUSTOM 1 (CLOSE) (ROOM)");
    EXPECT_EQ(listMicStrips(0), "(CUSTOM 1) CLOSE ROOM");
    EXPECT_EQ(getSections()[1]->getWidth(), 4 * 72);
    EXPECT_NEAR(test::decibels(test::peak(play(60, 2)[0]) / before), 0, 0.05);
    EXPECT_TRUE(reports.messages().empty());
}

TEST_F(MicMergeDialog, ANameThatIsTakenOrUnusableKeepsTheDialogOpen)
{
    auto& dialog = openDialog();
    for (const auto& [name, error] : {std::pair("clo/se", "'close' already exists. Please enter a unique name."),
                                      std::pair("  ", "Please enter a name."),
                                      std::pair(" Close ", "'Close' already exists. Please enter a unique name."),
                                      std::pair("A - B", "Please enter a name without ' - '.")})
    {
        type(name + juce::String("\n"));
        EXPECT_TRUE(dialog.doubleMicNameLabel.isShowing());
        EXPECT_EQ(dialog.doubleMicNameLabel.getText(), error);
    }
    saveScreenshot("merge-refused");
    answer("Merge");
    type("Hall");
    answer("Cancel");
    EXPECT_FALSE(getMainStrip().mergeButton.getToggleState());
    expectNoTrace();

    openDialog();
    EXPECT_FALSE(dialog.doubleMicNameLabel.isVisible());
    EXPECT_EQ(dialog.nameEditor.getText(), "Hall");
}

TEST_F(MicMergeDialog, AnotherInstanceRefusesTheNameOfAMergedPosition)
{
    test::MixerRig other;
    other.model.deserialize(model.serialize());
    startMerge();
    ASSERT_TRUE(waitForMergeToEnd());
    const auto files = hashDrive();

    other.showMixer();
    other.click(other.getMainStrip().mergeButton);
    other.answer("Merge");
    EXPECT_THAT(other.find<juce::Label>("doubleMicNameLabel").getText().toStdString(),
                testing::StartsWith("'Custom 1' already exists."));
    EXPECT_EQ(hashDrive(), files);
}

TEST_F(MicMergeDialog, EscapeAndRemovingTheInstrumentCloseTheDialog)
{
    for (const bool isInField : {true, false})
    {
        auto& dialog = openDialog();
        if (!isInField)
            dialog.cancelButton.grabKeyboardFocus();
        pressKey(juce::KeyPress::escapeKey);
        EXPECT_FALSE(dialog.isShowing());
        EXPECT_FALSE(getMainStrip().mergeButton.getToggleState());
    }

    const auto& dialog = openDialog(1);
    model.removeInstrument(model.instruments.at(1));
    EXPECT_FALSE(dialog.isShowing());
    expectNoTrace();
}

TEST_F(MicMergeDialog, ShowsAMessageInsteadOfTheDialogIfNoPositionIsAudible)
{
    click(getMicStrip(0).loadButton);
    click(getMicStrip(1).muteButton);
    click(getMainStrip().mergeButton);
    saveScreenshot("merge-without-positions");
    EXPECT_FALSE(isShowing<QvMicMergeSetupView>());
    EXPECT_FALSE(getMainStrip().mergeButton.getToggleState());
    answer("OK");
    EXPECT_FALSE(isShowing<juce::AlertWindow>());
}

TEST_F(MicMergeDialog, CancellingOrClosingTheEditorRemovesAllNewFiles)
{
    const test::BackgroundNotes notes(model);
    // Until the merge is complete, its files are in a temporary folder with an unknown name.
    const auto areFilesWritten = [&]
    {
        return std::ranges::any_of(fs::directory_iterator(drive / "strings"), [](const auto& entry)
                                   { return fs::exists(entry.path() / "Strings - CUSTOM 1.qvmeta"); });
    };
    for (const bool isLate : {false, true})
    {
        const auto start = [&]() -> juce::Component&
        {
            auto& window = startMerge();
            const auto deadline = std::chrono::steady_clock::now() + patience;
            while (isLate && !areFilesWritten() && std::chrono::steady_clock::now() < deadline)
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            return window;
        };

        // Don't use click() to cancel the merge, because it runs the message loop. The editor could then notice the end
        // of the merge before it is cancelled, and keep the new files.
        start().handleCommandMessage(0);
        ASSERT_TRUE(waitForMergeToEnd());
        expectNoTrace();

        start();
        openEditor();
        showMixer();
        expectNoTrace();
    }
}

TEST_F(MicMergeDialog, AFullDiskGivesOneMessage)
{
    {
        const test::FileSizeLimit disk(20'000);
        const test::BackgroundNotes notes(model);
        startMerge();
        ASSERT_TRUE(waitForMergeToEnd());
    }
    answer("Close");
    expectNoTrace(1);
    EXPECT_EQ(reports.messages().at(0).title, "Mic Merge Error");
}

TEST_F(MicMergeDialog, AProjectCanBeRestoredDuringAMerge)
{
    const test::BackgroundNotes notes(model);
    startMerge();
    model.deserialize(model.serialize());
    ASSERT_TRUE(waitUntil([&] { return !isShowing<juce::AlertWindow>(); }));
    showMixer();
    EXPECT_EQ(listMicStrips(), "(CUSTOM 1) CLOSE ROOM");
    EXPECT_TRUE(reports.messages().empty());
}

} // namespace
} // namespace Sampler
