#include "Backend/Utilities/DiskWriter.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/Document/testing/Projects.h"
#include "QvBackend/testing/Installing.h"
#include "QvFrontend/Commander/QvCommanderWindow.h"
#include "QvFrontend/MainWindow/MainLayout.h"
#include "QvFrontend/MainWindow/QvCreditWindow.h"
#include "QvFrontend/MainWindow/QvSamplerController.h"
#include "QvFrontend/MainWindow/QvSamplerView.h"
#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"
#include "QvFrontend/Toolkit/testing/Windows.h"
#include "QvSamplerAudioProcessorEditor.h"
#include "support/SleepingDrive.h"
#include "support/Wait.h"
#include "testing/EditorRig.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::EndsWith;
using testing::HasSubstr;

struct MainWindowTest : testing::Test, test::EditorRig
{
    QvSamplerView& getView() { return find<QvSamplerView>(); }
    QvSamplerController& getController()
    {
        return static_cast<QvSamplerAudioProcessorEditor&>(getEditor()).getPresentationLayer().getController();
    }

    /// Returns the names of the buttons for which `holds` returns true. Ignores buttons on pages and in the header.
    std::string listButtons(bool (*holds)(juce::Button&))
    {
        juce::StringArray names;
        for (auto* child : getView().getChildren())
            if (auto* button = dynamic_cast<juce::Button*>(child); button != nullptr && holds(*button))
                names.add(button->getName());
        return names.joinIntoString(", ").toStdString();
    }

    std::string listLit()
    {
        return listButtons([](auto& button) { return button.getToggleState(); });
    }

    std::string listDisabled()
    {
        return listButtons([](auto& button) { return !button.isEnabled(); });
    }

    juce::FileBrowserComponent& openChooser(const char* menuItem)
    {
        click("InstanceMenuButton");
        chooseMenuItem(menuItem);
        return find<juce::FileBrowserComponent>();
    }

    void chooseProjectFile(const char* menuItem, const std::string& name)
    {
        openChooser(menuItem);
        chooseFile(juce::File(folder / name));
    }

    std::string getProposedName()
    {
        const auto name = openChooser("\tSave").getSelectedFile(0).getFileName().toStdString();
        answer("Cancel");
        return name;
    }

    std::shared_ptr<QvInstrumentModel> loadNamed(const std::string& id)
    {
        const auto paths =
            content::writeTestTone(folder.path(), content::Packaging::plain, content::describeTestTone(id));
        return model.loadInstrument(test::installPositions(model, paths)).instrument;
    }
};

TEST(MainLayout, TheButtonsAreCentredAndKeepTheirWidth)
{
    const auto large = layOutMainView(1380, 840, true);
    EXPECT_EQ(large.pageButtons.front(), juce::Rectangle(8 + 357, 84, 80, 20));
    EXPECT_EQ(large.pageButtons.back().getRight(), 1380 - 357 - 8);
    EXPECT_EQ(large.articulationMap, juce::Rectangle(1055, 109, 325, 731));
    EXPECT_EQ(large.page, juce::Rectangle(0, 109, 1055, 731));

    const auto small = layOutMainView(1000, 730, false);
    EXPECT_EQ(small.pageButtons.front(), juce::Rectangle(175, 84, 80, 20));
    EXPECT_EQ(small.page.getWidth(), 1000);
}

TEST_F(MainWindowTest, EventsThatXlibHasAlreadyReadAreHandledWithoutAnotherEvent)
{
    auto& button = find<juce::Button>("Mixer");
    moveTo(button);
    test::display::setButton(test::display::Button::left, true);
    test::display::getPixel(getEditor(), {});

    // getPixel() has made Xlib read the event of the mouse button, so JUCE has overlooked this event. Don't call
    // EditorRig::waitUntil() here, because it would deliver the event, and the test could never fail.
    EXPECT_TRUE(test::waitUntil(
        [&]
        {
            test::runPostedMessages();
            return button.isDown();
        }));
}

TEST_F(MainWindowTest, EachButtonShowsItsPageWithOrWithoutTheArticulationMap)
{
    EXPECT_EQ(listLit(), "Library");
    for (const auto& [button, hasMap] : {std::pair{"Store", false},
                                         {"Mixer", true},
                                         {"downloads", false},
                                         {"downloads", false},
                                         {"Performance", true},
                                         {"Options", true},
                                         {"Library", true}})
    {
        getController().onLoadingStateChanged(false);
        click(find<juce::Button>(button));
        EXPECT_EQ(isShowing("ArticulationList"), hasMap) << button;
        // While the shop is loading its page, no button is highlighted.
        EXPECT_THAT(listLit(), testing::AnyOf(button, isShowing("Shop") ? "" : button));
    }
}

