// Tests several processes that use the same application data folder.

#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Files/InstrumentReadLock.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "support/ScopedHome.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <csignal>
#include <utility>

#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Sampler
{
namespace
{

using Files = QvBackendFileManager;
using testing::HasSubstr;

/// Runs SharedFolderProbe, and sends commands to it.
class Process
{
public:
    Process()
    {
        int ends[2];
        EXPECT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends), 0);
        socket = ends[0];

        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, ends[1], STDIN_FILENO);
        posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
        std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("shared_folder_probe");
        char* arguments[] = {program.data(), nullptr};
        EXPECT_EQ(posix_spawn(&id, program.c_str(), &actions, nullptr, arguments, environ), 0);
        posix_spawn_file_actions_destroy(&actions);
        close(ends[1]);
    }

    ~Process()
    {
        close(socket);
        if (id > 0)
        {
            EXPECT_EQ(waitForEnd(), 0);
        }
    }

    void tell(const std::string& command) const
    {
        const auto line = command + "\n";
        EXPECT_EQ(send(socket, line.data(), line.size(), MSG_NOSIGNAL), std::ssize(line));
    }

    std::string readAnswer() const
    {
        std::string answer;
        for (char character = 0; read(socket, &character, 1) == 1 && character != '\n';)
            answer += character;
        return answer;
    }

    std::string ask(const std::string& command) const
    {
        tell(command);
        return readAnswer();
    }

    void kill()
    {
        ASSERT_GT(id, 0);
        ::kill(id, SIGKILL);
        waitForEnd();
    }

private:
    int waitForEnd()
    {
        int status = 0;
        waitpid(std::exchange(id, 0), &status, 0);
        return status;
    }

    pid_t id = 0;
    int socket = -1;
};

class SharedFolder : public testing::Test
{
protected:
    std::string readLog() const { return test::readFile(home / "Library/Logs/VESKPlayer.log"); }
    std::size_t countRecords() const { return StringUtils::split(readLog(), " : <").size() - 1; }

    const test::ScopedHome home;
};

TEST_F(SharedFolder, OnlyTheFirstProcessWritesTheSharedFiles)
{
    Process first;
    const Process second;
    EXPECT_EQ(first.ask("access"), "writable");
    EXPECT_EQ(first.ask("open lock file as a project"), "no project");

    EXPECT_EQ(second.ask("save library"), "The library file is readonly.");
    EXPECT_EQ(second.ask("save user"), "The user file is readonly.");
    EXPECT_EQ(second.ask("save console"), "saved");
    EXPECT_FALSE(Files::hasLibraryFile() || Files::hasUserContextFile());
    EXPECT_TRUE(Files::hasConsoleFile());
    EXPECT_EQ(first.ask("save library"), "saved");
    EXPECT_THAT(test::readFile(Files::getSyncFilePath()), HasSubstr("\"info\": \"This file is used to"));

    first.kill();
    EXPECT_EQ(Process().ask("access"), "writable");
    EXPECT_EQ(second.ask("access"), "read-only");
}

TEST_F(SharedFolder, OnlyOneOfSeveralSimultaneousProcessesMayWrite)
{
    const Process processes[6];
    for (const auto& process : processes)
        process.tell("access");
    EXPECT_EQ(std::ranges::count(processes, "writable", &Process::readAnswer), 1);
}

TEST_F(SharedFolder, ADamagedConsoleFileIsReportedOnce)
{
    test::writeFile(Files::getConsoleFilePath(), R"({"dialogMessageLevel": "WA)");

    EXPECT_EQ(Process().ask("count messages"), "1");
    EXPECT_EQ(countRecords(), 1u);
    EXPECT_THAT(readLog(), testing::AllOf(HasSubstr("<error>"), HasSubstr("Console.json")));
}

