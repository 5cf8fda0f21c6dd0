#include "QvBackend/Instrument/testing/InstrumentRig.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using test::getActiveArticulations, test::getSwitchValues;

struct InstrumentSwitchingTest : testing::Test, test::InstrumentRig
{
    Instrument& instrument = addInstrument(3);
    const ElementList<Articulation>::Snapshot articulations = instrument.articulations.snapshot();
};

TEST_F(InstrumentSwitchingTest, SwitchModeNamesIgnoreCaseButSwitchTypeNamesDoNot)
{
    instrument.setSwitchTypeName("MIDI_SWITCH");
    EXPECT_EQ(instrument.switchType.get(), QvArticulationSwitchType::MIDI_SWITCH);
    instrument.setSwitchTypeName("cc_switch");
    EXPECT_EQ(instrument.getSwitchTypeName(), "KEYSWITCH");
    instrument.setSwitchModeName("poly");
    EXPECT_EQ(instrument.getSwitchModeName(), "POLY");
    instrument.setSwitchModeName("POLYPHONIC");
    EXPECT_EQ(instrument.getSwitchModeName(), "MONO");
}

TEST_F(InstrumentSwitchingTest, SettingTheSwitchTypeRenumbersArticulationsButNotPresets)
{
    auto& preset = addPreset(instrument, {4});
    instrument.switchType.set(QvArticulationSwitchType::CC_SWITCH);
    EXPECT_EQ(getSwitchValues(instrument), (std::vector{0, 42, 85, 99}));
    EXPECT_TRUE(preset.switchIsRange.get() && instrument.getCombinedSwitchBitmap().all());

    // The new values are set one after the other, and each of them sorts the list again. Afterwards, the order must be
    // the same as before.
    instrument.switchType.set(QvArticulationSwitchType::KEYSWITCH);
    EXPECT_TRUE(std::ranges::equal(instrument.articulations.snapshot(), articulations));
    EXPECT_EQ(instrument.getCombinedSwitchBitmap(), makeKeyRange(96, 99));

    auto& empty = addInstrument(0);
    empty.switchType.set(QvArticulationSwitchType::CC_SWITCH);
    EXPECT_TRUE(empty.addArticulation()->mainOptions.switchIsRange.get());
}

TEST_F(InstrumentSwitchingTest, ChangeSwitchTypeRenumbersArticulationsAndPresetsInTheirOrder)
{
    using enum QvArticulationSwitchType;
    auto& preset = addPreset(instrument, {4});
    preset.switchValue.set(97);
    articulations[1]->mainOptions.switchValue.set(98);
    const auto inOrder = instrument.sharedSortList.snapshot();
    ASSERT_EQ(inOrder[1].get(), &preset);
    instrument.ksshift.set(5);

    for (const auto& [type, values] : {std::pair{CC_SWITCH, std::vector{0, 32, 64, 96}},
                                       {PC_SWITCH, {0, 1, 2, 3}},
                                       {CC_SWITCH, {0, 32, 64, 96}},
                                       {KEYSWITCH, {96, 97, 98, 99}}})
    {
        instrument.changeSwitchType(type);
        EXPECT_EQ(getSwitchValues(instrument), values);
        EXPECT_TRUE(std::ranges::equal(instrument.sharedSortList.snapshot(), inOrder));
    }
    EXPECT_EQ(instrument.ksshift.get(), 0);
}

TEST_F(InstrumentSwitchingTest, NewArticulationsAndPresetsGetHalfOfAnExistingControllerRange)
{
    auto& preset = addPreset(instrument, {4});
    instrument.changeSwitchType(QvArticulationSwitchType::CC_SWITCH);
    instrument.addArticulation();
    EXPECT_EQ(getSwitchValues(instrument), (std::vector{0, 16, 32, 64, 96}));
    instrument.duplicateArticulation(instrument.articulations.at(3));
    EXPECT_EQ(getSwitchValues(instrument), (std::vector{0, 16, 32, 64, 80, 96}));
    instrument.duplicatePolyMapPreset(instrument.polyMapPresets.at(0));
    EXPECT_EQ(getSwitchValues(instrument), (std::vector{0, 16, 32, 64, 80, 96, 112}));
    EXPECT_EQ(preset.switchValue.get(), 96);

    instrument.changeSwitchType(QvArticulationSwitchType::CC_SWITCH);
    EXPECT_EQ(getSwitchValues(instrument), (std::vector{0, 18, 36, 54, 73, 91, 109}));
}

TEST_F(InstrumentSwitchingTest, KeySwitchesMoveOutOfAnEnlargedPlayingRange)
{
    int notifications = 0;
    const Subscription subscription(articulations[2]->mainOptions.switchValue, [&] { ++notifications; });
    instrument.decoupleKeyRanges();
    EXPECT_EQ(notifications, 0);

    instrument.keyRangeHigh.set(100);
    instrument.decoupleKeyRanges();
    EXPECT_EQ(notifications, 1);
    EXPECT_EQ(getSwitchValues(instrument), (std::vector{24, 25, 26}));
    EXPECT_EQ(instrument.getCombinedSwitchBitmap(), makeKeyRange(24, 26));
}

