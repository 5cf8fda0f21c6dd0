// Tests the stand-alone application by sending commands to it over TCP.

#include "QvFrontend/Commander/testing/CommandClient.h"
#include "TestTone.h"
#include "support/Files.h"

#include <gmock/gmock.h>

#include <csignal>
#include <spawn.h>
#include <sys/wait.h>

namespace
{

using testing::HasSubstr;

/// A separate X server, which a test can end.
struct XServer
{
    XServer()
    {
        // Only read the standard output. The error output contains a warning for each display number that is already
        // used.
        process.start("Xvfb -displayfd 1 -screen 0 1600x1000x24 -nolisten tcp", juce::ChildProcess::wantStdOut);
        // With "-displayfd 1", the server picks a free display number and prints it with a line
        // break once it is ready. This loop therefore also waits for the server: the output "7\n"
        // turns `display` from ":" into ":7". If the output ends early, the loop ends too.
        for (char digit = 0; process.readProcessOutput(&digit, 1) == 1 && digit != '\n';)
            display += digit;
    }
    ~XServer() { process.kill(); }

    juce::ChildProcess process;
    std::string display = ":";
};

// A player process and a client that is connected to it. The home folder and the port outlive the
// process, so a test can end the player and call `start` again to see what was kept. End the
// running player first, because `start` overwrites `process` and reuses the port.
struct CommandsInApplicationTest : testing::Test
{
    void SetUp() override { start(); }

    /// By default, the player has no display, so it doesn't open a window.
    void start(const std::string& display = "none", std::vector<std::string> options = {},
               std::vector<std::string> variables = {})
    {
        std::string program = VESK_PLAYER_PROGRAM;
        options.push_back("commander-port=" + std::to_string(port.number()));
        // The player gets just these variables, as nothing is inherited from the environment of
        // the test.
        variables.insert(variables.end(), {"HOME=" + home.path().string(), "DISPLAY=" + display});
        std::vector<char*> arguments{program.data()}, environment;
        // The pointers are collected after the last string was added, because a growing vector
        // moves its strings and would leave the pointers dangling.
        for (auto& option : options)
            arguments.push_back(option.data());
        for (auto& variable : variables)
            environment.push_back(variable.data());
        arguments.push_back(nullptr);
        environment.push_back(nullptr);
        ASSERT_EQ(::posix_spawn(&process, program.c_str(), nullptr, nullptr, arguments.data(), environment.data()), 0);
        // The player needs some time before it listens, so each attempt replaces the client with a
        // new connection.
        ASSERT_TRUE(test::waitUntil([&] { return client.emplace(port.number()).isConnected(); }));
        ASSERT_EQ(client->readPrompt(), "> ");
    }

    void TearDown() override
    {
        // `process` is 0 if the test has already ended the player. Calling `kill` with 0 would
        // signal the whole process group, including the test itself.
        if (process > 0)
            end(SIGKILL);
    }

    int end(int signal)
    {
        ::kill(process, signal);
        return waitForEnd();
    }

    int waitForEnd()
    {
        // The result is the raw status of `waitpid`. It is 0 only if the player exited by itself
        // with code 0; a player that dies from SIGKILL gives 9 instead. If `waitpid` fails, -1
        // remains.
        int status = -1;
        ::waitpid(std::exchange(process, 0), &status, 0);
        return status;
    }