TEST_F(SharedFolder, ErrorsAreShownAfterARestartEvenIfTheUserHadHiddenThem)
{
    test::writeFile(Files::getConsoleFilePath(), R"({"dialogMessageLevel": "FATAL", "consoleMessageLevel": "FATAL",
        "maxConsoleMessages": 100, "logFileMessageLevel": "FATAL", "autoFlushLogFile": true})");
    EXPECT_EQ(Process().ask("report an error"), "shown");
}

TEST_F(SharedFolder, ErrorsDuringTheCreationOfConsoleAndFileManagerAreReportedOnce)
{
    // Create folders at the paths of the lock file and of the temporary file for the console settings. As a result, the
    // lock file can't be opened, and the console settings can't be saved.
    std::filesystem::create_directories(Files::getSyncFilePath());
    std::filesystem::create_directories(Files::getApplicationDataFilePath(".saving-Console.json"));
    test::writeFile(Files::getConsoleFilePath(), R"({"dialogMessageLevel": "ERROR", "consoleMessageLevel": "WARNING",
        "maxConsoleMessages": 9, "logFileMessageLevel": "WARNING", "autoFlushLogFile": true})");

    for (const auto* start : {"access", "count messages", "start on two threads"})
    {
        SCOPED_TRACE(start);
        const Process process;
        process.ask(start);

        EXPECT_EQ(process.ask("access"), "read-only");
        EXPECT_EQ(process.ask("count messages"), "2");
        EXPECT_EQ(countRecords(), 2u);
        EXPECT_THAT(readLog(), HasSubstr("<error> Process Synchronization"));
        EXPECT_THAT(readLog(), HasSubstr(Files::getSyncFilePath() + ": Is a directory"));
        EXPECT_THAT(readLog(), HasSubstr("<error> Save File"));
    }
}

TEST_F(SharedFolder, AReadOnlyProcessLoadsLibraryChangesAndGetsWriteAccessOnceTheLockIsFree)
{
    Process first;
    const Process second;
    EXPECT_EQ(first.ask("access"), "writable");
    EXPECT_EQ(second.ask("start and delete promotor"), "read-only");

    second.tell("wait for series");
    EXPECT_EQ(first.ask("add series"), "saved");
    EXPECT_EQ(second.readAnswer(), "new");

    first.kill();
    test::writeFile(Files::getUserContextFilePath(), R"({"apiKey": "a",})");
    EXPECT_EQ(second.ask("promote"), "writable writable writable");
    EXPECT_THAT(readLog(), HasSubstr("The user file is damaged"));
    EXPECT_EQ(Process().ask("access"), "read-only");
}

TEST_F(SharedFolder, FilesOfAnInstrumentCannotBeChangedWhileAnyProcessUsesThem)
{
    Process first;
    const Process second;
    EXPECT_EQ(first.ask("use violin"), "unchanged");
    EXPECT_EQ(second.ask("use violin"), "unchanged");
    EXPECT_TRUE(InstrumentReadLock::existsInOtherPrograms("violin"));
    EXPECT_FALSE(InstrumentReadLock::existsInOtherPrograms("viola"));

    EXPECT_EQ(Process().ask("change violin"), "refused");
    EXPECT_EQ(second.ask("let go of violin"), "free");
    EXPECT_EQ(second.ask("change violin"), "refused");
    first.kill();
    EXPECT_EQ(second.ask("change violin"), "changing");
}

TEST_F(SharedFolder, LoadingAnInstrumentWaitsForAProcessThatChangesItsFiles)
{
    for (const bool isKilled : {false, true})
    {
        Process first;
        const Process second;
        EXPECT_EQ(first.ask("change violin"), "changing");
        second.tell("use violin");
        test::writeFile(Files::getApplicationDataFilePath("changed"), "");
        if (isKilled)
            first.kill();
        else
            first.tell("let go of violin");
        EXPECT_EQ(second.readAnswer(), "changed");
        std::filesystem::remove(Files::getApplicationDataFilePath("changed"));
    }
}

} // namespace
} // namespace Sampler