TEST_F(MainWindowTest, PreparedDownloadsOpenTheDownloadsPage)
{
    model.getDownloader().downloadsPrepared.notify();
    EXPECT_EQ(listLit(), "downloads");
}

TEST_F(MainWindowTest, NoButtonIsDisabledWhileTheShopLoads)
{
    click("Store");
    getController().onLoadingStateChanged(true);
    EXPECT_EQ(listDisabled(), "");
}

TEST_F(MainWindowTest, AReadOnlyProcessSaysWhyItsOnlineButtonsAreDisabled)
{
    for (const bool isReadonly : {true, false})
    {
        model.getLibraryModel().readonly.set(isReadonly);
        for (const auto* name : {"Store", "My Licenses", "downloads", "UserButton", "UserAvatarNameButton"})
        {
            EXPECT_EQ(find<juce::Button>(name).isEnabled(), !isReadonly) << name;
            EXPECT_EQ(find<juce::Button>(name).getTooltip().startsWith("You already opened"), isReadonly) << name;
        }
    }
}

TEST_F(MainWindowTest, TheLogoShowsTheCreditsUntilTheNextPress)
{
    click("Logo");
    click("Logo");
    EXPECT_THAT(find<QvCreditWindowComponent>().notice.toStdString(),
                EndsWith("\nVersion: " + QvSamplerModel::getSamplerVersion()));
    saveScreenshot("window-credits");
    click("Credit Dialog View");
    EXPECT_FALSE(isShowing<QvCreditWindow>());
}

TEST_F(MainWindowTest, SavingAsksBeforeOverwritingEvenIfTheExtensionWasNotTyped)
{
    test::writeFile(folder / "Mix 1.2.qvsave", "precious");
    chooseProjectFile("\tSave", "Mix 1.2");
    saveScreenshot("window-overwrite");
    answer("Cancel");
    EXPECT_EQ(test::readFile(folder / "Mix 1.2.qvsave"), "precious");

    chooseProjectFile("\tSave", "Mix 1.2");
    answer("Overwrite");
    DiskWriter::finish();
    EXPECT_THAT(test::readFile(folder / "Mix 1.2.qvsave"), HasSubstr("fileFormatVersion"));
}

TEST_F(MainWindowTest, TheSaveDialogProposesTheCurrentNameOfTheProject)
{
    EXPECT_EQ(getProposedName(), "Untitled.qvsave");
    for (const auto& [typed, saved] : {std::pair{"Cue 3.1", "Cue 3.1.qvsave"},
                                       {"Cue 3.2", "Cue 3.2.qvsave"},
                                       {"Loud.QVSAVE", "Loud.QVSAVE"},
                                       {"by command.qvs", "by command.qvs"}})
    {
        chooseProjectFile("\tSave", typed);
        DiskWriter::finish();
        EXPECT_TRUE(std::filesystem::exists(folder / saved)) << saved;
        EXPECT_EQ(getProposedName(), saved);
    }
    chooseProjectFile("\tLoad", "Cue 3.1.qvsave");
    EXPECT_EQ(getProposedName(), "Cue 3.1.qvsave");

    auto& chooser = openChooser("\tLoad");
    EXPECT_EQ(chooser.getRoot(), juce::File(folder.path().string()));
    for (const auto& [name, isListed] : {std::pair{"Cue 3.2.qvsave", true}, {"by command.qvs", true}, {"notes", false}})
        EXPECT_EQ(chooser.isFileSuitable(juce::File(folder / name)), isListed) << name;
    answer("Cancel");

    model.clearInstruments();
    EXPECT_EQ(getProposedName(), "Untitled.qvsave") << "it is another project";
}

TEST_F(MainWindowTest, AProjectWithADamagedInstrumentLoadsTheSameWithAndWithoutAnEditor)
{
    const auto first = loadNamed("first");
    loadNamed("second");
    first->articulations.at(1)->select();
    JSONData document(model.serialize());
    document.setValue("instruments[1].articulations[1].volume", "loud");
    test::writeFile(folder / "Song.qvsave", document.getData());

    closeEditor();
    model.loadFromFile(folder / "Song.qvsave");
    ASSERT_EQ(model.instruments.size(), 1u);
    const auto withoutEditor = test::savedText(*this);
    model.reset();

    openEditor();
    answer("Close");
    chooseProjectFile("\tLoad", "Song.qvsave");
    EXPECT_EQ(test::savedText(*this), withoutEditor);
    EXPECT_EQ(listHeard(play()[0]), "stac");
}

