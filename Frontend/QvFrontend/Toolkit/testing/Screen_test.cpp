/*
 * Drives a real Screen with pointer, keyboard, menu, dialog and file chooser gestures, and checks
 * what the JUCE components received. Each test starts with a fresh fixture that shows a small
 * form, and reads the results from the form's own state. The gestures are followed directly by the
 * expectations, so the tests also rely on each Screen function returning only after its events
 * were handled.
 */
#include "QvFrontend/Toolkit/testing/Screen.h"

#include "QvFrontend/Toolkit/testing/RepaintCounter.h"
#include "support/Files.h"

#include <gmock/gmock.h>

namespace test
{
namespace
{

using testing::ElementsAre;

// Fills itself with one known colour, so that a pixel can be checked, and logs mouse events as
// text in the order of arrival.
struct Pad : juce::Component
{
    void paint(juce::Graphics& g) override { g.fillAll(juce::Colours::orange); }
    void mouseDown(const juce::MouseEvent& event) override { note("down", event); }
    void mouseUp(const juce::MouseEvent& event) override { note("up", event); }
    void mouseDoubleClick(const juce::MouseEvent& event) override
    {
        note(juce::String(event.getNumberOfClicks()) + " clicks", event);
    }
    void mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel) override
    {
        note(wheel.deltaY > 0 ? "wheel up" : "wheel down", event);
    }

    // Positions are relative to the pad. "ctrl" comes before "right", so a right click at the
    // centre with Ctrl held gives "down 100, 20 ctrl right".
    void note(const juce::String& what, const juce::MouseEvent& event)
    {
        events.push_back((what + " " + event.getPosition().toString() + (event.mods.isCtrlDown() ? " ctrl" : "") +
                          (event.mods.isRightButtonDown() ? " right" : ""))
                             .toStdString());
    }

    std::vector<std::string> events;
};

struct Form : juce::Component
{
    Form()
    {
        int y = 0;
        for (auto* child : std::initializer_list<juce::Component*>{&pad, &field, &box})
        {
            // std::exchange returns the old y and then advances it, so the rows start at 0, 40 and
            // 80, and y ends at 120. The pad's centre is therefore 100, 20, which the expected
            // events depend on.
            child->setBounds(0, std::exchange(y, y + 40), 200, 40);
            addAndMakeVisible(child);
        }
        setSize(200, y);
        // The items get the IDs 1, 2 and 3, which leaves 4 free for the submenu item in the menu
        // test.
        box.addItemList({"One", "Two", "Three"}, 1);
    }

    Pad pad;
    juce::TextEditor field{"Field"};
    juce::ComboBox box{"Box"};
};

struct ScreenTest : testing::Test
{
    ScreenTest() { screen.show(form); }