TEST_F(InstrumentSwitchingTest, KeyRangesDependOnTheActiveArticulationsAndBothTranspositions)
{
    auto& first = *articulations[0];
    first.keyRangeExclusions.set(KeySet().set(40));
    first.keyRangeLow.set(36);
    first.keyRangeHigh.set(47);
    first.transposition.set(2);
    instrument.transposition.set(-12);
    EXPECT_EQ(instrument.getUntransposedKeyRange(), makeKeyRange(34, 45).reset(38));
    EXPECT_EQ(instrument.getKeyRange(), makeKeyRange(46, 57).reset(50));
    EXPECT_EQ(instrument.getCombinedKeyRange(), makeKeyRange(42, 72));

    auto& preset = addPreset(instrument, {4});
    preset.articulations.at(0)->keyRangeHigh.set(70);
    preset.active.set(true);
    EXPECT_EQ(instrument.getKeyRange(), makeKeyRange(42, 82));
}

TEST_F(InstrumentSwitchingTest, InMonoModeAPresetDeactivatesEverythingElseButAnArticulationKeepsPresetsActive)
{
    auto& first = addPreset(instrument, {4, 5});
    auto& second = addPreset(instrument, {4});
    second.active.set(true);
    first.active.set(true);
    EXPECT_TRUE(getActiveArticulations(instrument).empty());
    EXPECT_FALSE(second.active.get());
    EXPECT_TRUE(first.articulations.at(0)->active.get() && first.articulations.at(1)->active.get());

    articulations[1]->active.set(true);
    EXPECT_TRUE(first.active.get());
}

TEST_F(InstrumentSwitchingTest, MonoModeKeepsTheFirstActiveArticulationAndIgnoresItsPolyMapZone)
{
    instrument.polyMapTrackingType.set(QvPolyMapTrackingType::VELOCITY);
    instrument.switchMode.set(QvArticulationSwitchMode::POLY);
    articulations[1]->active.set(true);
    articulations[2]->active.set(true);
    articulations[0]->active.set(false);
    EXPECT_EQ(articulations[1]->polyMapZoneRange.get().to, 63);

    instrument.switchMode.set(QvArticulationSwitchMode::MONO);
    EXPECT_EQ(getActiveArticulations(instrument), std::vector{1});
    instance.noteOn(50, 1, 127);
    EXPECT_TRUE(soundsOnly(listen(), {{2, 50}}));
}

TEST_F(InstrumentSwitchingTest, SwitchingToPolyModeReplacesAnActivePresetByTheNearestArticulation)
{
    auto& preset = addPreset(instrument, {4});
    articulations[0]->mainOptions.switchValue.set(90);
    for (const auto& [switchValue, nearest] : {std::pair{80, 0}, {95, 1}, {110, 2}})
    {
        instrument.switchMode.set(QvArticulationSwitchMode::MONO);
        preset.switchValue.set(switchValue);
        preset.active.set(true);
        instrument.switchMode.set(QvArticulationSwitchMode::POLY);
        EXPECT_FALSE(preset.active.get());
        EXPECT_EQ(getActiveArticulations(instrument), std::vector{nearest});
        EXPECT_TRUE(articulations[nearest]->selected.get() && articulations[nearest]->isInPolyMap.get());
    }
}

TEST_F(InstrumentSwitchingTest, SwitchingToMonoModeKeepsOnlyTheFirstActiveArticulationOrPreset)
{
    auto& preset = addPreset(instrument, {4});
    auto& other = addPreset(instrument, {5});
    const auto soundsOnlyInMono = [&](int voice)
    {
        instrument.switchMode.set(QvArticulationSwitchMode::MONO);
        instance.noteOn(50);
        const bool sounds = soundsOnly(listen(), {{voice, 50}});
        instance.noteOff(50);
        instrument.switchMode.set(QvArticulationSwitchMode::POLY);
        return sounds;
    };
    instrument.switchMode.set(QvArticulationSwitchMode::POLY);
    preset.active.set(true);
    EXPECT_TRUE(soundsOnlyInMono(1));

    articulations[0]->active.set(false);
    preset.active.set(true);
    other.active.set(true);
    EXPECT_TRUE(soundsOnlyInMono(4));
}

TEST_F(InstrumentSwitchingTest, SwitchingToPolyModeKeepsAnActivePresetIfThereAreNoArticulations)
{
    auto& presetsOnly = addInstrument(0);
    auto& preset = addPreset(presetsOnly, {4});
    articulations[0]->active.set(false);
    preset.active.set(true);
    instance.noteOn(50);
    for (const auto mode : {QvArticulationSwitchMode::POLY, QvArticulationSwitchMode::MONO})
    {
        presetsOnly.switchMode.set(mode);
        EXPECT_TRUE(soundsOnly(listen(), {{4, 50}}));
    }
}

TEST_F(InstrumentSwitchingTest, ThePolyMapIsNotUpdatedWhileAnInstrumentIsLoading)
{
    instrument.initLock = true;
    instrument.switchMode.set(QvArticulationSwitchMode::POLY);
    EXPECT_FALSE(articulations[0]->isInPolyMap.get());
    instrument.initLock = false;
    instrument.updatePolyMap();
    EXPECT_TRUE(articulations[0]->isInPolyMap.get());
}

} // namespace
} // namespace Sampler
