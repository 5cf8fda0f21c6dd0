// Tests what happens to the sound of a patch if its settings, its SFZ text or its bus change while it is playing. Also
// tests the voice limits, and the output level that the patch reports.
#include "sfz/velmo_sfz_voice_list.h"
#include "streaming/velmo_audio_file_table.h"
#include "testing/CountingMemory.h"
#include "testing/TestMixer.h"
#include "testing/TestPlayer.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace test;

namespace
{

// A constant signal of 1 is played. If two successive frames differ by more than these limits, there is a click. The
// first limit is for changes of the volume, which take 10 ms. The second limit is for voices that fade out within 5 ms.
constexpr double glidingStep = 1.0 / 400;
constexpr double quickFadeStep = 1.0 / 200;

/// Returns an SFZ text that starts a hundred silent voices for each note.
std::string silentLayers(const std::string& opcodes = "")
{
    std::string text = "<group> sample=one.wav volume=-144 pitch_keytrack=0 " + opcodes;
    for (int layer = 0; layer < 100; ++layer)
        text += " <region>";
    return text;
}

class SfzPatchMix : public testing::Test
{
protected:
    SfzPatchMix()
    {
        player.addConstant("one.wav", 1);
        player.load("<region> sample=one.wav key=60 <region> sample=one.wav lokey=61 volume=-144 pitch_keytrack=0");
        player.send(noteOn(60));
        last = player.renderBlock();
    }

    /// Renders 32 ms. Expects that both sides reach the new levels in this time, without a jump.
    void expectGlideTo(double left, double right, double largest = glidingStep)
    {
        Recording next = player.render(0.032);
        next.left.insert(next.left.begin(), last.left.back());
        next.right.insert(next.right.begin(), last.right.back());
        last = next;
        EXPECT_NEAR(last.left.back(), left, 1e-3);
        EXPECT_NEAR(last.right.back(), right, 1e-3);
        EXPECT_LT(std::max(largestStep(last.left), largestStep(last.right)), largest);
    }

    double level()
    {
        double value = -1;
        require(velmo_mixer_sfz_player_generator_get_patch_amplitude_envelope(player, "x", 0, &value));
        return value;
    }

    TestPlayer player;
    Recording last;
};

} // namespace

TEST_F(SfzPatchMix, VolumePanAndMuteActLiveWithoutAClick)
{
    require(velmo_mixer_sfz_player_generator_set_patch_volume(player, "x", 0, -6.0206));
    expectGlideTo(0.5, 0.5);
    require(velmo_mixer_sfz_player_generator_set_patch_pan(player, "x", 0, 50));
    expectGlideTo(0.25, 0.5);
    player.setState(0, velmo_sfz_patch_muted);
    expectGlideTo(0, 0);
    EXPECT_EQ(player.voices(), 1u);
    player.setState(0, 0);
    expectGlideTo(0.25, 0.5);
    player.send(controller(10, 0));
    expectGlideTo(0.25, 0);
}

TEST_F(SfzPatchMix, DynamicsExpansionIsLinearInDecibelsOverItsController)
{
    require(velmo_mixer_sfz_player_generator_set_patch_dynamics_expansion(player, "x", 0, -25.4));
    expectGlideTo(1, 1);
    player.send(controller(11, 27));
    expectGlideTo(0.1, 0.1);
    require(velmo_sfz_player_generator_set_patch_dynamics_expansion_controller(player, "x", 0, 2));
    expectGlideTo(0.0537, 0.0537);
    require(velmo_sfz_player_generator_set_patch_dynamics_expansion_controller(player, "x", 0, -1));
    expectGlideTo(1, 1);
}

TEST_F(SfzPatchMix, TheSoftLimitFadesTheOldestVoiceAndTheHardLimitFadesItFaster)
{
    require(velmo_sfz_player_generator_set_patch_soft_voice_limit(player, "x", 0, 2));
    require(velmo_sfz_player_generator_set_patch_hard_voice_limit(player, "x", 0, 3));
    require(velmo_mixer_sfz_player_generator_set_patch_soft_voice_fade_out_time(player, "x", 0, 0.128));
    player.send(noteOn(61));
    expectGlideTo(1, 1);
    player.send(noteOn(62));
    expectGlideTo(0.75, 0.75);
    player.send(noteOn(63));
    expectGlideTo(0, 0, quickFadeStep);
    player.render(0.13);
    EXPECT_EQ(player.voices(), 2u);
}

TEST_F(SfzPatchMix, ARepeatedLegatoKeyFadesOverTheConfiguredTime)
{
    require(velmo_mixer_sfz_player_generator_set_patch_legato_same_note_release_time(player, "x", 0, 0.064));
    player.send(noteOn(60, 1));
    expectGlideTo(0.5, 0.5);
}

