#include "QvFrontend/Commander/Commands/CustomCommands/MidiInputCommands.h"

#include "Backend/Strings/StringUtils.h"
#include "QvFrontend/Commander/testing/TestConsole.h"

namespace Sampler
{
namespace
{

std::string run(const std::vector<MidiInputSwitch>& inputs, const std::string& words)
{
    std::ostringstream out;
    runMidiInputCommand(inputs, StringUtils::parse(words), out);
    return out.str();
}

TEST(MidiInputCommands, TheAnswerShowsTheNewStateOfTheInput)
{
    bool keysEnabled = false;
    const std::vector<MidiInputSwitch> inputs{
        {"Busy", [] { return false; }, [](bool) {}},
        {"Keys", [&] { return keysEnabled; }, [&](bool on) { keysEnabled = on; }},
    };
    const std::string hint = ", use device midi ls to get the appropriate number.";

    for (const auto& [words, answer] : test::Dialogue{
             {"midi set 1", "Set Busy to 0"},
             {"midi set 2x", "Set Keys to 1"},
             {"midi ls", "1 - Busy\n* 2 - Keys"},
             {"midi unset 2", "Set Keys to 0"},
             {"midi set 3", "You do not have a MIDI device with the ID 3" + hint},
             {"midi set abc", "You do not have a MIDI device with the ID 0" + hint},
             {"midi unset", "You must specify a MIDI device to unset."},
             {"midi LS", "Unrecognized argument \"LS\""},
         })
        EXPECT_EQ(run(inputs, words), answer + "\n");

    EXPECT_EQ(run({}, "midi ls"), "You do not have any midi devices.\n");
}

} // namespace
} // namespace Sampler