    // Must stay above the form: members are destroyed in reverse order, so the form goes first.
    Screen screen;
    Form form;
};

TEST_F(ScreenTest, GestureFunctionsReturnAfterTheirEventsAreHandled)
{
    screen.click(form.pad);
    screen.click(form.pad, ctrl | rightButton);
    // Ends at 305, 12, outside the pad, which is 200 wide. JUCE still sends the release to the
    // component where the button was pressed. The missing "ctrl right" in these events shows that
    // the click before let go of both.
    screen.dragBy({form.pad, 5, 5}, 300, 7);
    screen.turnWheel({form.pad, 1, 2}, -1, ctrl);
    EXPECT_THAT(form.pad.events,
                ElementsAre("down 100, 20", "up 100, 20", "down 100, 20 ctrl right", "up 100, 20 ctrl right",
                            "down 5, 5", "up 305, 12", "wheel down 1, 2 ctrl"));
}

TEST_F(ScreenTest, OnlyDoubleClickCausesADoubleClick)
{
    screen.click(form.pad);
    screen.click(form.pad);
    screen.doubleClick(form.pad);
    screen.click(form.pad);
    // Drops the presses and releases. If single clicks were joined with their neighbours, more
    // than one entry would remain.
    std::erase_if(form.pad.events, [](const auto& event) { return event.find("clicks") == std::string::npos; });
    EXPECT_THAT(form.pad.events, ElementsAre("2 clicks 100, 20"));
}

TEST_F(ScreenTest, KeysGoToTheScreenThatWasClickedLast)
{
    Screen second;
    Form other;
    second.show(other);

    screen.click("Field");
    screen.type("Old");
    screen.enterText("Mix 1.5 (a/B) <\"#_~>");
    second.click("Field");
    second.type("ac");
    // Puts the caret between "a" and "c", so the held key turns the text into "abc".
    second.pressKey(juce::KeyPress::leftKey);
    second.holdKey('b');
    EXPECT_TRUE(juce::KeyPress::isKeyCurrentlyDown('b'));
    second.releaseKey('b');

    EXPECT_EQ(form.field.getText(), "Mix 1.5 (a/B) <\"#_~>");
    EXPECT_EQ(other.field.getText(), "abc");
}

TEST_F(ScreenTest, ReadsAndChoosesFromMenus)
{
    // The selected item is the one that the menu shows as ticked.
    form.box.setSelectedId(1);
    form.box.setItemEnabled(2, false);
    juce::PopupMenu more;
    more.addItem(4, "Four");
    form.box.getRootMenu()->addSubMenu("More", more);

    screen.click("Box");
    EXPECT_THAT(screen.getMenuItems(),
                ElementsAre(MenuItem{"One", true, true}, MenuItem{"Two", false}, MenuItem{"Three"}, MenuItem{"More"}));
    // The form alone is 120 high, so a taller image shows that the open menu is included.
    EXPECT_GT(juce::ImageFileFormat::loadFrom(screen.saveScreenshot("screen-menu")).getHeight(), form.getHeight());
    // The failed choice must leave the menu open, because the next steps continue in it.
    EXPECT_THROW(screen.chooseMenuItem("Two"), std::runtime_error);
    screen.chooseMenuItem("More");
    screen.chooseMenuItem("Four");
    EXPECT_EQ(form.box.getSelectedId(), 4);
    EXPECT_FALSE(screen.isMenuOpen());
}

TEST_F(ScreenTest, AnswersAnAlertAndCanTypeTextAfterwards)
{
    // Neither button gives -1: JUCE passes 1 for the first button and 0 for the second.
    int result = -1;
    juce::AlertWindow::showOkCancelBox(juce::MessageBoxIconType::NoIcon, "Title", "Sure?", "Yes", "No", &form,
                                       juce::ModalCallbackFunction::create([&](int chosen) { result = chosen; }));
    EXPECT_THAT(getTextsIn(screen.getDialog()), testing::Contains("Title. Sure?"));
    screen.answer("Yes");
    EXPECT_EQ(result, 1);

    screen.click("Field");
    screen.type("x");
    EXPECT_EQ(form.field.getText(), "x");
}

TEST_F(ScreenTest, ChoosesFilesAndFoldersInAFileChooser)
{
    using Browser = juce::FileBrowserComponent;
    const TempDir temporary;
    const juce::File folder(temporary.path().string());
    folder.getChildFile("old.txt").create();
    const std::pair<int, juce::File> cases[] = {
        {Browser::openMode | Browser::canSelectFiles, folder.getChildFile("old.txt")},
        {Browser::openMode | Browser::canSelectFiles | Browser::canSelectMultipleItems, folder.getChildFile("old.txt")},
        {Browser::saveMode | Browser::canSelectFiles, folder.getChildFile("new.txt")},
        {Browser::openMode | Browser::canSelectDirectories, folder},
    };
    for (const auto& [flags, file] : cases)
    {
        juce::FileChooser chooser("Choose");
        juce::File chosen;
        // Returns at once. The chooser must stay alive until the callback has run, which has to
        // happen before chooseFile() returns; otherwise the path compared below would still be
        // empty.
        chooser.launchAsync(flags, [&](const juce::FileChooser& done) { chosen = done.getResult(); });
        screen.chooseFile(file);
        EXPECT_EQ(chosen.getFullPathName(), file.getFullPathName());
    }
}

TEST_F(ScreenTest, DetectsPixelColoursRepaintsAndHiddenComponents)
{
    EXPECT_EQ(screen.getPixel(form.pad), juce::Colours::orange);

    form.field.setVisible(false);
    EXPECT_FALSE(screen.isShowing("Field"));
    EXPECT_EQ(&findIn<juce::TextEditor>(form), &form.field);
    // Hiding the field causes a repaint of its own. Handle it before counting starts, or it could
    // be counted below.
    screen.settle();

    RepaintCounter repaints(form);
    screen.runFor(std::chrono::milliseconds(50));
    EXPECT_EQ(repaints.count, 0);
    form.pad.repaint();
    EXPECT_EQ(repaints.count, 1);
    EXPECT_EQ(repaints.area, form.pad.getBounds());
}

} // namespace
} // namespace test
