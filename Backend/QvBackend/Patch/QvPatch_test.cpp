// Tests the settings that the engine can change without loading the patch again. Each setting is changed once before
// the patch is loaded, and once afterwards.

#include "QvBackend/testing/PatchRig.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Sampler;
using test::PatchRig;

namespace
{

constexpr const char* player = Engine::sfzPlayerName;
constexpr const char* tone = "<region> sample=400.wav";

double gain(double decibels)
{
    return std::pow(10.0, decibels / 20);
}

struct Setting
{
    const char* name;
    void (*change)(QvPatch&);
    double level;
    double frequency = 400;
    int output = 0;
    int midiChannel = 1;
};

const Setting settings[] = {
    {"nothing", [](QvPatch&) {}, 1},
    {"inactive", [](QvPatch& p) { p.setArticulationActiveExt(false); }, 0},
    {"instrument mute", [](QvPatch& p) { p.setInstrumentMuteExt(true); }, 0},
    {"muted by solo", [](QvPatch& p) { p.setMicPositionMutedBySoloExt(true); }, 0},
    {"one of two mutes lifted", [](QvPatch& p) { p.setInstrumentMutedBySoloExt(true), p.setMicPositionMuteExt(false); },
     0},
    {"louder", [](QvPatch& p) { p.setInstrumentVolumeExt(9), p.setArticulationVolumeExt(-3); }, gain(6)},
    {"softer", [](QvPatch& p) { p.setMicPositionVolumeExt(-18); }, gain(-10)},
    {"far too soft", [](QvPatch& p) { p.setMicPositionVolumeExt(-1000); }, 0},
    {"balance", [](QvPatch& p) { p.setMicPositionBalanceExt(100); }, 0},
    {"tune", [](QvPatch& p) { p.setMasterTuneExt(462); }, 1, 420},
    {"volume range", [](QvPatch& p) { p.setArticulationVolumeRangeExt(0.25f); }, gain(-20)},
    {"output", [](QvPatch& p) { p.setMicPositionOutputBusIndexExt(2); }, 1, 400, 4},
    {"output that doesn't exist", [](QvPatch& p) { p.setMicPositionOutputBusIndexExt(99); }, 1},
    {"channel", [](QvPatch& p) { p.setInstrumentMIDIChannelExt(5); }, 1, 400, 0, 5},
    {"omni", [](QvPatch& p) { p.setInstrumentOmniModeExt(true); }, 1, 400, 0, 5},
    {"omni off again", [](QvPatch& p) { p.setInstrumentOmniModeExt(true), p.setInstrumentOmniModeExt(false); }, 0, 400,
     0, 5},
    {"variation", [](QvPatch& p) { p.setVariationCCValueFromMidiEvent(64, 0); }, 1, 600},
    {"poly map", [](QvPatch& p) { p.setIsInPolyMapExt(true), p.setPolyMapZoneRange({.from = 0, .to = 126}); }, 0},
    {"negative time", [](QvPatch& p) { p.setArticulationResetAfterMSExt(-5); }, 1},
};

struct LiveSettings : testing::Test, PatchRig
{
};

} // namespace

TEST(LiveSetting, IsHeardWhetherItIsMadeBeforeOrAfterTheDeployment)
{
    PatchRig rig;
    for (const Setting& setting : settings)
    {
        for (const bool isLive : {false, true})
        {
            SCOPED_TRACE(testing::Message() << setting.name << (isLive ? ", live" : ""));
            const auto patch = rig.addPatch("<region> sample=400.wav on_hicc4=63 <region> sample=600.wav on_locc4=64");
            const Subscription redeploys(patch->redeployed, [](auto) { ADD_FAILURE() << "redeployed"; });
            if (isLive)
                patch->deploy();
            setting.change(*patch);
            patch->deploy();

            rig.controller(11, 0, setting.midiChannel);
            rig.noteOn(60, 127, setting.midiChannel);
            rig.listen(0.05);
            EXPECT_NEAR(PatchRig::levelOf(rig.listen(0.1, setting.output), setting.frequency), setting.level, 0.01);
            rig.container.removePatch(patch);
        }
    }
}

