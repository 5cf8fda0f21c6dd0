// Poly maps and key switches under a held note.

#include "QvBackend/Instrument/testing/InstrumentRig.h"
#include "support/Measure.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

struct LegatoTransitionTest : testing::Test, test::InstrumentRig
{
    void layOutPolyMap(QvPolyMapTrackingType tracking)
    {
        instrument.switchMode.set(QvArticulationSwitchMode::POLY);
        instrument.polyMapTrackingType.set(tracking);
        for (const auto& articulation : instrument.articulations.snapshot())
            articulation->active.set(true);
    }

    /// Goes on from the held note 50 to 52: first the transition is heard alone, then the new voice, and no gap.
    void expectTransitionTo(int voice, int velocity = 127)
    {
        instance.noteOn(52, 1, velocity);
        EXPECT_GT(getQuietestLevel(instance.render(4800)), 0.1);
        EXPECT_TRUE(soundsOnly(instance.render(4800), {{transitionVoice, 52}}));
        EXPECT_GT(getQuietestLevel(instance.render(9600)), 0.1);
        EXPECT_TRUE(soundsOnly(listen(), {{voice, 52}}));

        instance.noteOff(50);
        instance.noteOff(52);
        EXPECT_TRUE(soundsOnly(listen(), {}));
    }

    static double getQuietestLevel(const test::Outputs& outputs)
    {
        constexpr std::size_t window = 256;
        double quietest = 1.0;
        for (std::size_t start = 0; start < outputs[0].size(); start += window)
            quietest = std::min(quietest, test::rms(test::Signal(outputs[0]).subspan(start, window)));
        return quietest;
    }

    void makeAllLegato(const ElementList<Articulation>& articulations)
    {
        for (const auto& articulation : articulations.snapshot())
            makeLegato(instrument, *articulation);
    }

    Instrument& instrument = addInstrument(3);
};

TEST_F(LegatoTransitionTest, VelocityPicksAMemberOfThePolyMap)
{
    layOutPolyMap(QvPolyMapTrackingType::VELOCITY);
    sendController(20, 50);
    for (const auto& [velocity, voice] : {std::pair{41, 1}, {42, 2}, {84, 2}, {85, 3}})
    {
        instance.noteOn(50, 1, velocity);
        EXPECT_TRUE(soundsOnly(listen(), {{voice, 50}})) << velocity;
        instance.noteOff(50);
    }

    // The controller has kept its place meanwhile.
    instrument.polyMapTrackingType.set(QvPolyMapTrackingType::CC);
    EXPECT_EQ(instrument.polyMapPerformanceValue.get(), 50 * 128);
    instance.noteOn(50);
    EXPECT_TRUE(soundsOnly(listen(), {{2, 50}}));
}

TEST_F(LegatoTransitionTest, TheControllerCrossfadesThePolyMapWithoutAGap)
{
    layOutPolyMap(QvPolyMapTrackingType::CC);
    instrument.polyMapPerformanceMode.set(QvPolyMapPerformanceMode::XFADE);
    sendController(20, 0);
    instance.noteOn(50);
    const auto start = listen();
    EXPECT_TRUE(soundsOnly(start, {{1, 50}}));

    for (int value = 1; value <= 127; ++value)
    {
        sendController(20, value);
        EXPECT_GT(getQuietestLevel(instance.render(1)), 0.65 * test::rms(start[0])) << value;
    }
    EXPECT_TRUE(soundsOnly(listen(), {{3, 50}}));
}

TEST_F(LegatoTransitionTest, AHeldNoteGoesOnAcrossKeySwitches)
{
    makeAllLegato(instrument.articulations);
    for (const int changesOfMind : {0, 1})
    {
        pressAndRelease(96);
        instance.noteOn(50);
        listen();
        if (changesOfMind > 0)
            pressAndRelease(98);
        pressAndRelease(97);
        expectTransitionTo(2);
    }
}

TEST_F(LegatoTransitionTest, AHeldNoteGoesOnIntoAPreset)
{
    auto& preset = addPreset(instrument, {4, 5});
    makeAllLegato(instrument.articulations);
    makeAllLegato(preset.articulations);
    instance.noteOn(50);
    listen();
    pressAndRelease(99);
    expectTransitionTo(5);
}

TEST_F(LegatoTransitionTest, AHeldNoteGoesOnInAnotherVelocityZone)
{
    makeAllLegato(instrument.articulations);
    layOutPolyMap(QvPolyMapTrackingType::VELOCITY);
    instance.noteOn(50, 1, 41);
    listen();
    expectTransitionTo(2, 42);
}

TEST_F(LegatoTransitionTest, AHeldNoteGoesOnInAnotherZoneOfAPreset)
{
    makeAllLegato(addPreset(instrument, {4, 5}).articulations);
    pressAndRelease(99);
    instance.noteOn(50, 1, 64);
    listen();
    expectTransitionTo(4, 63);
}

TEST_F(LegatoTransitionTest, AControllerMoveIsMeasuredFromTheLastNote)
{
    makeAllLegato(instrument.articulations);
    layOutPolyMap(QvPolyMapTrackingType::CC);
    // Of the same velocity as the next one, and in another zone.
    sendController(20, 100);
    instance.noteOn(60);
    instance.noteOff(60);
    sendController(20, 5);
    instance.noteOn(50);
    listen();
    sendController(20, 70);
    sendController(20, 100);
    expectTransitionTo(3);
}

TEST_F(LegatoTransitionTest, PressingTheKeyOfAnActivePresetAgainDisturbsNothing)
{
    makeAllLegato(addPreset(instrument, {4, 5}).articulations);
    makeAllLegato(instrument.articulations);
    pressAndRelease(99);
    pressAndRelease(96);
    instance.noteOn(50);
    listen();

    pressAndRelease(99);
    EXPECT_GT(getQuietestLevel(instance.render(4800)), 0.1);
    instance.noteOff(50);
    EXPECT_TRUE(soundsOnly(listen(), {}));
    EXPECT_TRUE(instance.reports.messages().empty());
}

} // namespace
} // namespace Sampler