TEST_F(MainWindowTest, AnInvalidProjectFileChangesNothingAndTheReturnKeyClosesTheMessage)
{
    load();
    const auto before = model.serialize();
    test::writeFile(folder / "Notes.qvsave", "Buy strings");
    model.getUnsavedWork().clear();
    chooseProjectFile("\tLoad", "Notes.qvsave");
    find("ERROR");
    saveScreenshot("message");
    pressKey(juce::KeyPress::returnKey);
    EXPECT_TRUE(waitUntil([this] { return !isShowing("ERROR"); }));
    EXPECT_EQ(reports.messages().size(), 1u);
    EXPECT_EQ(model.serialize(), before);
    EXPECT_EQ(getProposedName(), "Untitled.qvsave");
}

TEST_F(MainWindowTest, UnsavedChangesAreDiscardedOnlyIfTheUserConfirmsIt)
{
    loadNamed("first");
    model.saveToFile(folder / "Song.qvsave");
    DiskWriter::finish();
    openChooser("\tLoad");
    // Simulate a command that changes the project while the file dialog is open.
    loadNamed("second");
    const auto pressClear = [&]
    {
        click(test::findIn<juce::Button>(find("ArticulationList"), "Options"));
        chooseMenuItem("Clear List");
    };

    chooseFile(juce::File(folder / "Song.qvsave"));
    saveScreenshot("window-unsaved");
    answer("Cancel");
    pressClear();
    answer("Cancel");
    EXPECT_EQ(model.instruments.size(), 2u);

    chooseProjectFile("\tLoad", "Song.qvsave");
    answer("Load");
    EXPECT_EQ(model.instruments.size(), 1u);

    pressClear();
    EXPECT_TRUE(model.instruments.empty()) << "nothing was unsaved";
    loadNamed("third");
    pressClear();
    answer("Clear");
    EXPECT_TRUE(model.instruments.empty());
}

TEST_F(MainWindowTest, RemovingAnInstrumentSelectsItsNeighbourAndKeepsTheActiveArticulation)
{
    const auto first = loadNamed("first"), second = loadNamed("second"), third = loadNamed("third");
    first->articulations.at(1)->select();
    model.removeInstrument(second);
    EXPECT_EQ(model.getSelectedInstrument(), third);
    model.removeInstrument(third);
    EXPECT_EQ(model.getSelectedArticulation(), first->articulations.at(1));
}

TEST_F(MainWindowTest, AFailedLoadKeepsTheActiveArticulationOfOtherInstruments)
{
    load().instrument->articulations.at(1)->select();
    tone.micPositions[1].values["adaptiveLegato.amplitudeLoTime"] = "40";
    load();
    ASSERT_EQ(model.instruments.size(), 1u);
    EXPECT_EQ(listHeard(play()[0]), "stac");
}

TEST_F(MainWindowTest, EscapeShowsAndHidesTheCommandWindowWhichKeepsItsText)
{
    const auto openConsole = [this]() -> juce::TextEditor&
    {
        click({getView(), 100, 95});
        holdKey(juce::KeyPress::escapeKey);
        releaseKey(juce::KeyPress::escapeKey);
        return find<QvCommanderWindow>().console;
    };
    auto& console = openConsole();
    EXPECT_TRUE(test::display::isKeptOver(*console.getTopLevelComponent(), getEditor()));
    click(console);
    type("version\n\ncd HeaderBar\n");
    const auto text = console.getText().toStdString();
    EXPECT_THAT(text, testing::MatchesRegex("> version\n.*1\\.0\\.7.*\n> \ncd HeaderBar\n.*> "));
    saveScreenshot("window-commander");

    pressKey(juce::KeyPress::escapeKey);
    EXPECT_FALSE(isShowing<QvCommanderWindow>());
    EXPECT_EQ(openConsole().getText().toStdString(), text);
}

TEST_F(MainWindowTest, TheCommandWindowShowsTheImportResultAfterTheFolderIsSearched)
{
    const test::TempDir content;
    test::writeFile(content / "bad.qvmf", "{");
    click({getView(), 100, 95});
    pressKey(juce::KeyPress::escapeKey);
    auto& console = find<QvCommanderWindow>().console;
    click(console);
    console.setText("> import " + content.path().string());
    console.moveCaretToEnd();
    pressKey(juce::KeyPress::returnKey);
    const auto answer = "\nImporting " + (content / "bad.qvmf") + "\nInvalid microphone position file.\n> ";
    EXPECT_TRUE(waitUntil([&] { return console.getText().endsWith(answer); })) << console.getText();
}

