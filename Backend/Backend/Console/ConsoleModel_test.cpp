#include "Backend/Console/ConsoleModel.h"

#include "Backend/Console/ConsoleFile.h"
#include "Backend/Model/Subscription.h"
#include "EngineError.h"
#include "support/AllocationCounter.h"
#include "support/FileSizeLimit.h"
#include "support/ScopedHome.h"

#include <gmock/gmock.h>

#include <regex>
#include <thread>

namespace Sampler
{
namespace
{

using enum ConsoleMessageSeverity;

/// Instead of saving the settings to a file, adds their JSON text to the list `saved`.
class TestConsole : public ConsoleModel
{
public:
    void loadFromFile() override {}

    void saveToFile() override
    {
        ConsoleFile file;
        ConsoleModel::saveToFile(file);
        saved.push_back(file.getData());
    }

    void apply(const std::string& text)
    {
        ConsoleFile file;
        file.loadData(text);
        ConsoleModel::loadFromFile(file);
    }

    void add(Severity severity, std::string_view title, std::string_view detail = "")
    {
        addMessage(severity, "F", 7, title, "text", detail);
    }

    std::vector<std::string> saved;
};

class ConsoleModelTest : public testing::Test
{
protected:
    // Reset the log level, because it applies to the whole process and would affect other tests.
    ~ConsoleModelTest() override { console.logFileMessageLevel.reset(); }

    /// Returns the content of the log file, with "@" in place of each time stamp.
    std::string readLog() const
    {
        return std::regex_replace(test::readFile(logPath), std::regex(R"(\d{4}-\d\d-\d\d \d\d:\d\d:\d\d)"), "@");
    }

