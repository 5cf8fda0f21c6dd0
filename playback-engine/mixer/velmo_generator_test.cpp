/*
 * Tests how the sound of SFZ players reaches the buses. The fixture writes a small patch to a
 * temporary folder, and the tests load it into generators, route it, press a key and render. They
 * then check which buses were rendered and at what level. The last two tests render a detached
 * generator on its own, including the cases in which this fails.
 */
#include "mixer/velmo_generator.h"

#include "mixer/velmo_mixer.h"
#include "support/Files.h"
#include "support/Tones.h"
#include "testing/TestMixer.h"
#include "velmo_sfz_player.h"

#include <gmock/gmock.h>

namespace
{

using test::Rendered;
using test::require;
using testing::ElementsAre;

/// Adds SFZ players whose patches play a constant level while a key is down.
struct Generators : testing::Test
{
    Generators()
    {
        // One second of stereo sound: 96000 samples in 2 channels at 48000 Hz. The region reacts
        // only to key 60, which is the key that `play` presses.
        test::writeWave(folder / "level.wav", {std::vector<float>(2 * 48000, 0.25f), 2, 48000});
        test::writeFile(folder / "patch.sfz", "<region> sample=level.wav key=60");
    }

    void addPlayer(const char* name)
    {
        require(velmo_add_sfz_player_generator(mixer, name));
        require(velmo_sfz_player_generator_set_patch(mixer, name, (folder / "patch.sfz").c_str(), 0, nullptr, nullptr,
                                                     nullptr, 0, 0));
    }

    void route(const char* generator, const char* bus)
    {
        require(velmo_sfz_player_generator_set_patch_destination_bus(mixer, generator, 0, bus));
    }

    void play(const char* generator)
    {
        // A MIDI note-on message (9) for key 60 with the highest velocity, 127.
        require(velmo_call_locked(mixer, velmo_mixer_sfz_player_generator_send_midi_channel_event, generator, 0, 0, 1,
                                  9, 60, 127));
    }

    /// Renders two blocks and returns the second one. By then, new notes have reached their full level.
    Rendered renderSteady()
    {
        mixer.render();
        return mixer.render();
    }

    // Declared before the mixer, so that the folder is destroyed after it.
    test::TempDir folder;
    test::TestMixer mixer;
};

TEST_F(Generators, AGeneratorPlaysOnItsOwnBusUntilTheMixerStops)
{
    addPlayer("x");
    mixer.start();
    play("x");
    const Rendered block = renderSteady();
    EXPECT_THAT(block.order, ElementsAre("x", "main"));
    EXPECT_GT(block.level("main"), 0.1f);

    mixer.stop();
    mixer.start();
    EXPECT_TRUE(mixer.render().order.empty());
}

TEST_F(Generators, ABusMixesItsGeneratorWithRoutedPatchesAndItsInput)
{
    // One routed generator is added before "x" and one after it, so that the test covers both
    // orders.
    for (const char* name : {"earlier", "x", "later"})
        addPlayer(name);
    route("earlier", "x");
    route("later", "x");
    mixer.start();
    play("x");
    const float voice = renderSteady().level("x");

    play("earlier");
    play("later");
    mixer.feed("x", 10);
    // Three equal voices and the input add up. For example, a voice of 0.25 would give 3 * 0.25 +
    // 10 = 10.75.
    EXPECT_FLOAT_EQ(renderSteady().level("x"), 3 * voice + 10);
}

TEST_F(Generators, RoutesKeepTheirBusWhenAnEarlierBusIsRemoved)
{
    addPlayer("gone");
    addPlayer("orphan");
    addPlayer("x");
    mixer.addBusWithoutSend("out");
    route("orphan", "gone");
    route("x", "out");

    // "orphan" loses its destination and has to fall back to its own bus, while "x" must still
    // reach "out".
    require(velmo_remove_generator(mixer, "gone"));
    mixer.start();
    play("x");
    play("orphan");
    // "out" has no send to the other buses, so its place in the order doesn't matter.
    EXPECT_THAT(mixer.render().order, testing::UnorderedElementsAre("out", "orphan", "main"));
}

TEST_F(Generators, ADetachedGeneratorIsOnlyRenderedSeparately)
{
    addPlayer("x");
    require(velmo_set_generator_detached_state(mixer, "x", true));
    mixer.start();

    std::vector<float> samples(1030);
    const auto renderDetached = [&]
    {
        // `count` passes in the room, 1030, and comes back as the number of samples written: 0
        // before a note plays, then 1024 for a block.
        auto count = static_cast<uint16_t>(samples.size());
        require(velmo_generator_render_buffer(mixer, "x", samples.data(), &count));
        return count;
    };
    EXPECT_EQ(renderDetached(), 0);
    play("x");
    EXPECT_TRUE(mixer.render().order.empty());
    EXPECT_EQ(renderDetached(), 1024);
    EXPECT_EQ(velmo_mixer_get_available_buffers(mixer), velmo_mixer_get_allocated_buffers(mixer));

    require(velmo_set_generator_detached_state(mixer, "x", false));
    EXPECT_FLOAT_EQ(mixer.render().level("x"), samples[1023]);
}

TEST_F(Generators, IfADetachedGeneratorCannotBeRenderedTheMixerStops)
{
    addPlayer("x");
    const struct
    {
        const char* name;
        uint16_t room;
        velmo_result expected;
    } cases[] = {{"x", 1023, velmo_error_invalidinput},
                 {"none", 1024, velmo_error_generatornotfound},
                 {"x", 1024, velmo_error_forbidden}};

    float samples[1024];
    // Copies each case, because the call needs a pointer to a `room` that isn't const.
    for (auto [name, room, expected] : cases)
    {
        // Each failed render stops the mixer, so every case has to start it again.
        mixer.start();
        EXPECT_EQ(velmo_generator_render_buffer(mixer, name, samples, &room), expected);
        EXPECT_FALSE(velmo_call_locked(mixer, velmo_mixer_is_running));
    }
}

} // namespace
