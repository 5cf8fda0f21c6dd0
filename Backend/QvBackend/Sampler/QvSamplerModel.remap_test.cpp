#include "QvBackend/Sampler/QvSamplerModel.h"

#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Patch/QvPatchContainer.h"
#include "QvBackend/Sampler/Document/testing/ArticulationSettings.h"
#include "QvBackend/Sampler/Loading/testing/LoadingFixture.h"
#include "QvBackend/testing/TestInstance.h"
#include "QvBackend/testing/ToneInstruments.h"
#include "support/Measure.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using Texts = std::vector<std::string>;

struct RemapTest : testing::Test, test::ToneInstruments, test::TestInstance
{
    void addTwoInstruments()
    {
        addTo(model, "A", {{"sus", 100}, {"stac", 200}}, {{"pm", 300}});
        addTo(model, "B", {{"sus", 400}, {"stac", 500}}, {{"pm", 600}});
    }

    /// Channel and title of each instrument.
    Texts listing() const
    {
        Texts lines;
        for (const auto& instrument : model.instruments.snapshot())
            lines.push_back(std::to_string(instrument->midiChannel.get()) + " " + instrument->title.get());
        return lines;
    }

    void expectOnly(double frequency, int channel)
    {
        const auto left = play(60, channel)[0];
        for (double candidate = 100; candidate <= 600; candidate += 100)
            EXPECT_EQ(test::amplitudeAt(left, candidate, sampleRate) > 0.05, candidate == frequency)
                << candidate << " Hz on channel " << channel;
    }
};

TEST_F(RemapTest, SplittingInstrumentsGivesEachArticulationAndPresetItsOwnMidiChannel)
{
    addTwoInstruments();
    const auto stillHeld = model.instruments.at(0);
    model.remapWithMidiChannels();

    EXPECT_EQ(listing(), (Texts{"1 A - sus", "2 A - stac", "3 A - pm", "4 B - sus", "5 B - stac", "6 B - pm"}));
    EXPECT_EQ(model.getSelectedEntry(), (QvSamplerModel::Selection{5, 0, true}));
    EXPECT_EQ(model.getPatches().snapshot().size(), 6u);
    EXPECT_EQ(model.micPositionRemotes.size(), 1u);
    for (int channel = 1; channel <= 6; ++channel)
    {
        EXPECT_EQ(model.instruments.at(channel - 1)->getSwitchTypeName(), "MIDI_SWITCH");
        expectOnly(100.0 * channel, channel);
    }
}

TEST_F(RemapTest, JoiningMergesInstrumentsWithTheSameIdAndGivesEachChildAKeySwitch)
{
    addTwoInstruments();
    model.remapWithMidiChannels();
    model.remapWithSwitches(QvArticulationSwitchType::KEYSWITCH);

    EXPECT_EQ(listing(), (Texts{"1 A", "2 B"}));
    EXPECT_EQ(model.getSelectedEntry(), (QvSamplerModel::Selection{1, 0, false}));
    for (const int channel : {1, 2})
        for (int child = 0; child < 3; ++child)
        {
            play(24 + child, channel);
            expectOnly(300.0 * (channel - 1) + 100.0 * (child + 1), channel);
        }
}

TEST_F(RemapTest, JoiningRemovesOnlyTheTitleSuffixThatSplittingHasAppended)
{
    addTwoInstruments();
    model.getLibraryModel().reset();
    const auto listed = model.getLibraryModel().addSeries()->addCollection()->addInstrument();
    listed->id.set("A");
    listed->title.set("Strings - sus");
    for (const int splitCount : {0, 1, 2})
    {
        model.instruments.at(0)->title.set("Strings - sus");
        model.instruments.at(1)->title.set("Strings - Violins");
        for (int split = 0; split < splitCount; ++split)
            model.remapWithMidiChannels();
        model.remapWithSwitches(QvArticulationSwitchType::KEYSWITCH);
        EXPECT_EQ(listing(), (Texts{"1 Strings - sus", "2 Strings - Violins"})) << splitCount;
    }
}

TEST_F(RemapTest, JoiningGivesPresetsAndArticulationsDifferentProgramNumbers)
{
    addTo(model, "A", {{"sus"}}, {{"pm"}});
    addTo(model, "A", {{"stac", 200}});
    model.remapWithMidiChannels();
    model.remapWithSwitches(QvArticulationSwitchType::PC_SWITCH);

    ASSERT_EQ(model.instruments.size(), 1u);
    const auto joined = model.instruments.at(0);
    EXPECT_EQ(joined->getCombinedSwitchBitmap().count(), 3u);
    joined->articulations.at(1)->select();
    expectOnly(200, 1);
}

TEST_F(RemapTest, SplittingWrapsAfterSixteenChannelsAndJoiningAfterFifteen)
{
    for (int index = 1; index <= 17; ++index)
    {
        const auto instrument = model.addInstrument();
        instrument->sortIndex.set(index);
        instrument->midiChannel.set(16);
        instrument->id.set(std::to_string(index));
        instrument->title.set(std::to_string(index));
        instrument->addArticulation()->title.set("x");
    }
    const auto firstThree = [&]
    {
        auto lines = listing();
        lines.resize(3);
        return lines;
    };

    model.remapWithMidiChannels();
    EXPECT_EQ(firstThree(), (Texts{"1 1 - x", "1 17 - x", "2 2 - x"}));
    model.remapWithSwitches(QvArticulationSwitchType::CC_SWITCH);
    EXPECT_EQ(firstThree()[1], "1 15");
}

