#include "QvFrontend/Toolkit/Dialogs/Asking.h"
#include "QvFrontend/Toolkit/testing/Screen.h"
#include "support/Files.h"

#include <gtest/gtest.h>

#include <X11/Xutil.h>

using namespace Sampler;

namespace
{

/// Returns true if window managers are asked to keep `dialog` in front of `opener`.
bool isTransientFor(const juce::Component& dialog, const juce::Component& opener)
{
    auto* const display = XOpenDisplay(nullptr);
    Window named = None;
    XGetTransientForHint(display, reinterpret_cast<Window>(dialog.getWindowHandle()), &named);
    XCloseDisplay(display);
    return named == reinterpret_cast<Window>(opener.getWindowHandle());
}

} // namespace

TEST(WindowStacking, AFileChooserStaysInFrontOfTheHostAndItsQuestionInFrontOfTheChooser)
{
    test::Screen screen;
    test::TempDir folder;
    juce::Component host, editor;
    screen.show(host, 600, 500);
    editor.setSize(400, 300);
    editor.addToDesktop(0, host.getWindowHandle());
    editor.setVisible(true);
    ASSERT_TRUE(screen.waitUntil(
        [&]
        {
            editor.getPeer()->grabFocus();
            return editor.getPeer()->isFocused();
        }));

    const juce::File existing(folder / "old.txt");
    existing.create();
    const auto asking = chooseFile({FileRequest::Kind::fileToSave, "Save", existing}, [](const juce::File&) {});
    const auto& chooser = screen.getDialog();
    EXPECT_TRUE(screen.waitUntil([&] { return isTransientFor(chooser, host); }));

    screen.answer("Save");
    EXPECT_TRUE(screen.waitUntil([&] { return isTransientFor(screen.getDialog(), chooser); }));
}

TEST(WindowStacking, QuestionsAndProgressWindowsStayInFrontOfTheWindowThatOpenedThem)
{
    test::Screen screen;
    juce::Component owner;
    screen.show(owner, 600, 500);
    const auto& opener = *owner.getTopLevelComponent();
    {
        const auto asking = askQuestion({.title = "Really?", .associatedComponent = &owner}, {});
        EXPECT_TRUE(isTransientFor(screen.getDialog(), opener));
    }
    const auto progress = showProgress("Importing", "The first file", {}, &owner);
    EXPECT_TRUE(isTransientFor(screen.getDialog(), opener));
}
