/*
 * Checks the command interpreter without a network or a window: the tests pass command lines to a
 * commander and compare the printed text. They cover how a line is split into a name and
 * arguments, how failures become answers and reports, and how "cd" and "ls" move through a tree of
 * JUCE components. Small commands that echo their input or fail on purpose are registered where
 * the built-in ones would hide what the commander passes on.
 */
#include "QvFrontend/Commander/QvCommander.h"

#include "Backend/Console/testing/ReportRecorder.h"
#include "Backend/Exceptions/Error.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Commander/Commands/CommandSupport.h"
#include "QvFrontend/Commander/testing/TestConsole.h"
#include "support/TurkishLocale.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{
namespace
{

// Puts each argument in brackets, so that empty arguments and spaces inside an argument become
// visible in the expected text.
struct Echo : Command
{
    void execute(const std::string& name, const Arguments& arguments, std::ostream& out) override
    {
        out << name;
        for (const auto& argument : arguments)
            out << '[' << argument << ']';
        out << std::endl;
    }

    void help(const std::string& name, const Arguments& arguments, std::ostream& out) override
    {
        // The added word shows that the commander called help() and not execute().
        execute("about " + name, arguments, out);
    }
};

struct Failing : Echo
{
    explicit Failing(std::function<void(std::ostream&)> action) : fail(std::move(action)) {}
    void execute(const std::string&, const Arguments&, std::ostream& out) override { fail(out); }

    std::function<void(std::ostream&)> fail;
};

struct CommanderTest : testing::Test, test::TestConsole
{
};

// Builds the tree root > (Header > (Mute, Reset, an unnamed one), Mixer View > Volume, Search).
// The children are added without being made visible, so the tests also show that hidden components
// are found.
struct ComponentTreeTest : CommanderTest
{
    ComponentTreeTest()
    {
        for (auto* child : std::initializer_list<juce::Component*>{&group, &mixer, &text})
            root.addChildComponent(child);
        for (auto* child : std::initializer_list<juce::Component*>{&mute, &reset, &unnamed})
            group.addChildComponent(child);
        mixer.addChildComponent(volume);
        commander.bind(&root, nullptr);
    }