    const test::TempDir home;
    const test::ReservedPort port;
    pid_t process = 0;
    std::optional<test::CommandClient> client;
};

TEST_F(CommandsInApplicationTest, AProjectIsBuiltSavedAndRestored)
{
    const auto paths = content::writeTestTone(home.path() / "content");
    const auto imported = client->ask("import ~/content");
    for (const auto& path : paths)
        EXPECT_THAT(imported, HasSubstr("Importing " + path + "\r\n"));

    // The order matters. The second "instrument load" changes the project after it was saved, so
    // the single instrument in the later list shows that "file load" replaced the project. The
    // missing asterisk before CLOSE shows that the disabled microphone was restored as well.
    const std::pair<std::string, std::string> dialogue[] = {
        {"instrument ls", "testtone - Test Tone - Test Collection\r\n"},
        {"instrument load testtone", ""},
        {"mic disable 1 1", "The CLOSE mic position for Test Tone has been disabled.\r\n"},
        {"file save '" + (home / "x") + "'", ""},
        {"instrument load testtone", ""},
        {"file load '" + (home / "x.qvs") + "'", ""},
        {"instrument ls loaded", "1 - testtone - Test Tone\r\n"},
        {"mic ls 1", "1 - CLOSE\r\n* 2 - ROOM\r\n"},
    };
    for (const auto& [line, answer] : dialogue)
        EXPECT_EQ(client->ask(line), answer) << line;

    client->send("exit\n");
    EXPECT_EQ(client->readToEnd(), "Bye!\r\n");
}

TEST_F(CommandsInApplicationTest, TheDeviceCommandIsAvailableInTheApplication)
{
    EXPECT_EQ(client->ask("device"), "Expected a subcommand.\r\n");
    EXPECT_EQ(client->ask("device Audio"), "Unrecognized subcommand \"audio\"\r\n");
    EXPECT_EQ(client->ask("device MIDI"), "device midi expects a third argument, such as ls, set, or unset.\r\n");
}

TEST_F(CommandsInApplicationTest, ThePlayerExitsCleanlyWhileAClientKeepsItBusy)
{
    // Sends 2000 commands at once without reading the answers, so that the signal arrives while
    // the player still has work to do.
    client->send(juce::String::repeatedString("options set preloadtime 0.1\n", 2000).toStdString());
    EXPECT_EQ(end(SIGTERM), 0);
    client->readToEnd();
}

TEST_F(CommandsInApplicationTest, ThePlayerAcceptsOptionsForTheAddressesOfTheShop)
{
    end(SIGTERM);
    // The checks are in `start`: the player must accept a connection and show its prompt despite
    // these options.
    start("none", {"start-page-url=https://shop.example/", "approved-javascript-base-url=https://scripts.example/",
                   "approved-resource-base-url=https://pictures.example/"});
}

TEST_F(CommandsInApplicationTest, ThePlayerStartsAndExitsEvenIfJackHangs)
{
    end(SIGTERM);
    for (const std::string function :
         {"jack_client_open", "jack_activate", "jack_connect", "jack_deactivate", "jack_client_close"})
    {
        // A failed assertion in `start` returns from `start` alone, so the macro is needed to stop
        // the test here as well.
        ASSERT_NO_FATAL_FAILURE(start("none", {}, {"LD_LIBRARY_PATH=" FAKE_JACK_FOLDER, "HANGING_JACK=" + function}));
        EXPECT_EQ(end(SIGTERM), 0) << function;
    }
}

TEST_F(CommandsInApplicationTest, AWindowRestoresTheLastProjectNoMatterHowThePlayerEnded)
{
    content::writeTestTone(home.path() / "content");
    client->ask("import ~/content");
    client->ask("instrument load testtone");
    EXPECT_EQ(end(SIGTERM), 0);

    XServer server;
    start(server.display);
    EXPECT_EQ(client->ask("instrument ls loaded"), "") << "without a window nothing is stored";
    client->ask("instrument load testtone");
    // The instrument isn't loaded again within the loop. Each round thus relies on the project
    // that the player stored when the previous signal ended it.
    for (const int signal : {SIGTERM, SIGINT, SIGHUP})
    {
        EXPECT_EQ(end(signal), 0);
        start(server.display);
        EXPECT_EQ(client->ask("instrument ls loaded"), "1 - testtone - Test Tone\r\n") << signal;
    }
    // Adds a second copy, so that the project stored when the server dies differs from the one
    // stored before.
    client->ask("instrument load testtone");
    server.process.kill();
    // No signal is sent here. The player has to notice the loss of its display and still exit with
    // code 0.
    EXPECT_EQ(waitForEnd(), 0);

    const XServer next;
    start(next.display);
    EXPECT_THAT(client->ask("instrument ls loaded"), HasSubstr("2 - testtone"));
}

} // namespace
