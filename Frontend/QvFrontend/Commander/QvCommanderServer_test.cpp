/*
 * Checks the command server from the outside: clients connect over TCP, send lines and compare the
 * exact text that comes back. The fixture starts a server on a free port and runs each test body
 * on the message thread, the same thread on which the commands run. An answer can therefore arrive
 * only while the test lets that thread dispatch messages, and a test that holds the thread keeps
 * commands waiting. Several tests send an option with the value 7 and later look at the renderer
 * to see whether the command ran.
 */
#include "QvFrontend/Commander/QvCommanderServer.h"

#include "Backend/Model/Subscription.h"
#include "QvBackend/Library/testing/TestLibrary.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvBackend/testing/TestInstance.h"
#include "QvFrontend/Commander/testing/CommandClient.h"
#include "TestTone.h"

#include <gtest/gtest.h>
#include <juce_gui_basics/juce_gui_basics.h>

#include <future>
#include <list>

namespace Sampler
{
namespace
{

using test::CommandClient;

// Sessions end their lines with a plain "\n", but clients receive "\r\n", so the expected texts
// contain the longer form.
const auto version = "This is version " + QvSamplerModel::getSamplerVersion() + ".\r\n";

std::string repeated(const std::string& line, int count)
{
    return juce::String::repeatedString(line, count).toStdString();
}

/// Returns the number of threads and the number of open files of this process.
std::pair<long, long> countResources()
{
    using Entries = std::filesystem::directory_iterator;
    // Listing /proc/self/fd opens a descriptor too. It is counted in every call, so it cancels out
    // when two results are compared.
    const auto count = [](const char* folder) { return std::distance(Entries(folder), Entries()); };
    return {count("/proc/self/task"), count("/proc/self/fd")};
}

// The base classes are built before the members and destroyed after them, so the model outlives
// the server that is bound to it.
struct CommanderServerTest : testing::Test, test::WithoutLibraryFiles, test::TempDir, test::TestInstance
{
    CommanderServerTest()
    {
        view.addChildComponent(page);
        server->bind(&view, &model);
        // The order matters: start() throws if the server isn't bound yet, and because port 0 lets
        // the system choose, the real port is known only after the start.
        server->start();
        port = server->getListeningPort().value();
    }

    /// Returns a new client that has already read its first prompt.
    CommandClient& connect()
    {
        auto& client = clients.emplace_back(port);
        EXPECT_EQ(client.readPrompt(), "> ");
        return client;
    }

    /// Adds instruments with very long names, so that the answer to "instrument ls" doesn't fit into the buffers of a
    /// socket.
    void fillLibrary()
    {
        // One answer has more than 100 * 5000 = 500,000 characters, so 100 unread answers amount
        // to over 50 MB.
        const auto collection = model.getLibraryModel().addSeries()->addCollection();
        for (int number = 0; number < 100; ++number)
            test::named(collection->addInstrument(), std::string(5000, 'x'));
    }

    std::uint32_t getPrefetchPages() const { return model.getRenderer().prefetchPageCount.get(); }

