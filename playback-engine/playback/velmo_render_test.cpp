/*
 * Renders blocks with a small mixer and checks which buses reach the output, in which order and at
 * what level. The constant inputs make each expected level a number that can be calculated by
 * hand. Tests first add buses, sends and effects, then start the mixer and render. Slot 9 of a bus
 * made with addBus() holds its send to "main", so tests that change or clear this send refer to
 * slot 9. The later tests cover calls during a render, failed renders, denormal numbers and memory
 * use.
 */
#include "playback/velmo_render.h"

#include "mixer/velmo_mixer.h"
#include "support/AllocationCounter.h"
#include "testing/ProbeEffect.h"
#include "testing/TestMixer.h"

#include <gmock/gmock.h>

#include <limits>

namespace
{

using test::Rendered;
using test::require;
using testing::AllOf;
using testing::Each;
using testing::ElementsAre;
using testing::SizeIs;

/// Bus "a" has a constant input of 0.5, and sends it to "main".
struct Render : testing::Test
{
    Render()
    {
        mixer.addBus("a");
        mixer.feed("a", 0.5f);
    }

    // Declared before the mixer, so it is destroyed after it. Tests register the probe with the
    // mixer, which must not outlive it.
    test::ProbeEffect probe;
    test::TestMixer mixer;
};

TEST_F(Render, ABusIsOutputBeforeTheBusItSendsToAndOnlyIfItIsNotSilent)
{
    mixer.addBus("silent");
    mixer.start();
    const Rendered block = mixer.render();
    EXPECT_EQ(block.result, velmo_success);
    EXPECT_THAT(block.order, ElementsAre("a", "main"));
    // A block has 512 frames with two samples each, so 1024 samples. "silent" has no input, so it
    // is missing from the order although it was added.
    EXPECT_THAT(block.buses.at("a"), AllOf(SizeIs(1024), Each(0.5f)));
    EXPECT_THAT(block.buses.at("main"), AllOf(SizeIs(1024), Each(0.5f)));
}

TEST_F(Render, TheVolumeOfASendOnlyAffectsTheTargetBus)
{
    // -6 dB is a factor of 10^(-6/20) = 0.50119, and 0.5 * 0.50119 = 0.25059. The bus "a" itself
    // is still output at 0.5.
    require(velmo_set_send_volume(mixer, "a", 9, -6, 0));
    mixer.start();
    const Rendered block = mixer.render();
    EXPECT_EQ(block.level("a"), 0.5f);
    EXPECT_NEAR(block.level("main"), 0.25059, 1e-5);
}

TEST_F(Render, EverythingThatArrivesAtABusAddsUp)
{
    mixer.addBus("unity");
    mixer.addBus("scaled");
    // -20 dB is a factor of 0.1. So "main" receives 0.5 + 2 + 100 * 0.1, and its own input of
    // 1000, which makes 1012.5. The second block must give the same sum, which fails if audio of
    // the first block is left in a bus.
    require(velmo_set_send_volume(mixer, "scaled", 9, -20, 0));
    mixer.feed("unity", 2);
    mixer.feed("scaled", 100);
    mixer.feed("main", 1000);
    mixer.start();
    for (int block = 0; block < 2; ++block)
        EXPECT_FLOAT_EQ(mixer.render().level("main"), 1012.5f);
}

TEST_F(Render, ASendUsesTheSignalAtItsSlot)
{
    probe.registerWith(mixer);
    mixer.addBusWithoutSend("before");
    // The slots are processed in ascending order. The send in slot 1 still gets the 0.5 of the
    // input, while the send in slot 9 comes after the probe in slot 2, which turns 0.5 into 50.5.
    // "before" has no send of its own, as its 0.5 would otherwise be added to "main".
    require(velmo_add_send_to_bus(mixer, "a", 1, "before", 0, 0));
    require(velmo_add_effect(mixer, "a", 2, "Probe"));
    mixer.start();
    const Rendered block = mixer.render();
    EXPECT_EQ(block.level("before"), 0.5f);
    EXPECT_EQ(block.level("main"), 50.5f);
}

TEST_F(Render, ABusWithoutEffectsPassesItsSignalOn)
{
    require(velmo_call_locked(mixer, velmo_mixer_add_user_bus, "bare", true, false));
    mixer.feed("bare", 2);
    mixer.start();
    const Rendered block = mixer.render();
    EXPECT_EQ(block.level("bare"), 2);
    EXPECT_EQ(block.level("main"), 2.5f);
}

TEST_F(Render, EffectsWithATailReceiveSilenceInsteadOfOldBufferContents)
{
    probe.registerWith(mixer);
    probe.hasTail = true;
    require(velmo_add_effect(mixer, "a", 1, "Probe"));
    mixer.start();
    mixer.render();
    // The first render has left audio in the buffers. Without an input, only the tail keeps the
    // effect of "a" running, so anything but zeros in "main" would come from an old buffer.
    require(velmo_set_bus_input_buffer(mixer, "a", nullptr));

    // First render a short block, and then a long one. For the short block, only the beginning of a buffer is filled
    // with silence, so there may still be old audio behind it. The long block must not contain this audio.
    for (const uint16_t frames : {8, 512})
    {
        require(velmo_set_current_frames_per_buffer(mixer, frames));
        EXPECT_THAT(mixer.render().buses.at("main"), AllOf(SizeIs(2 * frames), Each(0)));
    }
}

TEST_F(Render, CallbacksCannotDisturbTheRunningRender)
{
    require(velmo_add_sfz_player_generator(mixer, "x"));
    // "x" is detached, so the mixer's own render skips it and "main" stays at 0.5. It has to
    // exist, so that rendering it in the callback is refused because of the running render, and
    // not because of an unknown name.
    require(velmo_set_generator_detached_state(mixer, "x", true));
    mixer.start();
    const auto meddle = [this]
    {
        float samples[1024];
        uint16_t count = std::size(samples);
        EXPECT_EQ(velmo_stop(mixer), velmo_error_forbidden);
        EXPECT_EQ(velmo_render_buffer(mixer, nullptr, nullptr), velmo_error_forbidden);
        EXPECT_EQ(velmo_generator_render_buffer(mixer, "x", samples, &count), velmo_error_forbidden);
        EXPECT_EQ(velmo_add_bus(mixer, "b", false), velmo_error_forbidden);
        EXPECT_EQ(velmo_add_sfz_player_generator(mixer, "y"), velmo_error_forbidden);
        EXPECT_EQ(velmo_set_current_frames_per_buffer(mixer, 64), velmo_error_forbidden);
        // Unlike the calls above, changing the volume of a send is allowed during a render.
        EXPECT_EQ(velmo_set_send_volume(mixer, "x", 9, -3, 10), velmo_success);
    };
    EXPECT_EQ(mixer.render(meddle).level("main"), 0.5f);
    EXPECT_EQ(mixer.render().level("main"), 0.5f);
}

TEST_F(Render, RunningOutOfBuffersStopsTheMixerAndFreesThemAll)
{
    mixer.start();
    // Takes all buffers but one, which isn't enough for "a" and "main" together. The test never
    // gives them back itself. So the counts below only match if stopping after the failed render
    // also frees the buffers that were taken here.
    for (uint32_t left = velmo_mixer_get_available_buffers(mixer); left > 1; --left)
        ASSERT_NE(velmo_call_locked(mixer, velmo_mixer_get_buffer), nullptr);

    EXPECT_EQ(mixer.render().result, velmo_error_unknown);
    EXPECT_EQ(velmo_mixer_get_available_buffers(mixer), velmo_mixer_get_allocated_buffers(mixer));
    EXPECT_EQ(mixer.render().result, velmo_error_notrunning);
    mixer.start();
    EXPECT_EQ(mixer.render().level("main"), 0.5f);
}

TEST_F(Render, AnUncheckedCycleOfSendsFailsTheRender)
{
    // "a" already sends to "main", so this send closes the circle. The render must fail before the
    // callback has received any bus.
    require(velmo_call_locked(mixer, velmo_mixer_add_send_to_bus, "main", 1, "a", 0, false, 0, nullptr, false));
    mixer.start();
    const Rendered block = mixer.render();
    EXPECT_EQ(block.result, velmo_error_cyclic);
    EXPECT_TRUE(block.order.empty());
}

TEST_F(Render, DenormalNumbersAreFlushedOnlyWhileRendering)
{
    // The smallest normal number becomes denormal when -6 dB halves it, and must arrive as 0. The
    // last check repeats this outside of the render, where the result must stay above 0. Because
    // of `volatile`, the division happens at run time instead of during compilation.
    volatile float smallest = std::numeric_limits<float>::min();
    mixer.feed("a", smallest);
    require(velmo_set_send_volume(mixer, "a", 9, -6, 0));
    mixer.start();
    EXPECT_EQ(mixer.render().level("main"), 0);
    EXPECT_GT(smallest / 2, 0);
}

TEST_F(Render, RenderingNeverAllocatesMemory)
{
    for (int bus = 0; bus < 30; ++bus)
        mixer.addBus(std::to_string(bus).c_str());
    uint8_t slot = 1;
    for (const char* effect : {"Reverb", "Compressor/Limiter", "Balance", "Filter", "Equalizer"})
        require(velmo_add_effect(mixer, "a", slot++, effect));
    require(velmo_add_sfz_player_generator(mixer, "x"));
    // After a send was removed, the next render has to sort the tasks again. This mustn't allocate memory either.
    require(velmo_clear_slot(mixer, "0", 9, false));
    mixer.start();
    require(velmo_set_send_volume(mixer, "a", 9, -6, 30));
    require(velmo_set_effect_parameter(mixer, "a", 5, 1, velmo_double_parameter(3), 30));

    // Created after the whole setup, which may allocate. The loop calls velmo_render_buffer()
    // directly, because mixer.render() collects the audio in containers. The changes to the send
    // and to slot 5, the equalizer, are made after the start, so the counted renders have to
    // handle them.
    const test::AllocationCounter counter;
    for (const uint16_t frames : {512, 64, 300, 512, 512})
    {
        require(velmo_set_current_frames_per_buffer(mixer, frames));
        require(velmo_render_buffer(mixer, nullptr, nullptr));
    }
    EXPECT_EQ(counter.allocations() + counter.releases(), 0u);
}

} // namespace
