// Tests that the notes of a removed patch fade out, and that the patch is silent afterwards.
#include "sfz/velmo_sfz_removed_notes.h"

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

constexpr double fadeSeconds = 0.01;

void remove(TestPlayer& player, uint32_t patch = 0)
{
    require(velmo_mixer_sfz_player_generator_remove_patch(player, "x", patch));
}

/// Expects that `faded` fades out in a straight line, and otherwise sounds like `kept`.
void expectFade(Signal kept, Signal faded, double sampleRate)
{
    const double fadeFrames = fadeSeconds * sampleRate;
    ASSERT_GT(peak(kept), 0.05);
    std::vector<float> expected(kept.begin(), kept.end());
    for (size_t frame = 0; frame < expected.size(); ++frame)
        expected[frame] *= static_cast<float>(std::max(0.0, 1 - (frame + 1) / fadeFrames));
    EXPECT_LT(largestDifference(expected, faded), 0.01 * peak(kept));
}

} // namespace

TEST(SfzRemovedNotes, FadeOutAndSoundAsBeforeAtAllBlockSizes)
{
    const struct
    {
        const char* opcodes;
        uint32_t sampleRate = 48000;
        uint8_t channels = 2;
    } cases[] = {{""},
                 {"", 96000},
                 {"", 48000, 1},
                 {"volume=-6 pan=50 width=20"},
                 {"cutoff=800 resonance=6 eq1_freq=500 eq1_gain=12"},
                 {"loop_mode=loop_continuous loop_end=4000 transpose=5"}};
    for (const auto& row : cases)
        for (const uint16_t blockFrames : {8, 64, 500, 512, 4096})
        {
            SCOPED_TRACE(std::string(row.opcodes) + " " + std::to_string(row.sampleRate) + " " +
                         std::to_string(blockFrames));
            std::vector<Recording> recordings;
            for (const bool isRemoved : {false, true})
            {
                TestPlayer player({.sampleRate = row.sampleRate, .blockFrames = blockFrames, .channels = row.channels});
                player.addSample("a.wav", sine({.frequency = 300}));
                player.load(std::string("<region> sample=a.wav ampeg_release=5 ") + row.opcodes);
                require(velmo_mixer_sfz_player_generator_set_patch_volume(player, "x", 0, -3));
                require(velmo_mixer_sfz_player_generator_set_patch_pan(player, "x", 0, -30));
                require(velmo_mixer_sfz_player_generator_set_patch_tune(player, "x", 0, 150));
                player.send(noteOn(60));
                player.render(0.1);
                player.send(noteOff(60));
                player.renderBlock();
                if (isRemoved)
                    remove(player);
                recordings.push_back(player.render(0.05));
            }
            expectFade(recordings[0].left, recordings[1].left, row.sampleRate);
            expectFade(recordings[0].right, recordings[1].right, row.sampleRate);
        }
}

TEST(SfzRemovedNotes, ReleaseTheirVoicesAndFilesAfterTheFadeOut)
{
    TestPlayer player;
    player.addConstant("a.wav", 1);
    player.load("<region> sample=a.wav");
    player.send(noteOn(60));
    player.renderBlock();
    remove(player);
    require(velmo_mixer_remove_unreferenced_audio_files(player));
    EXPECT_GT(player.renderBlock().left[100], 0.5);
    EXPECT_EQ(player.voices(), 0u);
    require(velmo_mixer_remove_unreferenced_audio_files(player));
    EXPECT_EQ(velmo_mixer_get_audio_file_count(player), 0u);
}

TEST(SfzRemovedNotes, FadeOutOnTheirOwnBusesWhileOtherPatchesContinue)
{
    TestPlayer player({.blockFrames = 48});
    player.addConstant("a.wav", 1);
    player.stop();
    require(velmo_add_bus(player, "first", true));
    require(velmo_add_bus(player, "second", true));
    for (const char* bus : {"first", "second", "x", "x"})
        require(velmo_sfz_player_generator_set_patch_destination_bus(player, "x", player.load("<region> sample=a.wav"),
                                                                     bus));
    player.start();
    player.send(noteOn(60));
    player.renderBlock();
    for (int patch = 0; patch < 3; ++patch)
        remove(player);

    const auto isFading = [&](const char* bus)
    { return velmo_mixer_sfz_player_generator_has_removed_notes(player, "x", bus); };
    for (const char* bus : {"first", "second", "x"})
        EXPECT_TRUE(isFading(bus)) << bus;
    for (const char* bus : {"main", "unknown"})
        EXPECT_FALSE(isFading(bus)) << bus;
    // Each block is a tenth of the fade-out.
    EXPECT_NEAR(player.renderBlock("first").left.back(), 0.9, 1.0 / 400);
    EXPECT_NEAR(player.renderBlock("second").left.back(), 0.8, 1.0 / 400);
    EXPECT_NEAR(player.renderBlock("main").left.back(), 1 + 0.7, 1.0 / 400);

    // The application doesn't get the indices of removed patches.
    EXPECT_EQ(velmo_mixer_sfz_player_generator_get_next_sounding_patch(player, "x", UINT32_MAX), 0u);
    EXPECT_EQ(velmo_mixer_sfz_player_generator_get_next_sounding_patch(player, "x", 0), UINT32_MAX);
    EXPECT_EQ(player.settle(), 1);
    EXPECT_FALSE(isFading("first"));
    EXPECT_EQ(player.voices(), 1u);
}