TEST_F(SfzPatchMix, AVoiceOutlivesAnOverrideAndTheRemovalOfItsFile)
{
    player.addConstant("two.wav", 2);
    player.overridePatch(0, "<region> sample=two.wav key=62 pitch_keytrack=0");
    require(velmo_mixer_remove_unreferenced_audio_files(player));
    EXPECT_EQ(player.render(0.5).left.back(), 1);

    player.send(noteOff(60));
    EXPECT_EQ(player.settle(), 0);
    require(velmo_mixer_remove_unreferenced_audio_files(player));
    EXPECT_EQ(velmo_mixer_get_audio_file_count(player), 1u);
    player.send(noteOn(62));
    EXPECT_EQ(player.settle(), 2);
}

TEST_F(SfzPatchMix, ReportsItsOutputLevel)
{
    EXPECT_EQ(level(), 1);
    require(velmo_mixer_sfz_player_generator_set_patch_volume(player, "x", 0, -20));
    player.render(0.3);
    EXPECT_NEAR(level(), 0.1, 1e-6);
    player.setState(0, velmo_sfz_patch_muted);
    player.settle();
    EXPECT_EQ(level(), 0);
    player.setState(0, 0);
    player.settle();
    player.send(noteOff(60));
    player.settle();
    EXPECT_EQ(level(), 0);

    require(velmo_sfz_player_generator_set_patch(player, "x", (player.folder / "1.sfz").c_str(), 0, nullptr, nullptr,
                                                 nullptr, 0, 0));
    double unknown = 0;
    EXPECT_EQ(velmo_mixer_sfz_player_generator_get_patch_amplitude_envelope(player, "x", 1, &unknown),
              velmo_error_forbidden);
}

TEST_F(SfzPatchMix, PatchesPlayIntoTheirBusesUntilThoseAreRemoved)
{
    player.stop();
    for (const char* bus : {"first", "gone", "last"})
        require(velmo_add_bus(player, bus, true));
    player.load("<region> sample=one.wav");
    player.load("<region> sample=one.wav");
    require(velmo_sfz_player_generator_set_patch_destination_bus(player, "x", 0, "gone"));
    require(velmo_sfz_player_generator_set_patch_destination_bus(player, "x", 1, "first"));
    require(velmo_sfz_player_generator_set_patch_destination_bus(player, "x", 2, "last"));
    player.start();
    player.send(noteOn(60));
    for (const char* bus : {"first", "gone", "last"})
        EXPECT_EQ(player.renderBlock(bus).left.back(), 1) << bus;
    EXPECT_EQ(player.renderBlock("main").left.back(), 0);

    player.stop();
    require(velmo_remove_bus(player, "gone"));
    require(velmo_add_bus(player, "new", true));
    player.start();
    player.send(noteOn(60));
    for (const char* bus : {"first", "last", "main"})
        EXPECT_EQ(player.renderBlock(bus).left.back(), 1) << bus;
}

TEST_F(SfzPatchMix, WhenAllVoicesAreInUseThePatchWithTheMostVoicesLosesOne)
{
    const uint32_t busy = player.load(silentLayers());
    for (uint8_t key = 0; key < 100; ++key)
        player.sendTo(busy, noteOn(key));
    for (const uint16_t frame : {1, 2})
        player.sendTo(player.load("<region> sample=one.wav"), noteOn(60), frame);

    EXPECT_NEAR(player.renderBlock().left.back(), 3, 1e-3);
    EXPECT_LE(player.voices(), velmo_sfz_voice_capacity);
    EXPECT_GT(player.voices(), 7000u);
}

TEST_F(SfzPatchMix, WhenAllVoicesAreInUseHeldNotesAreStolenLast)
{
    player.overridePatch(0, silentLayers("loop_mode=one_shot"));
    for (int strike = 0; strike < 100; ++strike)
    {
        player.send(noteOn(61));
        player.send(noteOff(61));
    }
    EXPECT_NEAR(player.renderBlock().left.back(), 1, 1e-3);
}

TEST(SfzPatchTune, RetunesSoundingVoicesWithoutAJump)
{
    TestPlayer player;
    player.addSample("a.wav", sine({.frequency = 440}));
    player.load("<region> sample=a.wav");
    player.send(noteOn(60));
    const float before = player.renderBlock().left.back();
    require(velmo_mixer_sfz_player_generator_set_patch_tune(player, "x", 0, -32));
    const Recording after = player.render(0.2);
    EXPECT_NEAR(cents(pitch(after.left, 48000), 440), -32, 0.1);
    EXPECT_NEAR(after.left.front(), before, 0.03);
}

TEST(SfzPlayerMemory, AFailedCreationLeaksNoMemory)
{
    const auto addGenerator = [](CountingMemory& memory)
    {
        velmo_result result = velmo_success;
        velmo_mixer* mixer = velmo_initialize(&result, 1, nullptr, nullptr, 48000, 2, 512, memory.table());
        if (!mixer)
            return;
        result = velmo_add_sfz_player_generator(mixer, "x");
        EXPECT_EQ(result != velmo_success, memory.hasFailed());
        velmo_free(mixer);
    };
    EXPECT_GT(failEachAllocation(addGenerator), 5u);
}