    // Has to come before the components, so that JUCE is initialised when they are created and
    // shut down after they are destroyed.
    const juce::ScopedJuceInitialiser_GUI juce;
    juce::Component root, mixer{"Mixer View"}, unnamed;
    juce::GroupComponent group{"Header"};
    juce::ToggleButton mute{"Mute"};
    juce::TextButton reset{"Reset"};
    juce::TextEditor text{"Search"};
    juce::Slider volume{"Volume"};
};

TEST(GUIPath, IsKeptInNormalForm)
{
    // "." and empty parts disappear, and ".." removes the part before it. In "a/../..", the first
    // ".." removes "a" and the second has nothing left to remove, so it stays. An absolute path
    // can't go above its root, so "/.." becomes "/".
    for (const auto& [text, normal] : test::Dialogue{
             {"/a/./b//c/../d", "/a/b/d"}, {"../../x", "../../x"}, {"a/../..", ".."}, {"/..", "/"}, {"", ""}})
        EXPECT_EQ(GUIPath(text).str(), normal);

    // A relative path is appended and then normalised: "/a/b" with "../c" gives "/a/b/../c", which
    // is "/a/c". An absolute path replaces the old one.
    EXPECT_EQ(GUIPath("/a/b").navigate(GUIPath("../c")).str(), "/a/c");
    EXPECT_EQ(GUIPath("/").navigate(GUIPath("../x")).str(), "/x");
    EXPECT_EQ(GUIPath("a").navigate(GUIPath("../../x")).str(), "../x");
    EXPECT_EQ(GUIPath("a").navigate(GUIPath("/x")).str(), "/x");
}

TEST_F(CommanderTest, CommandsReceiveTheirNameAsTypedAndAllArgumentsIncludingEmptyOnes)
{
    commander.registerCommand("Echo", std::make_shared<Echo>());
    // Every single space separates, so the two spaces after "a" enclose an empty argument. For the
    // same reason, a line that starts with a space has an empty name, and nothing is printed.
    expect({{"eCHO a  'b c' \"\"", "eCHO[a][][b c][]"},
            {"help ECHO x y", "about ECHO[x][y]"},
            {"", ""},
            {"   ", ""},
            {" echo", ""},
            {"Foo x", "Unknown command: \"Foo\""},
            {"help Foo", "No help - unknown command: \"Foo\""}});
}

TEST_F(CommanderTest, HelpListsTheCommandsAlphabeticallyAndIgnoresTheirCase)
{
    expect({{"help", "Help with what?\nTry HELP [command [args]]\n\nThe following commands are available:\n"
                     "    CD\n    DEVICE\n    File\n    HELP\n    IMPORT\n    INSTRUMENT\n    LS\n    Mic\n"
                     "    Options\n    VERSION\n"},
            {"help cd", "Syntax: CD [path]"},
            {"version x", "This is version " + QvSamplerModel::getSamplerVersion() + "."}});
}

TEST_F(CommanderTest, AReplacedCommandKeepsItsFirstSpelling)
{
    const auto names = commander.listAvailableCommands();
    // The name differs from "HELP" only in its case, so it replaces that command instead of adding
    // a second one. The list must still show the old spelling, while the command receives the name
    // as typed.
    commander.registerCommand("help", std::make_shared<Echo>());
    EXPECT_EQ(commander.listAvailableCommands(), names);
    expect({{"Help me", "Help[me]"}});
}

TEST_F(CommanderTest, FailuresPrintOneMessageAndUncaughtExceptionsAreReported)
{
    struct Case
    {
        std::function<void()> fail;
        // If true, the command catches the exception itself with runWithErrorGuard(). Otherwise,
        // it escapes to executeAndReport(), which prints the same text but also reports an error.
        bool isGuarded;
        const char* answer;
        std::vector<ConsoleMessageSeverity> reported;
    };
    using enum ConsoleMessageSeverity;
    const Case cases[] = {
        {[] { throw Error("e"); }, true, "Something went wrong. e\n", {}},
        {[] { throw Error("e", true); }, true, "Something went wrong. e\n", {FATAL}},
        {[] { throw std::runtime_error("e"); }, true, "An error occurred. e\n", {}},
        {[] { throw 1; }, true, "An unknown error occurred.\n", {}},
        {[] { throw 1; }, false, "An unknown error occurred.\n", {ERROR}},
    };
    for (const auto& failure : cases)
    {
        const auto body = [&](std::ostream& out)
        { failure.isGuarded ? runWithErrorGuard(out, failure.fail) : failure.fail(); };
        commander.registerCommand("fail", std::make_shared<Failing>(body));

        // A new recorder for every case, so that only the reports of this case are compared.
        const test::ReportRecorder reports;
        std::ostringstream out;
        commander.executeAndReport("fail", out);

        EXPECT_EQ(out.str(), failure.answer);
        std::vector<ConsoleMessageSeverity> reported;
        for (const auto& message : reports.messages())
            reported.push_back(message.severity);
        EXPECT_EQ(reported, failure.reported) << failure.answer;
    }
}

TEST_F(CommanderTest, WithoutAWindowTheComponentTreeIsEmpty)
{
    expect({{"ls", ""}, {"cd a", ""}, {"cd", "/"}, {"ls a", "No such component: \"a\"."}});
}

TEST_F(ComponentTreeTest, LsNamesEachChildWithItsType)
{
    // The text button is listed under its base class, and a component without a name gets a
    // placeholder.
    const auto inHeader = "Mute juce::ToggleButton.\nReset juce::Button.\n<UNKNOWN> GroupComponent.";
    // Upper and lower case don't matter in a path. In the last line, two spaces make the first
    // argument empty, so "ls" lists the current component and disregards the word after it.
    expect({{"ls", "Header GroupComponent.\nMixer View juce::Component.\nSearch juce::TextEditor."},
            {"ls HEADER", inHeader},
            {"ls 'mixer view'", "Volume juce::Slider."},
            {"ls header/mute", ""},
            {"ls header/nosuch/deeper", "No such component: \"header/nosuch/deeper\"."},
            {"cd header", ""},
            {"ls", inHeader},
            {"ls  ignored", inHeader}});
}

TEST_F(ComponentTreeTest, CommandsAndComponentsAreFoundInATurkishLocale)
{
    // In Turkish, the lower case of "I" is a dotless letter. If the comparison followed the host's
    // locale, "MIXER VIEW" would no longer match "Mixer View".
    const test::TurkishLocale host;
    expect({{"version", "This is version " + QvSamplerModel::getSamplerVersion() + "."},
            {"ls 'MIXER VIEW'", "Volume juce::Slider."}});
    EXPECT_EQ(toLowerCase("MIDI"), "midi");
}

TEST_F(ComponentTreeTest, CdChangesOnlyToExistingComponents)
{
    // At the root, ".." has no effect. "nosuch/../header" works because the path is normalised
    // before the component is looked up. An unknown target prints nothing and leaves the path as
    // it was.
    expect({{"cd ..", ""},
            {"cd", "/"},
            {"cd nosuch/../header", ""},
            {"cd", "/header"},
            {"cd nosuch", ""},
            {"cd  mute", ""},
            {"cd", "/header"},
            {"cd \"/Mixer View/volume\"", ""},
            {"cd", "/Mixer View/volume"}});
}

TEST_F(ComponentTreeTest, TheCurrentComponentMayBeDeletedAndCreatedAgain)
{
    auto page = std::make_unique<juce::Component>("Page");
    root.addChildComponent(*page);
    page->addChildComponent(volume);
    expect({{"cd page", ""}});

    // The component's destructor takes it out of the root, while the commander's current path
    // still says "page". It must then find nothing instead of using the deleted component.
    page.reset();
    expect({{"ls", ""}});

    // The path is looked up again for each command, so a new component with the same name takes
    // the place of the old one.
    juce::Component newPage("Page");
    root.addChildComponent(newPage);
    newPage.addChildComponent(reset);
    expect({{"ls", "Reset juce::Button."}});
}

} // namespace
} // namespace Sampler
