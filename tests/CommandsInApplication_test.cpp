// The built stand-alone application, without a display, driven over TCP.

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

struct CommandsInApplicationTest : testing::Test
{
    void SetUp() override
    {
        std::string program = VESK_PLAYER_PROGRAM;
        auto option = "commander-port=" + std::to_string(port.number());
        auto homeVariable = "HOME=" + home.path().string();
        // Without the variable JUCE takes ":0", and the window would cover whatever test has that display.
        std::string displayVariable = "DISPLAY=none";
        char* const arguments[] = {program.data(), option.data(), nullptr};
        char* const environment[] = {homeVariable.data(), displayVariable.data(), nullptr};
        ASSERT_EQ(::posix_spawn(&process, program.c_str(), nullptr, nullptr, arguments, environment), 0);
        ASSERT_TRUE(test::waitUntil([&] { return client.emplace(port.number()).isConnected(); }));
        ASSERT_EQ(client->readPrompt(), "> ");
    }

    void TearDown() override
    {
        if (process > 0)
            end(SIGKILL);
    }

    /// The status with which it ended.
    int end(int signal)
    {
        int status = -1;
        ::kill(process, signal);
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

TEST_F(CommandsInApplicationTest, TheDeviceCommandFindsTheApplicationsDevices)
{
    EXPECT_EQ(client->ask("device"), "Expected a subcommand.\r\n");
    EXPECT_EQ(client->ask("device Audio"), "Unrecognized subcommand \"audio\"\r\n");
    EXPECT_EQ(client->ask("device MIDI"), "device midi expects a third argument, such as ls, set, or unset.\r\n");
}

TEST_F(CommandsInApplicationTest, ItEndsInGoodOrderWhileAClientKeepsItBusy)
{
    client->send(juce::String::repeatedString("options set preloadtime 0.1\n", 2000).toStdString());
    EXPECT_EQ(end(SIGTERM), 0);
    client->readToEnd();
}

} // namespace