    const test::ScopedHome home;
    const std::string logPath = home / "Library/Logs/VESKPlayer.log";
    TestConsole console;
};

TEST_F(ConsoleModelTest, MessagesThatReachTheLogLevelAreWrittenToTheLogOnce)
{
    console.add(WARNING, "dropped");
    LogFile::write(WARNING, "dropped");
    console.add(ERROR, "plain");
    console.setLogFileMessageLevelName("INFO");
    console.add(INFO, "detailed", "two\nlines");
    console.add(static_cast<ConsoleMessageSeverity>(6), "no severity");
    LogFile::write(WARNING, "direct");

    EXPECT_EQ(readLog(), "@ : <error> plain\ntext\nFile: F, Line: 7.\n"
                         "@ : <info> detailed\ntext\nFile: F, Line: 7.\ntwo\nlines\n"
                         "@ : <warning> direct\n");
}

TEST_F(ConsoleModelTest, ErrorsOfTheEngineReachTheSameLog)
{
    EXPECT_THROW(throwEngineErrorOnFailure(velmo_error_invalidinput, "from below"), EngineError);
    EXPECT_THAT(readLog(), testing::AllOf(testing::StartsWith("@ : <error> "), testing::HasSubstr("from below")));
}

TEST_F(ConsoleModelTest, IfAnotherWriterEmptiesTheLogNewRecordsStartAtItsBeginning)
{
    LogFile::write(ERROR, "before");
    {
        const LogFile second(logPath);
    }
    LogFile::write(ERROR, "after");
    EXPECT_EQ(readLog(), "@ : <error> after\n");
}

TEST_F(ConsoleModelTest, TheLogContinuesWhenAFullDiskHasSpaceAgain)
{
    (test::FileSizeLimit(0), LogFile::write(ERROR, "on the full disk"));
    LogFile::write(ERROR, "after");
    EXPECT_THAT(readLog(), testing::EndsWith("@ : <error> after\n"));
}

TEST_F(ConsoleModelTest, MessagesAreListedEvenIfTheLogCannotBeOpened)
{
    const LogFile impossible(logPath + "/below a file");
    console.add(ERROR, "listed");
    const std::lock_guard lock(console);
    EXPECT_EQ(console.getMessageCount(), 1);
}

TEST_F(ConsoleModelTest, AMessageOpensADialogOnlyIfItIsListedInTheConsole)
{
    std::string events;
    const Subscription listed(console.consoleMessage, [&] { events += "listed "; });
    const Subscription dialog(console.currentMessage, [&] { events += "dialog "; });

    const std::tuple<ConsoleMessageSeverity, ConsoleMessageSeverity, const char*> cases[] = {
        {ERROR, TRACE, ""}, {WARNING, ERROR, "listed "}, {WARNING, WARNING, "listed dialog "}};
    for (const auto& [consoleLevel, dialogLevel, expected] : cases)
    {
        events.clear();
        console.consoleMessageLevel.set(consoleLevel);
        console.dialogMessageLevel.set(dialogLevel);
        console.dialogMessageDismissed.set(true);

        console.add(WARNING, "T");
        EXPECT_EQ(events, expected);
        EXPECT_FALSE(console.dialogMessageDismissed.get());
    }
}

TEST_F(ConsoleModelTest, AMessageBelowAllThresholdsAllocatesNothing)
{
    const test::AllocationCounter counter;
    console.add(WARNING, "a title that is too long for a small string");
    EXPECT_EQ(counter.allocations(), 0u);
}

TEST_F(ConsoleModelTest, TheListKeepsTheNewestMessages)
{
    for (const auto& [maximum, count] : {std::pair{100, 100}, {0, 0}, {-1, 101}})
    {
        console.resetDialogMessage();
        console.maxConsoleMessages.set(maximum);
        for (int i = 0; i <= 100; ++i)
            console.add(ERROR, std::to_string(i));

        EXPECT_DEBUG_DEATH(console.getMessageCount(), "messagesMutex");
        const std::lock_guard lock(console);
        ASSERT_EQ(console.getMessageCount(), count);
        EXPECT_EQ(console.getMessageAt(count), nullptr);
        for (int i = 0; i < count; ++i)
            EXPECT_EQ(console.getMessageAt(i)->title, std::to_string(100 - i));
    }
}

TEST_F(ConsoleModelTest, RecordsOfSeveralThreadsDoNotMixWhileAListenerReadsTheList)
{
    const Subscription reader(console.consoleMessage,
                              [&]
                              {
                                  const std::lock_guard lock(console);
                                  EXPECT_EQ(console.getDialogMessage()->title, "T");
                              });
    std::string expected;
    {
        std::vector<std::jthread> threads;
        for (int i = 0; i < 200; ++i)
            expected += "@ : <error> T\ntext\nFile: F, Line: 7.\n";
        for (int thread = 0; thread < 4; ++thread)
            threads.emplace_back(
                [&]
                {
                    for (int i = 0; i < 50; ++i)
                        console.add(ERROR, "T");
                });
        console.setLogFileMessageLevelName("INFO");
    }
    EXPECT_EQ(readLog(), expected);
}

TEST_F(ConsoleModelTest, SettingsAreSavedAndListenersNotifiedOnlyIfAThresholdChanges)
{
    int notifications = 0;
    const Subscription subscription(console.dialogMessageLevel, [&] { ++notifications; });

    console.setDialogMessageLevelName("warning");
    console.maxConsoleMessages.set(5);
    EXPECT_TRUE(console.saved.empty());

    console.setDialogMessageLevelName("WARNING");
    console.setDialogMessageLevelExt(INFO);
    EXPECT_EQ(console.saved.size(), 2u);
    EXPECT_EQ(notifications, 1);
}

TEST_F(ConsoleModelTest, LoadingAppliesAllSettingsBeforeItSavesOnce)
{
    console.apply(R"({"apiVersion": "2.0", "dialogMessageLevel": "FATAL", "consoleMessageLevel": "INFO",
        "maxConsoleMessages": 50, "logFileMessageLevel": "DEBUG", "autoFlushLogFile": 0, "synchronousLogFile": true})");

    const std::lock_guard lock(console);
    EXPECT_EQ(console.getMessageCount(), 0);
    EXPECT_THAT(console.saved, testing::ElementsAre(R"({
    "apiVersion": "1.0",
    "dialogMessageLevel": "FATAL",
    "consoleMessageLevel": "INFO",
    "maxConsoleMessages": "50",
    "logFileMessageLevel": "DEBUG",
    "autoFlushLogFile": "false",
    "synchronousLogFile": "true"
}
)"));

    LogFile::write(DEBUG, "kept");
    EXPECT_EQ(readLog(), "");
    console.autoFlushLogFile.set(true);
    LogFile::write(DEBUG, "flushed");
    EXPECT_EQ(readLog(), "@ : <debug> kept\n@ : <debug> flushed\n");
}

TEST_F(ConsoleModelTest, UnreadableSettingsKeepTheirDefaultsAndTheRestApplies)
{
    console.apply(R"({"consoleMessageLevel": "INFO", "maxConsoleMessages": "many", "logFileMessageLevel": "ERROR",
        "autoFlushLogFile": true})");

    EXPECT_EQ(console.consoleMessageLevel.get(), INFO);
    EXPECT_EQ(console.maxConsoleMessages.get(), 100);
    const std::lock_guard lock(console);
    ASSERT_EQ(console.getMessageCount(), 1);
    EXPECT_THAT(console.getDialogMessage()->detail, testing::EndsWith(": dialogMessageLevel, maxConsoleMessages"));
}

} // namespace
} // namespace Sampler