TEST(SfzRemovedNotes, ContinueFromTheCurrentLevelIfThePatchIsMutedFirst)
{
    TestPlayer player;
    player.addConstant("a.wav", 1);
    player.load("<region> sample=a.wav");
    player.send(noteOn(60));
    player.renderBlock();
    player.setState(0, velmo_sfz_patch_muted);
    remove(player);
    const Recording recording = player.renderBlock();
    EXPECT_NEAR(recording.left.front(), 1, 0.01);
    EXPECT_LT(largestStep(recording.left), 1.0 / 400);
    EXPECT_EQ(recording.left.back(), 0);
}

TEST(SfzRemovedNotes, AreNotHeardIfTheyWereSilentOrAreEnded)
{
    const struct
    {
        const char* what;
        const char* opcodes = "";
        std::function<void(TestPlayer&)> beforeRemoval = [](TestPlayer&) {};
        std::function<void(TestPlayer&)> afterRemoval = [](TestPlayer&) {};
    } cases[] = {
        {.what = "note that begins later", .opcodes = "delay=0.015"},
        {.what = "muted patch",
         .beforeRemoval =
             [](TestPlayer& player)
         {
             player.setState(0, velmo_sfz_patch_muted);
             player.settle();
         }},
        {.what = "reset",
         .afterRemoval =
             [](TestPlayer& player)
         {
             player.stop();
             player.start();
         }},
        {.what = "no rendering",
         .afterRemoval = [](TestPlayer& player)
         { require(velmo_mixer_sfz_player_generator_end_removed_notes(player, "x")); }},
    };
    for (const auto& row : cases)
    {
        SCOPED_TRACE(row.what);
        TestPlayer player;
        player.addConstant("a.wav", 1);
        player.load(std::string("<region> sample=a.wav ") + row.opcodes);
        player.send(noteOn(60));
        player.renderBlock();
        row.beforeRemoval(player);
        remove(player);
        row.afterRemoval(player);
        EXPECT_EQ(peak(player.render(0.1).left), 0);
        EXPECT_EQ(player.voices(), 0u);
    }
}

TEST(SfzRemovedNotes, DoNotMoveToANewBusWithTheSameNumber)
{
    TestPlayer player;
    player.addConstant("a.wav", 1);
    player.stop();
    require(velmo_add_bus(player, "old", true));
    player.load("<region> sample=a.wav");
    require(velmo_sfz_player_generator_set_patch_destination_bus(player, "x", 0, "old"));
    player.start();
    player.send(noteOn(60));
    player.renderBlock();

    remove(player);
    uint32_t theme = 0;
    require(velmo_pause(player, &theme));
    require(velmo_remove_bus(player, "old"));
    require(velmo_add_bus(player, "new", true));
    require(velmo_resume(player, theme));
    EXPECT_EQ(peak(player.renderBlock("new").left), 0);
}

TEST(SfzRemovedNotes, LeaveVoicesForNewNotes)
{
    TestPlayer player;
    player.addConstant("a.wav", 1);
    std::string text = "<group> sample=a.wav volume=-144 pitch_keytrack=0";
    for (int layer = 0; layer < 100; ++layer)
        text += " <region>";
    player.load(text);
    player.load("<region> sample=a.wav");
    for (uint8_t key = 0; key < 100; ++key)
        player.sendTo(0, noteOn(key));
    player.renderBlock();
    ASSERT_GT(player.voices(), 7000u);

    remove(player);
    for (int note = 0; note < 1000; ++note)
        player.send(noteOn(60));
    EXPECT_NEAR(player.renderBlock().left.back(), 1000, 1);
    EXPECT_LE(player.voices(), velmo_sfz_voice_capacity);
}

TEST(SfzRemovedNotes, EndAtOnceIfMemoryRunsOut)
{
    CountingMemory memory;
    TestPlayer player({.memory = memory.table()});
    player.addConstant("a.wav", 1);
    player.stop();
    require(velmo_add_bus(player, "other", true));
    player.load("<region> sample=a.wav");
    player.load("<region> sample=a.wav");
    require(velmo_sfz_player_generator_set_patch_destination_bus(player, "x", 1, "other"));
    player.start();
    player.send(noteOn(60));
    player.renderBlock();

    // The first removal needs no memory. The second one does, because its notes fade out on another bus.
    const uint64_t requests = memory.requests();
    remove(player);
    EXPECT_EQ(memory.requests(), requests);
    memory.failAt(1);
    remove(player);
    EXPECT_TRUE(memory.hasFailed());
    EXPECT_EQ(player.voices(), 1u);
    EXPECT_EQ(player.settle(), 0);
}
