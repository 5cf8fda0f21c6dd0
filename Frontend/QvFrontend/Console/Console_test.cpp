/*
 * Checks how reported messages reach the dialogs and the console page. The fixture is itself an
 * editor rig, and a second rig stands for another editor on the same console. Tests report
 * messages or set the model's properties, let pending updates run where needed, and then read the
 * texts from the views.
 */
#include "Backend/Console/Reporting.h"
#include "QvFrontend/Console/QvConsoleView.h"
#include "QvFrontend/Console/QvMessageDialogView.h"
#include "QvFrontend/MainWindow/QvSamplerView.h"
#include "testing/EditorRig.h"

#include <gmock/gmock.h>

#include <thread>

namespace Sampler
{
namespace
{

using enum ConsoleMessageSeverity;
using testing::Contains;

struct ConsoleTest : testing::Test, test::EditorRig
{
    // A level set by one test would otherwise still apply in the next, because the fixture only
    // refers to the console and doesn't own it.
    ~ConsoleTest() override { console.consoleMessageLevel.reset(); }

    std::vector<std::string> getDialogTexts() { return test::getTextsIn(find<QvMessageDialogView>()); }

    ConsoleModel& console = getConsoleModelInstance();
};

TEST_F(ConsoleTest, ABurstOfErrorsFromAWorkerGivesOneDialogInEachEditor)
{
    test::EditorRig other;
    // The thread is joined before anything is checked, so all 500 reports have been made by then.
    std::thread(
        []
        {
            const ScopedAsyncTriggering worker;
            for (int number = 1; number <= 500; ++number)
                report(ERROR, "Preloading error", "Error " + std::to_string(number), "The cause,\nand its cause.");
        })
        .join();
    tick();
    EXPECT_EQ(juce::Component::getNumCurrentlyModalComponents(), 2);
    EXPECT_THAT(getDialogTexts(), Contains("Error 500"));
    saveScreenshot("console-dialog");
    answer("Messages");
    settle();
    EXPECT_EQ(juce::Component::getNumCurrentlyModalComponents(), 0) << "one answer is enough";

    const auto rows = other.findAll<QvConsoleMessageView>();
    // The list keeps the newest 100 of the 500 errors, newest first, so it runs from 500 down to
    // 401.
    ASSERT_EQ(rows.size(), 100u);
    EXPECT_THAT(test::getTextsIn(*rows.front()), Contains("Error 500"));
    EXPECT_THAT(test::getTextsIn(*rows.back()), Contains("Error 401"));

    other.click("Console Message Level Combobox");
    other.chooseMenuItem("INFO");
    EXPECT_EQ(find<QvSamplerView>().consoleView->consoleLevelBox.getText(), "INFO");
    report(INFO, "Update Library Info", "Cannot update the library.");
    settle();
    // The row pointers were collected before this report. They are still valid because the list
    // reuses its rows and only changes their content.
    EXPECT_THAT(test::getTextsIn(*rows.front()), Contains("Update Library Info"));
    other.saveScreenshot("console-page");
}

TEST_F(ConsoleTest, AnErrorIsShownEvenIfALessSevereMessageFollows)
{
    console.consoleMessageLevel.set(INFO);
    report(INFO, "Title", "Harmless");
    settle();
    EXPECT_FALSE(isShowing<QvMessageDialogView>());

    report(ERROR, "Title", "Serious");
    // The later message must not replace the error in the dialog.
    report(INFO, "Title", "Harmless");
    EXPECT_THAT(getDialogTexts(), Contains("Serious"));
}

TEST_F(ConsoleTest, EveryNewEditorShowsTheMessageUntilTheUserClosesIt)
{
    closeEditor();
    report(FATAL, "Title", "While nobody looked");
    // The second pass opens an editor again without an answer to the first dialog, so the message
    // must still be pending.
    for (int time = 0; time < 2; ++time)
    {
        openEditor();
        EXPECT_EQ(find<QvMessageDialogView>().getName(), "FATAL");
    }
    answer("Close");
    EXPECT_FALSE(isShowing<QvMessageDialogView>());
    openEditor();
    EXPECT_FALSE(isShowing<QvMessageDialogView>());

    report(ERROR, "Title", "Another");
    EXPECT_THAT(getDialogTexts(), Contains("Another"));
    // Here the model is told directly, without a click on a button.
    console.dialogMessageDismissed.set(true);
    settle();
    EXPECT_FALSE(isShowing<QvMessageDialogView>()) << "what it told of is over";
}

} // namespace
} // namespace Sampler