    // Members are destroyed from the last to the first: the clients disconnect, then the server
    // ends, and only then do the components go to which it is bound.
    juce::Component view, page{"Page"};
    std::optional<QvCommanderServer> server{0};
    int port = 0;
    // A list, because connect() hands out references that must stay valid when more clients are
    // added.
    std::list<CommandClient> clients;
};

TEST_F(CommanderServerTest, EveryLineGetsItsAnswerAndAPromptUntilExit)
{
    // The second case has four lines: a command with trailing blanks, two empty lines that only
    // bring a new prompt, and "exit". In the third, neither "EXIT" nor " exit" ends the session,
    // because the session compares the line exactly and trims only its end. The byte 0xff must
    // pass as a normal character, although as a signed char it equals the usual end-of-file value.
    // In the last case, the second "version" has no line end, so it doesn't run.
    const std::pair<std::string, std::string> conversations[] = {
        {"exit\nversion\n", "> Bye!\r\n"},
        {"version \t\r\n\n  \nexit \r\n", "> " + version + "> > > Bye!\r\n"},
        {"EXIT\n exit\n", "> Unknown command: \"EXIT\"\r\n> > "},
        {"a\rb\xff\n", "> Unknown command: \"ab\xff\"\r\n> "},
        {"version\nversion", "> " + version + "> "},
    };
    for (const auto& [sent, received] : conversations)
    {
        CommandClient client(port);
        client.send(sent);
        // Ends only the client's sending direction. The session sees the end of its input, but its
        // answers still get through.
        client.stopSending();
        EXPECT_EQ(client.readToEnd(), received);
    }
}

TEST_F(CommanderServerTest, EachClientHasItsOwnPathAndStaysConnectedIfAnotherOneExits)
{
    auto& first = connect();
    auto& second = connect();
    EXPECT_EQ(first.ask("cd page"), "");
    EXPECT_EQ(first.ask("cd"), "/page\r\n");
    first.send("exit\n");
    EXPECT_EQ(first.readToEnd(), "Bye!\r\n");
    // The session closes its connection before it tells its listener that it ends. So the first
    // session may or may not count as expired here, and the second one has to survive either way.
    server->cleanUpExpiredSessions();
    EXPECT_EQ(second.ask("cd"), "/\r\n");
}

TEST_F(CommanderServerTest, CommandsRunOnTheMessageThread)
{
    std::thread::id runner;
    // The callback runs on the thread that changes the option. If the command never ran, the
    // default id would match no running thread, and the test would fail too.
    const Subscription listening(model.getRenderer().prefetchPageCount, [&] { runner = std::this_thread::get_id(); });
    connect().ask("options set prefetchpages 7");
    EXPECT_EQ(runner, std::this_thread::get_id());
}

TEST_F(CommanderServerTest, AFatalErrorIsReportedAndTheSessionContinues)
{
    // The subscriber throws while the command sets the option, so the error passes through the
    // running command. The second argument marks it as fatal, which is why one report is expected.
    const Subscription failing(model.getRenderer().prefetchPageCount, [] { throw Error("Broken.", true); });
    auto& client = connect();
    EXPECT_EQ(client.ask("options set prefetchpages 7"), "Something went wrong. Broken.\r\n");
    EXPECT_EQ(client.ask("version"), version);
    EXPECT_EQ(reports.messages().size(), 1u);
}

TEST_F(CommanderServerTest, OtherProtocolsAndVeryLongLinesEndTheSession)
{
    // Each first line must end the session before the option on the second line is read. The zero
    // byte needs the count constructor, because a literal would end at it. The longest line
    // allowed has 1 << 20 = 1,048,576 characters, and readLine() gives up at one more, without
    // waiting for the line end.
    for (const std::string& firstLine :
         {std::string("POST / HTTP/1.1\r"), std::string("version HTTP/1.0"), std::string("PRI * HTTP/2.0\r"),
          std::string("\x16\x03\x01"), std::string(1, '\0'), std::string("\x7f"),
          std::string(QvCommanderSession::maxLineLength + 1, 'x')})
    {
        auto& client = connect();
        client.send(firstLine + "\noptions set prefetchpages 7\n");
        EXPECT_EQ(client.readToEnd(), "");
    }
    EXPECT_NE(getPrefetchPages(), 7u);
}

TEST_F(CommanderServerTest, ListensOnlyOnTheLoopbackAddressUnlessAnotherAddressIsSet)
{
    EXPECT_FALSE(CommandClient(port, "127.0.0.2").isConnected());

    server->stop();
    server->setAddress("127.0.0.2");
    server->start();
    // The restarted server may have been given another port, so the fixture's number can't be used
    // here.
    EXPECT_EQ(CommandClient(server->getListeningPort().value(), "127.0.0.2").readPrompt(), "> ");
}

TEST_F(CommanderServerTest, ASecondServerDoesNotStartIfThePortIsInUse)
{
    QvCommanderServer second(port);
    second.bind(nullptr, &model);
    // A port in use is not an exception, unlike a missing binding. The server just has no
    // listening port, and stopping it afterwards must not disturb the first one.
    second.start();
    EXPECT_EQ(second.getListeningPort(), std::nullopt);
    second.stop();
    EXPECT_EQ(connect().ask("version"), version);
}

// Doesn't use the fixture, whose constructor would already have started a server. The first start
// fails without a model, the second because of the kind of instance.
TEST(CommanderServer, StartsOnlyWhenBoundToAStandAlonePlayer)
{
    test::TestInstance plugin(false);
    QvCommanderServer server(0);
    EXPECT_THROW(server.start(), QvCommanderError);
    server.bind(nullptr, &plugin.model);
    EXPECT_THROW(server.start(), QvCommanderError);
    EXPECT_EQ(server.getListeningPort(), std::nullopt);
}

TEST_F(CommanderServerTest, HostileClientsDoNotBlockOthersOrLeakResources)
{
    fillLibrary();
    auto& polite = connect();
    // Counted after the polite client has its prompt, so that its session is part of the baseline.
    const auto before = countResources();
    {
        // The first client makes its session block while sending, the second leaves its session
        // waiting for a line end. Both disconnect at the end of this block, before the resources
        // are counted again.
        CommandClient neverReads(port), halfALine(port);
        neverReads.send(repeated("instrument ls\n", 100));
        halfALine.send("options set prefetchpages 7");
        for (int round = 0; round < 25; ++round)
        {
            // Each temporary client disconnects at the end of the statement, without reading. That
            // makes 25 * 20 = 500 short connections.
            for (int leaver = 0; leaver < 20; ++leaver)
                CommandClient(port).send("help options\nhelp options\n");
            ASSERT_EQ(polite.ask("version"), version);
        }
    }
    // The server accepts connections in the order of their arrival. So when this client gets its prompt, the server has
    // accepted all earlier clients too.
    EXPECT_EQ(CommandClient(port).readPrompt(), "> ");

    // Sessions end on their own threads, some time after their clients have gone, so the counts
    // are polled while messages are dispatched.
    EXPECT_TRUE(test::dispatchUntil(
        [&]
        {
            const auto [threads, files] = countResources();
            return threads <= before.first && files <= before.second;
        }));
    EXPECT_NE(getPrefetchPages(), 7u);
}

TEST_F(CommanderServerTest, DestroyingTheServerEndsAllWaitingSessions)
{
    fillLibrary();
    connect().send(repeated("instrument ls\n", 100));
    for (int count = 0; count < 19; ++count)
        connect();

    // From here on, the message thread is busy with this test, so no command can run. Every second session gets a
    // command and waits for the message thread. The other sessions wait for their clients.
    for (bool sends = false; auto& client : clients)
        if (std::exchange(sends, !sends))
            client.send("options set prefetchpages 7\n");
    // Gives the sessions time to read their commands and queue up for the message thread. Sleeping
    // dispatches no messages, so the commands stay pending.
    juce::Thread::sleep(50);
    // The session's destructor waits for its thread without a time limit. This returns only
    // because disconnect() first cancels the calls that wait for the message thread, which is
    // blocked right here.
    server.reset();

    for (auto& client : clients)
        client.readToEnd();
    EXPECT_NE(getPrefetchPages(), 7u);
}

TEST_F(CommanderServerTest, TheServerCanBeRestartedWhileClientsConnectAndDisconnect)
{
    // The port has to stay the same across restarts, so that the visitors reach the old server as
    // well as the new one.
    const test::ReservedPort reserved;
    const auto restart = [&]
    {
        port = reserved.number();
        // emplace() destroys the old server before it creates the new one, so the port has to be
        // available again at once.
        server.emplace(port).bind(&view, &model);
        server->start();
    };
    restart();
    for (int round = 0; round < 20; ++round)
    {
        // The port is copied, because restart() writes the member while this thread runs. The
        // thread is joined at the end of each round, after the restart.
        const std::jthread visitor(
            [target = port]
            {
                for (int visit = 0; visit < 20; ++visit)
                    CommandClient(target).send(visit % 2 == 0 ? "version\n" : "exit\n");
            });
        // Dispatches for 0, 1 or 2 ms, so that the restart meets the visitors at different
        // moments.
        juce::MessageManager::getInstance()->runDispatchLoopUntil(round % 3);
        server->cleanUpExpiredSessions();

        auto& last = connect();
        restart();
        EXPECT_EQ(last.readToEnd(), "");
    }
    EXPECT_EQ(connect().ask("version"), version);
}

TEST_F(CommanderServerTest, SeveralClientsCanControlOneInstrumentWhileItPlays)
{
    content::writeTestTone(path());
    connect().ask("import \"" + path().string() + '"');
    connect().ask("instrument load testtone");
    model.getRenderer().latencyBufferCount.set(1);

    // When the test ends, the destructor requests the stop and joins the thread, so no block is
    // processed after the renderer is gone.
    const std::jthread audio(
        [this](std::stop_token stop)
        {
            juce::AudioBuffer<float> block(32, blockFrames);
            for (int count = 0; !stop.stop_requested(); ++count)
            {
                juce::MidiBuffer midi(count % 2 == 0 ? juce::MidiMessage::noteOn(1, 60, 1.0f)
                                                     : juce::MidiMessage::noteOff(1, 60));
                model.getRenderer().processBlock(AudioSpan(block.getArrayOfWritePointers(), 32, blockFrames), midi, {});
                juce::Thread::sleep(2);
            }
        });

    const auto project = '"' + (*this / "x.qvs") + '"';
    // The scripts interleave in any order. Each answer must come out the same whatever the other
    // clients do in between, even while the project is being saved and loaded.
    const std::vector<std::pair<std::string, std::string>> scripts[] = {
        {{"mic disable 1 1", "The CLOSE mic position for Test Tone has been disabled.\r\n"},
         {"mic enable 1 1", "The CLOSE mic position for Test Tone has been enabled.\r\n"}},
        {{"mic volume 1 2 -3", "Set volume to -3\r\n"}, {"instrument ls loaded", "1 - testtone - Test Tone\r\n"}},
        {{"options set latencybuffers 2", ""},
         {"options set preloadtime 0.1", ""},
         {"options set latencybuffers 0", ""}},
        {{"file save " + project, ""}, {"file load " + project, ""}},
    };
    const auto follow = [](CommandClient& client, const auto& script)
    {
        for (int round = 0; round < 10; ++round)
            for (const auto& [line, answer] : script)
                EXPECT_EQ(client.ask(line), answer);
    };
    std::vector<std::future<void>> users;
    // connect() is evaluated on this thread, so the list of clients is never changed by two
    // threads. Each user then talks only through its own client.
    for (const auto& script : scripts)
        users.push_back(std::async(std::launch::async, follow, std::ref(connect()), script));
    for (auto& user : users)
    {
        // The users' commands need this thread. Calling get() right away would block it, and both
        // sides would wait for each other forever.
        test::dispatchUntil([&] { return user.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
        user.get();
    }
    EXPECT_TRUE(reports.messages().empty());
}

} // namespace
} // namespace Sampler
