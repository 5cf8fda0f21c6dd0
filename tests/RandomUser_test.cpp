// Tests the player with a simulated user who does random things in the editor, while the host plays and restores
// projects.
//
// The seed decides what the user does. But the effect also depends on threads and timers, so no two runs are exactly
// the same. All checks in this test must therefore be valid for every run.

#include "QvBackend/Files/InstrumentReadLock.h"
#include "QvBackend/Files/QvSamplerFile.h"
#include "QvBackend/Files/QvSamplerJSONPath.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/Document/InstrumentWriter.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvFrontend/Mixer/QvMixerView.h"
#include "QvFrontend/Options/QvOptionsView.h"
#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"
#include "RandomGestures.h"
#include "TestPages.h"
#include "testing/EditorRig.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <future>
#include <set>

namespace
{

using namespace Sampler;
using namespace std::chrono_literals;
using juce::MidiMessage;
using test::announce;
namespace fs = std::filesystem;

constexpr int sustain = 64, sostenuto = 66;
constexpr const char* instrumentIds[] = {"testtone", "testpages"};

/// Prevents the simulated user from starting programs and from using the network.
class Confinement
{
public:
    Confinement()
    {
        test::display::start();
        set("PATH", "/nowhere");
        // libcurl doesn't know this kind of proxy, so it gives up before it looks up any address.
        for (const auto* proxy : {"http_proxy", "https_proxy", "all_proxy"})
            set(proxy, "none://none");
        for (const auto* exceptions : {"no_proxy", "NO_PROXY"})
            set(exceptions, "");
    }

    ~Confinement()
    {
        for (const auto& [name, value] : before)
            value ? setenv(name, value->c_str(), 1) : unsetenv(name);
    }

private:
    void set(const char* name, const char* value)
    {
        const char* old = std::getenv(name);
        before.emplace_back(name, old != nullptr ? std::optional<std::string>(old) : std::nullopt);
        setenv(name, value, 1);
    }

    std::vector<std::pair<const char*, std::optional<std::string>>> before;
};

/// The audio thread of the host. It plays random notes.
class Musician
{
public:
    Musician(RendererModel& playedRenderer, unsigned seed) : renderer(playedRenderer), dice(seed) {}

    /// Stops playing, and returns the events that release all keys and pedals.
    std::vector<MidiMessage> stop()
    {
        thread = {};
        // If the user has clicked a "learn" button, the next controller event is assigned to this button and has no
        // other effect. So begin with an event that isn't needed.
        std::vector events{MidiMessage::controllerEvent(1, 0, 0)};
        for (const auto& [channel, key] : heldKeys)
            events.push_back(MidiMessage::noteOff(channel, key));
        for (int channel = 1; channel <= channelCount; ++channel)
            for (const int pedal : {sustain, sostenuto})
                events.push_back(MidiMessage::controllerEvent(channel, pedal, 0));
        return events;
    }

private:
    static constexpr int channelCount = 3;

    MidiMessage makeKeyEvent(int channel, int key)
    {
        if (heldKeys.size() < 5 && heldKeys.emplace(channel, key).second)
            return MidiMessage::noteOn(channel, key, static_cast<juce::uint8>(dice.between(1, 127)));
        const auto held = dice.pick(heldKeys);
        heldKeys.erase(held);
        return MidiMessage::noteOff(held.first, held.second);
    }

    MidiMessage makeEvent()
    {
        const int channel = dice.between(1, channelCount), value = dice.below(128);
        switch (dice.below(16))
        {
        case 0: return MidiMessage::controllerEvent(channel, dice.pick({sustain, sustain, sostenuto}), value);
        case 1: return MidiMessage::controllerEvent(channel, dice.pick({0, 1, 3, 4, 7, 10, 11, 32}), value);
        case 2:
            return dice.oneIn(2) ? MidiMessage::pitchWheel(channel, value * 128)
                                 : MidiMessage::programChange(channel, value % 8);
        case 3: return makeKeyEvent(channel, dice.between(24, 30));
        default: return makeKeyEvent(channel, dice.between(46, 74));
        }
    }

    void play(const std::stop_token& stop)
    {
        constexpr int frames = test::TestInstance::blockFrames;
        juce::AudioBuffer<float> buffer(outputChannelCount, frames);
        PlaybackInfo position{.isPlaying = true, .bpm = 100, .timeSigNumerator = 4, .timeSigDenominator = 4};
        while (!stop.stop_requested())
        {
            juce::MidiBuffer midi;
            while (dice.oneIn(3))
                midi.addEvent(makeEvent(), std::max(midi.getLastEventTime(), dice.below(frames)));
            EXPECT_NO_THROW(
                renderer.processBlock({buffer.getArrayOfWritePointers(), outputChannelCount, frames}, midi, position));
            position = advanced(position, double{frames} / test::TestInstance::sampleRate);
            std::this_thread::sleep_for(8ms);
        }
    }