TEST_F(MainWindowTest, TextTypedWhileACommandRunsAppearsAfterTheNextPrompt)
{
    click({getView(), 100, 95});
    pressKey(juce::KeyPress::escapeKey);
    auto& console = find<QvCommanderWindow>().console;
    click(console);
    std::promise<void> disk;
    DiskWriter::addProject("busy", [idle = disk.get_future().share()] { idle.wait(); });
    const juce::String command = "> file save " + (folder / "song");
    console.setText(command);
    console.moveCaretToEnd();
    type("\nversion\n");
    disk.set_value();
    EXPECT_TRUE(waitUntil([&] { return console.getText() == command + "\n> version"; })) << console.getText();
    type("\n");
    EXPECT_THAT(console.getText().toStdString(), HasSubstr(QvSamplerModel::getSamplerVersion()));
}

TEST_F(MainWindowTest, TheEditorGetsTheFocusBackWhenAWindowCloses)
{
    test::Screen host;
    juce::Component hostContent;
    host.show(hostContent, 100, 100);
    const std::function<void()> openings[]{[&] { pressKey(juce::KeyPress::escapeKey); },
                                           [&] { openChooser("\tLoad").grabKeyboardFocus(); }};
    for (const auto& open : openings)
    {
        click("Mixer");
        open();
        ASSERT_TRUE(waitUntil([&] { return !getEditor().getPeer()->isFocused(); }));
        settle();
        // Press Escape to close the window that open() has opened. The editor must then take the focus back. Otherwise,
        // pressKey() gives the focus to the host's window.
        host.pressKey(juce::KeyPress::escapeKey);
        EXPECT_TRUE(getEditor().getPeer()->isFocused());
    }
}

TEST_F(MainWindowTest, TheHostIsInformedAboutChangesButNotWhenTheEditorOpens)
{
    struct Host : juce::AudioProcessorListener
    {
        void audioProcessorParameterChanged(juce::AudioProcessor*, int, float) override {}
        void audioProcessorChanged(juce::AudioProcessor*, const ChangeDetails& details) override
        {
            isUnsaved |= details.nonParameterStateChanged;
        }
        bool isUnsaved = false;
    } host;
    auto& hosted = find<juce::AudioProcessorEditor>().processor;
    hosted.addListener(&host);

    openEditor();
    moveTo("Mixer");
    EXPECT_FALSE(host.isUnsaved);
    click(test::findIn<juce::Label>(find("TuneTempoSearch")));
    enterText("442");
    EXPECT_TRUE(host.isUnsaved);
    hosted.removeListener(&host);
}

TEST_F(MainWindowTest, ClosingTheEditorClosesItsMenuAndItsChooser)
{
    click("InstanceMenuButton");
    saveScreenshot("window-menu");
    openEditor();
    EXPECT_FALSE(isMenuOpen());
    openChooser("\tSave");
    closeEditor();
    EXPECT_EQ(juce::Component::getNumCurrentlyModalComponents(), 0);
}

/// Saves a project on a drive that doesn't respond. Replaces the desktop's file dialog, `zenity`, with a script that
/// immediately returns a file name on this drive.
void saveToSlowDrive()
{
    const test::TempDir programs, folder;
    test::writeFile(programs / "zenity", "#!/bin/sh\necho '" + (folder / "Song") + "'\n");
    juce::File(programs / "zenity").setExecutePermission(true);
    setenv("PATH", (programs.path().string() + ":" + std::getenv("PATH")).c_str(), 1);
    unsetenv("KDE_FULL_SESSION");
    // JUCE searches for the desktop's file dialog only once. Let it find the script now, because the EditorRig below
    // hides such programs from JUCE.
    ASSERT_TRUE(juce::FileChooser::isPlatformDialogAvailable());
    test::SleepingDrive drive(folder.path());
    if (!drive.isMounted())
        return;

    test::EditorRig rig;
    drive.fallAsleep();
    rig.click("InstanceMenuButton");
    rig.chooseMenuItem("\tSave");
    rig.answer("Overwrite");
    rig.closeEditor();
    drive.wakeUp();
    DiskWriter::finish();
    EXPECT_TRUE(std::filesystem::exists(folder / "Song.qvsave"));
}

TEST(MainWindow, SavingToASlowDriveDoesNotBlockAndSucceedsLater)
{
    // Run saveToSlowDrive() in a new process. It replaces the desktop's file dialog, but JUCE searches for this dialog
    // only once per process, and an earlier test may already have caused this search.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT((saveToSlowDrive(), std::exit(testing::Test::HasFailure())), testing::ExitedWithCode(0), "");
}

} // namespace
} // namespace Sampler