TEST_F(LiveSettings, VoiceLimitsAndStateBitsReachTheEngine)
{
    const auto patch = addPatch(tone);
    patch->deploy();
    patch->setArticulationSoftVoiceLimitExt(12);
    patch->setArticulationSoftVoiceFadeOutTimeExt(250);
    EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchSoftVoiceLimit(player, 0), 12u);
    EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchHardVoiceLimit(player, 0), 24u);
    EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchSoftVoiceFadeOutTime(player, 0), 0.25);

    const std::pair<void (QvPatch::*)(bool), std::uint32_t> steps[] = {
        {&QvPatch::setArticulationNewNoteResetsExt, 0x4},
        {&QvPatch::setArticulationRandomRoundRobinExt, 0xC},
        {&QvPatch::setArticulationSyllableRoundRobinExt, 0x1C},
        {&QvPatch::setArticulationAutoSustainExt, 0x3C},
        {&QvPatch::setArticulationAutoSustainMuteExt, 0x1C}};
    for (const auto& [setter, state] : steps)
    {
        ((*patch).*setter)(true);
        EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchState(player, 0), state);
    }
}

TEST_F(LiveSettings, AHeldNoteKeepsItsPolyMapZoneAfterThePatchHasLeftThePolyMap)
{
    const auto patch = addPatch(tone);
    patch->deploy();
    patch->setPolyMapZoneRange(
        {QvPolyMapPerformanceMode::XFADE, QvPolyMapTrackingType::CC, 64, 127, 90, 30, 127, false});
    patch->setIsInPolyMapExt(true);
    const auto levelAt = [&](int position)
    {
        controller(20, position);
        listen(0.05);
        return levelOf(listen(0.1), 400);
    };

    noteOn();
    EXPECT_EQ(levelAt(0), 0);
    EXPECT_NEAR(levelAt(90), 1, 0.01);
    patch->setIsInPolyMapExt(false);
    EXPECT_NEAR(levelAt(60), gain(-3), 0.01);
}

TEST_F(LiveSettings, DisablingTheSustainPedalOnlyReleasesTheNotesOfThatPatch)
{
    const auto patch = addPatch(tone), other = addPatch("<region> sample=600.wav"), absent = addPatch(tone);
    patch->setInstrumentMIDIChannelExt(-1);
    patch->setArticulationADHSRFilterReleaseExt(1);
    patch->deploy();
    other->deploy();
    controller(64, 127);
    noteOn();
    noteOff();
    EXPECT_GT(levelOf(listen(0.1), 400), 0.9);

    patch->setArticulationSustainPedalEnabledExt(false);
    absent->setArticulationSustainPedalEnabledExt(false);
    listen(0.05);
    const auto heard = listen(0.1);
    EXPECT_LT(levelOf(heard, 400), 0.01);
    EXPECT_GT(levelOf(heard, 600), 0.99);
}

TEST_F(LiveSettings, ConSordinoIsHeardAtTheMicrophonesOutputAndLeavesNoBusBehind)
{
    const auto patch = addPatch("<region> sample=200.wav <region> sample=4000.wav");
    const auto band = patch->addConSordinoBand();
    band->frequency.set(4000);
    band->qFactor.set(2);
    band->gain.set(-12);
    // Add more bands than the equaliser supports. They also have a Q factor of 0, which it doesn't accept. The patch
    // must still play, and these bands must not change its sound.
    for (int i = 0; i < 12; ++i)
        patch->addConSordinoBand();
    patch->setMicPositionOutputBusIndexExt(1);
    patch->setArticulationConSordinoExt(true);
    patch->deploy();

    // This note keeps playing during all the changes below.
    noteOn();
    const auto expectHeard = [&](int output, double high)
    {
        listen(0.05);
        const auto all = engine.render(rate / 10);
        EXPECT_NEAR(levelOf(all[output], 200), 1, 0.02);
        EXPECT_NEAR(levelOf(all[output], 4000), high, 0.02);
        EXPECT_EQ(test::peak(all[0]), 0);
    };
    expectHeard(2, gain(-12));
    patch->setMicPositionOutputBusIndexExt(2);
    expectHeard(4, gain(-12));

    band->gain.set(-6);
    patch->redeploy();
    listen(0.1);
    EXPECT_NEAR(levelOf(listen(0.1, 4), 4000), gain(-6), 0.02);
    EXPECT_EQ(engine.getConSordinoBusName(1), "");

    patch->setArticulationConSordinoExt(false);
    EXPECT_EQ(engine.getConSordinoBusName(0), "");
    expectHeard(4, 1);

    patch->setArticulationConSordinoExt(true);
    engine.stop();
    container.removePatch(patch);
    EXPECT_FALSE(engine.isRunning());
    EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchCount(player), 0u);
    EXPECT_NO_THROW(engine.addBus("csb0", true)) << "the name is still taken";
}