    RendererModel& renderer;
    test::Dice dice;
    /// The MIDI channel and the key of each held note.
    std::set<std::pair<int, int>> heldKeys;
    std::jthread thread{[this](std::stop_token stop) { play(stop); }};
};

/// The settings of all instruments. If the user changes one instrument, the others must keep their settings. Solo
/// buttons and MIDI channels are left out, because they can also change in other instruments.
class Settings
{
public:
    explicit Settings(const QvSamplerModel& model)
    {
        for (const auto& instrument : model.instruments.snapshot())
            texts[{instrument->instanceId, instrument->micPositions.size()}] = describe(*instrument);
    }

    /// Returns a text for each instrument whose settings have changed. Instruments that are missing in one of the two
    /// objects are ignored.
    std::vector<std::string> listChanges(const Settings& before) const
    {
        std::vector<std::string> changes;
        for (const auto& [key, text] : texts)
            if (const auto former = before.texts.find(key); former != before.texts.end() && former->second != text)
                changes.push_back(describeChange(former->second, text));
        return changes;
    }

private:
    static std::string describe(const QvInstrumentModel& instrument)
    {
        using namespace QvSamplerJSONPath;
        QvSamplerFile document;
        writeInstrument(instrument, nullptr, document);
        for (const auto* key :
             {INSTRUMENT_NODE__MIDI_CHANNEL_FIELD, INSTRUMENT_NODE__SOLO_FIELD, INSTRUMENT_NODE__MUTED_BY_SOLO_FIELD})
            document.setValue(key, "");
        return document.getData();
    }

    static std::string describeChange(const std::string& before, const std::string& after)
    {
        const auto place = std::ranges::mismatch(before, after).in1 - before.begin();
        const auto start = static_cast<std::size_t>(std::max<std::ptrdiff_t>(place - 200, 0));
        return before.substr(start, 260) + "\n    became " + after.substr(start, 260);
    }

    /// The settings of each instrument as a text. The key consists of the instance id of the instrument and the number
    /// of its microphone positions. If the user merges positions, the key changes, so listChanges() ignores the
    /// instrument.
    std::map<std::pair<std::string, std::size_t>, std::string> texts;
};

/// Returns true if the user can change all instruments at once with this component.
bool concernsAll(juce::Component& component)
{
    const auto* mixer = component.findParentComponentOfClass<QvMixerView>();
    return component.findParentComponentOfClass<QvOptionsView>() != nullptr ||
           (mixer != nullptr && mixer->micRemotesViewport.isParentOf(&component));
}

struct RandomUserTest : testing::TestWithParam<int>, Confinement, test::EditorRig
{
    RandomUserTest()
    {
        gestures.onAimed = [this](auto& component) { isForAll |= concernsAll(component); };
        library.reset();
        model.getRenderer().latencyBufferCount.set(GetParam() % 2);
        for (const auto* id : instrumentIds)
            loadFromLibrary(id);
        saveProject();
    }

    /// Resets everything that could influence the next test in the same process.
    ~RandomUserTest() override
    {
        alarm(0);
        neighbour.reset();
        closeEditor();
        library.reset();
        library.saveToFileAndIndex();
        for (auto* level : {&console.dialogMessageLevel, &console.consoleMessageLevel, &console.logFileMessageLevel})
            level->reset();
    }

    /// Installs the instrument if it isn't there, for example because the user has deleted it.
    void install(const std::string& id)
    {
        if (findInstalled(id) != nullptr)
            return;
        announce("host: install " + id);
        const auto drive = getDrive(++writeCount);
        const auto packaging = dice.pick({content::Packaging::plain, content::Packaging::packed});
        library.importMicPositionFiles(id == "testtone" ? content::writeTestTone(drive, packaging)
                                                        : content::writeTestPages(drive, packaging));
    }

    std::shared_ptr<QvInstrumentDefinition> findInstalled(const std::string& id) const
    {
        const auto entry = library.tryGetInstrumentWithId(id);
        return entry && model.checkMissingFiles(entry.get()).isEmpty() ? entry->getInstrumentDefinition() : nullptr;
    }

    fs::path getDrive(int number) const { return documents / ("drive " + std::to_string(number)); }

