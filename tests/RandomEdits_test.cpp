// Makes random changes in the list of loaded instruments, and tests that no articulation or preset is damaged. Each of
// them must keep its settings, have its own switch, sound when this switch is used, and still be there after the
// project was opened again.

#include "QvBackend/Articulation/ChildAccess.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/Document/testing/ArticulationSettings.h"
#include "QvBackend/Sampler/Loading/testing/LoadingRig.h"
#include "QvFrontend/ArticulationMap/Editing/MapEdits.h"
#include "RandomGestures.h"

#include <gtest/gtest.h>

#include <set>

namespace
{

using namespace Sampler;
using enum QvArticulationSwitchType;
using juce::MidiMessage;

struct RandomEditsTest : testing::TestWithParam<int>, test::LoadingRig
{
    RandomEditsTest() { model.getLibraryModel().importMicPositionFiles(content::writeTestTone(folder / "installed")); }

    void editAnything()
    {
        auto& source = *model.getLibraryModel().tryGetInstrumentWithId(tone.id);
        if (model.instruments.empty() || model.instruments.size() > 6)
        {
            model.clearInstruments();
            EXPECT_TRUE(MapEdits::addInstrument(model, source, 0));
        }

        const auto instrument = dice.pick(model.instruments.snapshot()),
                   other = dice.pick(model.instruments.snapshot());
        const auto child = dice.pick(instrument->sharedSortList.snapshot());
        const auto type = dice.pick({KEYSWITCH, PC_SWITCH, CC_SWITCH});
        const auto place = dice.below(other->sharedSortList.size() + 1);
        const EntryIds ids{dice.pick({"sus", "stac", "pm", "legL__E__G", "leg"})};

        const struct
        {
            int weight;
            const char* name;
            std::function<void()> make;
            bool keepsSettings = true;
        } edits[] = {
            {1, "add an instrument", [&] { MapEdits::addInstrument(model, source, 0); }, false},
            {2, "add a child", [&] { MapEdits::addChildren(model, source, ids, other, place); }, false},
            {1, "replace a child", [&] { MapEdits::replaceChild(model, source, ids, instrument, child); }, false},
            {2, "remove a child", [&] { removeChild(*instrument, child); }, false},
            {2, "change a child", [&] { changeSettings(*child); }, false},
            {4, "move a child", [&] { MapEdits::moveChild(model, instrument, child, other, place); }},
            {1, "move a child away", [&] { MapEdits::moveChildToNewInstrument(model, instrument, child); }},
            {2, "duplicate a child", [&] { duplicate(*instrument, child); }},
            {1, "switch by another type", [&] { instrument->changeSwitchType(type); }},
            {1, "POLY", [&] { instrument->switchMode.set(QvArticulationSwitchMode::POLY); }},
            {1, "MONO", [&] { instrument->switchMode.set(QvArticulationSwitchMode::MONO); }},
            {1, "remap", [&] { model.remapWithMidiChannels(), model.remapWithSwitches(type); }},
            {1, "reopen", [&] { reopen(); }},
        };
        const auto& edit = dice.pickWeighted(edits);
        const auto before = listSettings();
        edit.make();
        test::announce(edit.name + (": " + listInstruments()));
        EXPECT_TRUE(!edit.keepsSettings || listSettings() == before);
    }

    void removeChild(QvInstrumentModel& instrument, const ChildPtr& child)
    {
        if (instrument.sharedSortList.size() > 1)
            Sampler::removeChild(model, instrument.shared_from_this(), child);
    }

    void duplicate(QvInstrumentModel& instrument, const ChildPtr& child)
    {
        if (asArticulation(*child) != nullptr)
            instrument.duplicateArticulation(std::static_pointer_cast<QvArticulationModel>(child));
        else
            instrument.duplicatePolyMapPreset(std::static_pointer_cast<QvPolyMapPresetModel>(child));
    }