TEST_F(RemapTest, WhileTheListIsRebuiltMidiIsBlockedAndInstrumentsCountAsLoaded)
{
    addTwoInstruments();
    int removals = 0;
    const Subscription listener(model.instruments.removed,
                                [&](std::size_t)
                                {
                                    ++removals;
                                    EXPECT_TRUE(model.remapping && model.getMidiMutex().isHeldByThisThread());
                                    EXPECT_TRUE(model.isInstrumentLoaded("A"));
                                });
    model.remapWithMidiChannels();
    EXPECT_EQ(removals, 2);
}

TEST_F(RemapTest, WhileFilesAreLoadedMidiIsNotBlockedAndOldInstrumentsAreSilent)
{
    addTwoInstruments();
    std::vector<Subscription> deployments;
    const auto onDeployed = [&](const std::shared_ptr<Patch>&)
    {
        ASSERT_FALSE(model.getMidiMutex().isHeldByThisThread());
        EXPECT_LT(test::amplitudeAt(play(60, 2)[0], 400, sampleRate), 0.05);
    };
    const Subscription additions(model.getPatches().patchAdded, [&](const std::shared_ptr<QvPatch>& patch)
                                 { deployments.emplace_back(patch->deployed, onDeployed); });
    model.remapWithMidiChannels();
    EXPECT_EQ(deployments.size(), 6u);
}

TEST_F(RemapTest, RemappingASoloedInstrumentUnmutesTheOthers)
{
    addTwoInstruments();
    model.instruments.at(1)->solo.set(true);
    model.remapWithMidiChannels();
    expectOnly(100, 1);
}

TEST_F(RemapTest, IfAFileIsMissingTheOtherArticulationsStillPlay)
{
    addTwoInstruments();
    std::filesystem::remove(getPatchPath("A", "sus"));

    EXPECT_ANY_THROW(model.remapWithMidiChannels());
    EXPECT_FALSE(model.remapping);
    EXPECT_EQ(model.instruments.size(), 6u);
    expectOnly(500, 5);
}

using LoadedRemapTest = test::LoadingFixture;

TEST_F(LoadedRemapTest, SplittingAndJoiningKeepTheSoundOfEachChildAtBothMicPositions)
{
    const auto instrument = load().instrument;
    const auto soundOf = [&](int channel)
    {
        const auto outputs = play(60, channel);
        return listHeard(outputs[0]) + "|" + listHeard(outputs[1]);
    };
    const auto legatoOf = [](const QvInstrumentModel& each)
    {
        std::string flags;
        for (const auto& articulation : each.articulations.snapshot())
            flags += articulation->legatoOptions.legato.get() ? "x" : ".";
        return flags;
    };
    ASSERT_EQ(legatoOf(*instrument), "..x.");
    const Texts sounds{"sus|sus", "stac|stac", "leg|leg", "leg|leg", "pmloud|pmloud"};

    model.remapWithMidiChannels();
    for (int child = 0; child < 5; ++child)
        EXPECT_EQ(soundOf(1 + child), sounds[child]);

    model.remapWithSwitches(QvArticulationSwitchType::KEYSWITCH);
    EXPECT_EQ(legatoOf(*model.instruments.at(0)), "..x.");
    for (int child = 0; child < 5; ++child)
    {
        play(24 + child);
        EXPECT_EQ(soundOf(1), sounds[child]);
    }
    EXPECT_TRUE(reports.messages().empty());
}

TEST_F(LoadedRemapTest, ChangingTheSwitchTypeKeepsTheOrderOfArticulationsAndPresets)
{
    using enum QvArticulationSwitchType;
    load();
    for (const auto& [type, children] : {std::pair{CC_SWITCH, "sus:0 stac:25 pm:51 legL__E__G:76 leg:102"},
                                         {CC_SWITCH, "sus:0 stac:25 pm:51 legL__E__G:76 leg:102"},
                                         {PC_SWITCH, "sus:0 stac:1 pm:2 legL__E__G:3 leg:4"},
                                         {KEYSWITCH, "sus:24 stac:25 pm:26 legL__E__G:27 leg:28"}})
    {
        model.remapWithSwitches(type);
        EXPECT_EQ(listChildren(*model.instruments.at(0)), children);
    }
}

TEST_F(LoadedRemapTest, SplittingAndJoiningKeepTheSettingsOfTheUser)
{
    const auto instrument = load().instrument;
    const auto describeAll = [&]
    {
        Texts texts;
        for (const auto& each : model.instruments.snapshot())
        {
            for (const auto& articulation : each->articulations.snapshot())
                texts.push_back(test::describeSettings(*articulation));
            EXPECT_EQ(each->micPositions.at(1)->outputBusIndex.get(), 2);
            EXPECT_TRUE(each->arrangerLeadVoiceState.get());
            EXPECT_EQ(each->instantChord.get(), 6);
            EXPECT_EQ(each->tempoIndex.get(), 4);
            EXPECT_EQ(each->tempoModeCC.get(), 50);
        }
        return texts;
    };
    test::changeSettings(*instrument->articulations.at(1));
    instrument->micPositions.at(1)->outputBusIndex.set(2);
    instrument->arrangerLeadVoiceState.set(true);
    instrument->instantChord.set(6);
    instrument->tempoIndex.set(4);
    instrument->tempoModeCC.set(50);
    const auto before = describeAll();

    model.remapWithMidiChannels();
    EXPECT_EQ(describeAll(), before);
    model.remapWithSwitches(QvArticulationSwitchType::KEYSWITCH);
    EXPECT_EQ(describeAll(), before);
}

} // namespace
} // namespace Sampler