    void loadFromLibrary(const std::string& id)
    {
        install(id);
        announce("host: load " + id);
        if (const auto definition = findInstalled(id))
            model.loadInstrument(*definition);
    }

    void loadInstrument()
    {
        if (model.instruments.size() < 4)
            loadFromLibrary(dice.pick(instrumentIds));
    }

    void saveProject()
    {
        announce("host: save");
        projects.push_back(model.serialize());
        test::writeFile(documents / "host.qvsave", projects.back());
    }

    /// Hosts restore projects on any thread.
    void restoreProject()
    {
        const auto project = dice.pick(projects);
        const bool isOnOwnThread = dice.oneIn(2);
        announce(isOnOwnThread ? "host: restore on a thread" : "host: restore");
        const auto restore = [&]
        {
            const juce::MessageManagerLock lock;
            model.deserialize(project);
        };
        if (!isOnOwnThread)
            return restore();
        const auto restored = std::async(std::launch::async, restore);
        while (restored.wait_for(1ms) != std::future_status::ready)
            settle();
    }

    void moveDrive()
    {
        const auto drive = getDrive(dice.between(1, writeCount));
        announce("host: move " + drive.string());
        std::error_code alreadyGone;
        fs::rename(drive, getDrive(++writeCount), alreadyGone);
    }

    void resize()
    {
        announce("host: resize");
        const int width = dice.between(1000, 1920);
        resizeEditor(width, dice.between(730, 1080));
    }

    void reopen()
    {
        announce("host: close the editor");
        closeEditor();
        if (dice.oneIn(3))
            restoreProject();
        announce("host: open the editor");
        openEditor();
    }

    /// Calls tick(). The table in actAsHost() can't contain tick() itself, because GCC's sanitizer reports an error if
    /// an inherited function is called through a pointer.
    void runTimer() { tick(); }

    /// Adds a second instance with its own editor, or removes it. Both instances use the same library and the same list
    /// of messages, so a change in one editor also affects the other one.
    void addOrRemoveNeighbour()
    {
        announce(neighbour ? "host: remove the other instance" : "host: add another instance");
        if (neighbour)
            return neighbour.reset();
        neighbour.emplace().model.deserialize(dice.pick(projects));
    }

    void actAsHost()
    {
        static constexpr struct
        {
            int weight;
            void (RandomUserTest::*act)();
        } actions[] = {{10, &RandomUserTest::loadInstrument}, {6, &RandomUserTest::saveProject},
                       {8, &RandomUserTest::restoreProject},  {1, &RandomUserTest::moveDrive},
                       {4, &RandomUserTest::resize},          {5, &RandomUserTest::reopen},
                       {4, &RandomUserTest::runTimer},        {2, &RandomUserTest::addOrRemoveNeighbour}};
        isForAll = true;
        std::invoke(dice.pickWeighted(actions).act, this);
        settle();
    }

    /// Don't call this while a Musician is playing, because key switches could change the active articulations at any
    /// time.
    void makeGestureOnOneInstrument()
    {
        const Settings before(model);
        // If the last gesture has opened a menu, this gesture chooses an item. So if the last gesture could change all
        // instruments, this one can do it too.
        isForAll &= isMenuOpen();
        gestures.makeOne();
        const auto changes = Settings(model).listChanges(before);
        // A drag can move an articulation from one instrument to another, so two instruments may change.
        EXPECT_TRUE(isForAll || changes.size() <= (gestures.hasDragged() ? 2 : 1)) << testing::PrintToString(changes);
    }

    /// Prints new error messages. They are allowed, because the user may have tried something impossible. But if there
    /// is a fatal error, the test fails.
    void showNewReports()
    {
        const auto messages = reports.messages();
        const auto seen = std::find(messages.rbegin(), messages.rend(), lastReport);
        for (const auto& message : std::ranges::subrange(seen.base(), messages.end()))
        {
            if (message.severity >= ConsoleMessageSeverity::ERROR)
                announce("reported: " + message.title + ": " + message.text + " " + message.detail);
            EXPECT_NE(message.severity, ConsoleMessageSeverity::FATAL);
            lastReport = message;
        }
    }

