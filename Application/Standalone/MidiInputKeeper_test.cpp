#include "Standalone/MidiInputKeeper.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::UnorderedElementsAre;

/// Behaves like JUCE's AudioDeviceManager with ALSA. If an input is disconnected, it still counts as enabled. When it
/// is connected again, it only works after you have disabled and enabled it.
struct Keyboards
{
    std::vector<MidiInputSwitch> list()
    {
        std::vector<MidiInputSwitch> inputs;
        for (const auto& [identifier, name] : pluggedIn)
            inputs.push_back({name, [this, identifier] { return enabled.contains(identifier); },
                              [this, identifier](bool on) { setEnabled(identifier, on); },
                              identifier + "/" + std::to_string(replugCount)});
        return inputs;
    }

    void setEnabled(const std::string& identifier, bool on)
    {
        manager.sendChangeMessage();
        if (on && identifier != refused && enabled.insert(identifier).second && pluggedIn.contains(identifier))
            connected.insert(identifier);
        if (!on && enabled.erase(identifier) > 0)
            connected.erase(identifier);
    }

    void pullOut(const std::string& identifier)
    {
        pluggedIn.erase(identifier);
        connected.erase(identifier);
    }

    /// Pulls out all keyboards and plugs them in again, before the player can notice it.
    void replug()
    {
        ++replugCount;
        connected.clear();
    }

    juce::AudioDeviceManager& manager;
    std::map<std::string, std::string> pluggedIn{};
    int replugCount = 0;
    std::set<std::string> enabled{}, connected{};
    std::string refused{};
};

struct MidiInputKeeperTest : testing::Test
{
    void startPlayer(MidiInputKeeper::Names switchedOff)
    {
        keyboards.enabled.clear();
        keyboards.connected.clear();
        keeper.emplace(manager);
        keeper->listInputs = [this](juce::AudioDeviceManager&) { return keyboards.list(); };
        keeper->start(switchedOff);
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    juce::AudioDeviceManager manager;
    Keyboards keyboards{manager};
    std::optional<MidiInputKeeper> keeper;
};

TEST_F(MidiInputKeeperTest, AKeyboardPlaysWheneverItIsPluggedIn)
{
    keyboards.pluggedIn = {{"20-0", "Piano"}};
    startPlayer({});
    EXPECT_THAT(keyboards.connected, UnorderedElementsAre("20-0"));

    keyboards.pluggedIn["24-0"] = "Organ";
    keeper->look();
    EXPECT_THAT(keyboards.connected, UnorderedElementsAre("20-0", "24-0"));

    for (const auto* socket : {"24-0", "28-0"})
    {
        keyboards.pullOut("24-0");
        keeper->look();
        keyboards.pluggedIn[socket] = "Organ";
        keeper->look();
        EXPECT_THAT(keyboards.connected, UnorderedElementsAre("20-0", socket));
    }
}

TEST_F(MidiInputKeeperTest, AfterAMomentaryDisconnectionNotesAreReleasedAndTheInputIsOpenedAgain)
{
    struct Listener : juce::ChangeListener
    {
        explicit Listener(const Keyboards& watched) : keyboards(watched) {}
        void changeListenerCallback(juce::ChangeBroadcaster*) override { enabled.push_back(keyboards.enabled.size()); }

        const Keyboards& keyboards;
        std::vector<std::size_t> enabled;
    };
    keyboards.pluggedIn = {{"20-0", "Piano"}, {"129-2", "Rosegarden"}};
    startPlayer({"Piano"});
    manager.dispatchPendingMessages();

    Listener listener(keyboards);
    manager.addChangeListener(&listener);
    keyboards.replug();
    keeper->look();
    manager.dispatchPendingMessages();
    EXPECT_THAT(keyboards.connected, UnorderedElementsAre("129-2"));
    EXPECT_THAT(listener.enabled, testing::ElementsAre(0, 1)) << "the notes of an enabled input aren't released";
    EXPECT_THAT(keeper->getSwitchedOff(), UnorderedElementsAre("Piano"));
    manager.removeChangeListener(&listener);
}

TEST_F(MidiInputKeeperTest, InputsThatTheUserHasSwitchedOffStayOff)
{
    keyboards.pluggedIn = {{"20-0", "Piano"}, {"24-0", "Organ"}};
    startPlayer({});
    keyboards.setEnabled("24-0", false);
    keeper->look();
    keyboards.pullOut("24-0");
    keeper->look();
    EXPECT_THAT(keeper->getSwitchedOff(), UnorderedElementsAre("Organ"));

    // The system has exchanged the identifiers of the two keyboards.
    keyboards.pluggedIn = {{"20-0", "Organ"}, {"24-0", "Piano"}};
    keeper->look();
    EXPECT_THAT(keyboards.connected, UnorderedElementsAre("24-0"));
    startPlayer(keeper->getSwitchedOff());
    EXPECT_THAT(keyboards.connected, UnorderedElementsAre("24-0"));

    keyboards.setEnabled("20-0", true);
    EXPECT_THAT(keeper->getSwitchedOff(), UnorderedElementsAre());
}

TEST_F(MidiInputKeeperTest, AnInputThatCouldNotBeOpenedIsTriedAgainAtTheNextStart)
{
    keyboards.pluggedIn = {{"20-0", "Piano"}};
    keyboards.refused = "20-0";
    startPlayer({});
    keeper->look();
    EXPECT_THAT(keyboards.connected, UnorderedElementsAre());

    keyboards.refused.clear();
    startPlayer(keeper->getSwitchedOff());
    EXPECT_THAT(keyboards.connected, UnorderedElementsAre("20-0"));
}

} // namespace
} // namespace Sampler