    void changeSettings(QvSharedSort& child)
    {
        const auto change = [this](QvArticulationModel& articulation)
        {
            articulation.volume.set(static_cast<float>(-dice.below(9)));
            articulation.tempoSettings.autoTempo.set(dice.oneIn(2));
            articulation.mainOptions.releaseVolume.set(static_cast<float>(-dice.below(9)));
        };
        if (auto* articulation = asArticulation(child))
            return change(*articulation);
        for (const auto& member : static_cast<QvPolyMapPresetModel&>(child).articulations.snapshot())
            change(*member);
    }

    void reopen()
    {
        const auto before = listInstruments();
        model.deserialize(model.serialize());
        EXPECT_EQ(listInstruments(), before);
    }

    /// Returns the settings of all articulations, including those in presets. Equal settings are returned only once, so
    /// that the result stays the same when something is duplicated.
    std::set<std::string> listSettings() const
    {
        std::set<std::string> settings;
        const auto add = [&](const auto& articulation) { settings.insert(test::describeSettings(articulation)); };
        for (const auto& instrument : model.instruments.snapshot())
        {
            for (const auto& articulation : instrument->articulations.snapshot())
                add(*articulation);
            instrument->forEachPresetMember(add);
        }
        return settings;
    }

    /// Active articulations and presets are marked with a star.
    std::string listInstruments() const
    {
        std::string text;
        for (const auto& instrument : model.instruments.snapshot())
        {
            text += instrument->getSwitchTypeName() + " " + instrument->getSwitchModeName() + " [";
            for (const auto& child : instrument->sharedSortList.snapshot())
                text += " " + getTitle(*child) + ":" + std::to_string(getSwitchValue(*child).get()) +
                        (getActiveFlag(*child).get() ? "*" : "");
            text += " ] ";
        }
        return text;
    }

    void checkSwitches() const
    {
        for (const auto& instrument : model.instruments.snapshot())
        {
            const auto children = instrument->sharedSortList.snapshot();
            const auto values = listSwitchValues(children);
            EXPECT_TRUE(std::ranges::is_sorted(values, std::less_equal())) << "Two have the same switch.";
            const auto activeCount =
                std::ranges::count_if(children, [](const auto& child) { return getActiveFlag(*child).get(); });
            EXPECT_GE(activeCount, 1);
            EXPECT_TRUE(activeCount == 1 || instrument->switchMode.equals(QvArticulationSwitchMode::POLY));
        }
    }

    void listenToEachChild()
    {
        for (const auto& instrument : model.instruments.snapshot())
            for (const auto& child : instrument->sharedSortList.snapshot())
            {
                const int channel = instrument->midiChannel.get(), value = getSwitchValue(*child).get();
                // Wait before using the next switch. If two switches follow each other within 200 ms, both
                // articulations play.
                render(sampleRate / 2);
                send(instrument->switchType.equals(KEYSWITCH)   ? MidiMessage::noteOn(channel, value, 1.0f)
                     : instrument->switchType.equals(PC_SWITCH) ? MidiMessage::programChange(channel, value)
                                                                : MidiMessage::controllerEvent(channel, 70, value));
                if (instrument->switchType.equals(KEYSWITCH))
                    noteOff(value, channel);
                const auto id = getProperties(*child).libraryId.get();
                EXPECT_EQ(listHeard(play(60, channel)[0]), id == "pm" ? "pmloud" : id.substr(0, id.find("L__")));
            }
    }

    test::Dice dice{static_cast<unsigned>(GetParam())};
};

TEST_P(RandomEditsTest, KeepTheSettingsAndSwitchesOfAllArticulations)
{
    for (int left = test::readSetting("VESK_GESTURES", 60); left > 0 && !HasFailure(); --left)
    {
        editAnything();
        checkSwitches();
    }
    listenToEachChild();
    EXPECT_TRUE(reports.messages().empty());
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomEditsTest, testing::ValuesIn(test::listSeeds()),
                         testing::PrintToStringParamName());

} // namespace