    /// While the pedals were held, the user may have assigned other functions to them. Removes these assignments,
    /// because the pedals couldn't be released otherwise.
    void reconnectPedals()
    {
        auto& renderer = model.getRenderer();
        for (const int pedal : {sustain, sostenuto})
        {
            for (const auto& rule : renderer.controllerMappingRules.snapshot())
                if (rule->outController.equals(pedal))
                    renderer.removeControllerMappingRule(rule);
            for (const auto& instrument : model.instruments.snapshot())
                if (instrument->variationCC.equals(pedal))
                    instrument->variationCC.reset();
            const auto rule = renderer.addControllerMappingRule();
            rule->inController.set(pedal);
            rule->outController.set(pedal);
        }
    }

    /// Switches off auto-sustain, which holds the last note like a pedal.
    void endAutoSustain()
    {
        const auto endIn = [](const auto& owner)
        {
            for (const auto& articulation : owner->articulations.snapshot())
                articulation->mainOptions.autoSustainEnabled.set(false);
        };
        for (const auto& instrument : model.instruments.snapshot())
        {
            endIn(instrument);
            std::ranges::for_each(instrument->polyMapPresets.snapshot(), endIn);
        }
    }

    void actAlone(int stepCount)
    {
        for (int step = 0; step < stepCount; ++step)
        {
            alarm(secondsOfAHang);
            dice.oneIn(20) ? actAsHost() : makeGestureOnOneInstrument();
            showNewReports();
        }
    }

    /// Plays random notes while the user and the host do random things. Afterwards, all keys and pedals are released.
    void playAndAct(int stepCount)
    {
        model.getRenderer().setNonRealtime(false);
        Musician musician(model.getRenderer(), dice.below(1'000'000));
        for (int step = 0; step < stepCount; ++step)
        {
            alarm(secondsOfAHang);
            dice.oneIn(10) ? actAsHost() : gestures.makeOne();
            showNewReports();
        }
        announce("host: lift all keys and pedals");
        for (const auto& event : musician.stop())
            send(event);
        reconnectPedals();
        endAutoSustain();
    }

    /// Renders until there is a whole second of silence. Returns false if there is still sound after two minutes, which
    /// is longer than any note needs to die away.
    bool fallsSilent()
    {
        model.getRenderer().setNonRealtime(true);
        // If the user has set the tuning to a few hertz, even a short sample plays for minutes. So reset the tuning.
        model.masterTune.reset();
        for (int second = 0; second < 120; ++second)
        {
            settle();
            if (std::ranges::all_of(render(sampleRate), [](const auto& output) { return test::peak(output) < 1e-4; }))
                return true;
        }
        return false;
    }

    std::vector<std::string> listInstruments() const
    {
        std::vector<std::string> lines;
        for (const auto& instrument : model.instruments.snapshot())
            lines.push_back(instrument->id.get() + " " + listChildren(*instrument));
        return lines;
    }

    static constexpr int secondsOfAHang = 180;
    /// True if the current gesture may change the settings of all instruments. This is also the case if the host has
    /// acted during the gesture, because it may have restored a project.
    bool isForAll = false;
    test::Dice dice{static_cast<unsigned>(GetParam())};
    const fs::path documents = folder.path();
    QvLibraryModel& library = model.getLibraryModel();
    ConsoleModel& console = getConsoleModelInstance();
    std::vector<std::string> projects;
    ConsoleMessage lastReport{};
    test::RandomGestures gestures{*this, dice, documents, [this] { actAsHost(); }};
    std::optional<test::EditorRig> neighbour;
};

TEST_P(RandomUserTest, NoNoteHangsAndTheProjectCanBeLoaded)
{
    // Check for silence after each round. Otherwise, a hanging note could be ended when the next project is restored,
    // and this test wouldn't find it.
    constexpr int stepsPerRound = 50;
    for (int left = test::readSetting("VESK_GESTURES", 150); left > 0 && !HasFailure(); left -= stepsPerRound)
    {
        actAlone(std::min(left, stepsPerRound) / 2);
        playAndAct(std::min(left, stepsPerRound) / 2);
        ASSERT_TRUE(fallsSilent());
    }

    closeEditor();
    for (const auto* id : instrumentIds)
        install(id);
    const auto instruments = listInstruments();
    const auto project = model.serialize();
    neighbour.reset();
    model.reset();
    settle();
    for (const auto* id : instrumentIds)
        EXPECT_TRUE(waitUntil([&] { return !InstrumentReadLock::existsAnywhere(id); }))
            << "An update of it would wait for ever.";
    model.deserialize(project);
    showNewReports();
    // There may be more articulations than before, because some files may have been missing when the project was loaded
    // last time.
    EXPECT_THAT(listInstruments(), testing::IsSupersetOf(instruments));
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomUserTest, testing::ValuesIn(test::listSeeds()), testing::PrintToStringParamName());

} // namespace
