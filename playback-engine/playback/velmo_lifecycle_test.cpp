/*
 * Tests the mixer mostly through its public functions: creation and its checks, starting and
 * stopping, changes of block length and sample rate, and calls from several threads. Some tests
 * create a bare mixer, and others use TestMixer, which already has a theme and can start. The
 * tests for lack of memory pass in their own memory functions and let single requests fail.
 * Helpers that a mixer refers to are declared before it, so they are destroyed after it.
 */
#include "mixer/velmo_mixer.h"

#include "support/Wait.h"
#include "testing/CountingMemory.h"
#include "testing/ProbeEffect.h"
#include "testing/TestMixer.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace
{

using test::require;
using test::TestMixer;

const velmo_event defaultStart;

/// Prepares and starts the engine in the same way as VESK Player. Returns the first error.
velmo_result bootLikeThePlayer(velmo_mixer* mixer, uint32_t poolBytes)
{
    velmo_result result = velmo_configure_memory_pool(mixer, poolBytes, 16);
    if (!result)
        result = velmo_add_sfz_player_generator(mixer, "x");
    if (!result)
        result = velmo_add_theme(mixer, "t", 4, 4, 32, 120);
    // Adds 15 buses, named "3 4" to "31 32". The loop ends at the first error, which is then
    // returned.
    for (int pair = 1; pair <= 15 && !result; ++pair)
        result =
            velmo_add_bus(mixer, (std::to_string(2 * pair + 1) + " " + std::to_string(2 * pair + 2)).c_str(), true);
    return result ? result : velmo_start(mixer, &defaultStart);
}

TEST(Mixer, CanBeConfiguredAndStartedAsInTheApplication)
{
    velmo_mixer* mixer = velmo_initialize(nullptr, 1, nullptr, nullptr, 44100, 2, 32768, nullptr);
    ASSERT_NE(mixer, nullptr);

    // The pool can only be resized before its first use. So this also checks that a new mixer hasn't used it yet.
    EXPECT_EQ(bootLikeThePlayer(mixer, 64 << 20), velmo_success);
    EXPECT_EQ(mixer->pool.arena_size, 64u << 20);
    EXPECT_EQ(velmo_mixer_get_allocated_buffers(mixer), 34u);

    int callbacks = 0;
    const auto count = [](velmo_mixer*, const velmo_audio_buffer*, const char*, void* total)
    { ++*static_cast<int*>(total); };
    EXPECT_EQ(velmo_set_current_frames_per_buffer(mixer, 512), velmo_success);
    EXPECT_EQ(velmo_render_buffer(mixer, count, &callbacks), velmo_success);
    // Nothing plays, so no bus has a signal, and finish_bus() calls the callback only for a bus
    // with one.
    EXPECT_EQ(callbacks, 0);
    velmo_free(mixer);
}

TEST(Mixer, FailedAllocationsDuringStartupLeakNoMemory)
{
    const auto boot = [](test::CountingMemory& memory)
    {
        velmo_result result = velmo_success;
        velmo_mixer* mixer = velmo_initialize(&result, 1, nullptr, "/base", 44100, 2, 64, memory.table());
        EXPECT_EQ(mixer == nullptr, result != velmo_success);
        if (mixer)
            result = bootLikeThePlayer(mixer, 1 << 18);
        // If memory runs out while an effect is created, the result is an effect error.
        EXPECT_TRUE(result == velmo_success || result == velmo_error_outofmemory || result == velmo_error_effecterror)
            << result;
        // After a failure the mixer is null or not running, and both give -1. The velmo_free()
        // below is also called with null.
        EXPECT_EQ(velmo_get_active_theme_index(mixer, nullptr), result == velmo_success ? 0 : -1);
        velmo_free(mixer);
    };
    EXPECT_GT(test::failEachAllocation(boot), 50u);
}

TEST(Mixer, InitialisingChecksItsSettingsInOrder)
{
    velmo_data_reader_functions withoutRead;
    velmo_get_file_reader(&withoutRead);
    velmo_data_reader_functions withoutSeek = withoutRead;
    withoutRead.read = nullptr;
    withoutSeek.seek = nullptr;
    // The members left out here, realloc and the user pointer, become null.
    const velmo_memory_functions withoutRealloc{velmo_system_malloc, velmo_system_free};

    // Pointers that a row leaves out become null. Some rows combine several bad settings to prove
    // the order: 7999 Hz with 0 channels reports the sample rate, and 0 channels with 0 frames
    // reports the channels.
    const struct
    {
        velmo_result expected;
        uint32_t rate;
        uint8_t channels;
        uint16_t frames;
        const velmo_data_reader_functions* reader;
        const velmo_memory_functions* memory;
    } cases[] = {
        {velmo_error_unsupportedsamplerate, 7999, 0, 0},
        {velmo_error_unsupportedsamplerate, 192001, 2, 64},
        {velmo_error_unsupportedchannelmapping, 48000, 0, 0},
        {velmo_error_unsupportedchannelmapping, 48000, 17, 64},
        {velmo_error_invalidinput, 48000, 2, 500},
        {velmo_error_invalidinput, 48000, 2, 32},
        {velmo_error_invalidinput, 48000, 2, 64, &withoutRead},
        {velmo_error_invalidinput, 48000, 2, 64, &withoutSeek},
        {velmo_error_invalidinput, 48000, 2, 64, nullptr, &withoutRealloc},
        {velmo_success, 8000, 16, 64},
        {velmo_success, 192000, 1, 32768},
    };
    for (const auto& row : cases)
    {
        SCOPED_TRACE(&row - cases);
        velmo_result result = -1;
        velmo_mixer* mixer =
            velmo_initialize(&result, 7, row.reader, nullptr, row.rate, row.channels, row.frames, row.memory);
        EXPECT_EQ(result, row.expected);
        // The one bus is the main bus from add_defaults(). For a refused row the mixer is null,
        // and the count is 0.
        EXPECT_EQ(velmo_get_bus_count(mixer), row.expected == velmo_success ? 1u : 0u);
        velmo_free(mixer);
    }
}

// 8000 Hz gives 12 frames, which fit into a block of 64. 192000 Hz gives 288, which the block
// length cuts to 64.
TEST(Mixer, ARampStepIsOneAndAHalfMillisecondsAndAtMostABlock)
{
    EXPECT_EQ(TestMixer({44100, 1024})->tweener_step_frames, 67);
    EXPECT_EQ(TestMixer({48000, 1024})->tweener_step_frames, 72);
    EXPECT_EQ(TestMixer({8000, 64})->tweener_step_frames, 12);
    EXPECT_EQ(TestMixer({192000, 64})->tweener_step_frames, 64);
}

TEST(Mixer, StartingNeedsAThemeAndAStoppedMixer)
{
    velmo_mixer* mixer = velmo_initialize(nullptr, 1, nullptr, nullptr, 48000, 2, 64, nullptr);
    EXPECT_EQ(velmo_start(mixer, &defaultStart), velmo_error_nothemes);
    EXPECT_EQ(velmo_stop(mixer), velmo_error_notrunning);
    EXPECT_EQ(velmo_render_buffer(mixer, nullptr, nullptr), velmo_error_notrunning);

    require(velmo_add_theme(mixer, "t", 4, 4, 32, 120));
    EXPECT_EQ(velmo_start(mixer, &defaultStart), velmo_success);
    EXPECT_EQ(velmo_start(mixer, &defaultStart), velmo_error_running);
    EXPECT_EQ(velmo_stop(mixer), velmo_success);
    EXPECT_EQ(velmo_render_buffer(mixer, nullptr, nullptr), velmo_error_notrunning);
    velmo_free(mixer);
}

TEST(Mixer, AnInvalidStartEventLeavesItStopped)
{
    const std::pair<velmo_event, velmo_result> cases[] = {
        {{.type = 3}, velmo_error_invalidinput},   {{.preset = 1}, velmo_error_transitionpresetnotfound},
        {{.theme = 1}, velmo_error_themenotfound}, {{.theme = -1}, velmo_error_themenotfound},
        {{.level = -1}, velmo_error_invalidinput}, {{.tracks = 0}, velmo_error_trackgroupnotfound},
        {{.bar = 33}, velmo_error_invalidinput},   {{.stinger = 0}, velmo_error_tracknotfound},
    };
    TestMixer mixer;
    // All rows share one mixer. That works only as long as each refused start leaves it stopped,
    // since otherwise the next row would get velmo_error_running.
    for (const auto& [event, expected] : cases)
        EXPECT_EQ(velmo_start(mixer, &event), expected);
    EXPECT_EQ(velmo_start(mixer, nullptr), velmo_error_invalidinput);
    EXPECT_FALSE(velmo_call_locked(mixer, velmo_mixer_is_running));
}

TEST(Mixer, AStartResetsEffectsAndTellsThemTheThemesTempo)
{
    test::ProbeEffect probe;
    TestMixer mixer;
    probe.registerWith(mixer);
    require(velmo_add_effect(mixer, "main", 4, "Probe"));
    require(velmo_add_theme(mixer, "waltz", 6, 8, 2, 90));

    // TestMixer brings theme 0, so "waltz" is theme 1, and the probe must see its tempo and not
    // that of theme 0.
    const velmo_event event{.theme = 1};
    ASSERT_EQ(velmo_start(mixer, &event), velmo_success);
    EXPECT_EQ(probe.resets, 1);
    EXPECT_EQ(probe.bpm, 90);
    EXPECT_EQ(probe.numerator, 6);
    EXPECT_EQ(probe.denominator, 8);
}

TEST(Mixer, TheBlockLengthStaysWithinItsLimits)
{
    TestMixer mixer;
    EXPECT_EQ(velmo_set_current_frames_per_buffer(mixer, 8), velmo_success);
    EXPECT_EQ(velmo_set_current_frames_per_buffer(mixer, 7), velmo_error_invalidinput);
    EXPECT_EQ(velmo_set_current_frames_per_buffer(mixer, 513), velmo_error_invalidinput);
    EXPECT_EQ(velmo_get_current_frames_per_buffer(mixer), 8);
}

struct SampleRate : testing::Test
{
    void build(TestMixer& mixer)
    {
        probe.registerWith(mixer);
        mixer.addBus("a");
        mixer.feed("a", 1);
        require(velmo_add_effect(mixer, "a", 1, "Probe"));
        require(velmo_set_effect_parameter(mixer, "a", 1, 0, velmo_double_parameter(3), 0));
    }

    void expectRunningAt(TestMixer& mixer, uint32_t rate)
    {
        mixer.start();
        // The 3 is the parameter value from build(), so a parameter that got lost in the rate
        // change shows up here.
        EXPECT_EQ(mixer.render().level("main"), 3 + test::ProbeEffect::sideChainWeight);
        EXPECT_EQ(probe.processedSampleRate, rate);
        EXPECT_EQ(velmo_get_sample_rate(mixer), rate);
    }

    test::ProbeEffect probe;
};

TEST_F(SampleRate, AChangeKeepsEffectParametersAndIsUndoneIfMemoryRunsOut)
{
    bool refused = true;
    // Each round uses a new mixer and refuses a later allocation, until a change gets through
    // without a refusal. If the change needs N allocations, that makes N + 1 rounds, and the last
    // one ends at 96000 Hz.
    for (uint64_t request = 1; refused; ++request)
    {
        SCOPED_TRACE(request);
        test::CountingMemory memory;
        TestMixer mixer({.memory = memory.table()});
        build(mixer);

        // Armed only after build(), so that the setup can't fail.
        memory.failAt(request);
        refused = velmo_set_sample_rate(mixer, 96000) != velmo_success;
        EXPECT_EQ(refused, memory.hasFailed());
        // Moves the failure out of reach, because starting and rendering may allocate too.
        memory.failAt(UINT32_MAX);
        expectRunningAt(mixer, refused ? 48000 : 96000);
    }
}

TEST_F(SampleRate, ARefusedRateChangesNothing)
{
    TestMixer mixer;
    build(mixer);
    probe.highestSampleRate = 48000;
    // velmo_initialize() reports the same rate as velmo_error_unsupportedsamplerate. Here, that
    // code appears when an effect refuses the rate, as the probe does in the next call.
    EXPECT_EQ(velmo_set_sample_rate(mixer, 7999), velmo_error_invalidinput);
    EXPECT_EQ(velmo_set_sample_rate(mixer, 96000), velmo_error_unsupportedsamplerate);
    expectRunningAt(mixer, 48000);
    EXPECT_EQ(velmo_set_sample_rate(mixer, 44100), velmo_error_running);
}

TEST(Mixer, TheAllocatorIsCalledByOneThreadAtATimeUnlessItIsThreadSafe)
{
    struct Witness
    {
        velmo_mixer* mixer = nullptr;
        bool wasLocked = false;
    } witness;
    const auto allocate = [](uint64_t size, void* user)
    {
        auto* seen = static_cast<Witness*>(user);
        // The pointer is null until the mixer has been constructed, so earlier allocations aren't
        // checked.
        if (seen->mixer)
        {
            // The lock can't be taken twice, so a failed attempt means that it is held during this
            // allocation. If the attempt succeeds, the lock is given back at once, or the next
            // locking call would hang.
            seen->wasLocked = !velmo_mutex_try_lock(&seen->mixer->allocation_lock);
            if (!seen->wasLocked)
                velmo_mutex_unlock(&seen->mixer->allocation_lock);
        }
        return velmo_system_malloc(size, nullptr);
    };
    const velmo_memory_functions memory{allocate, velmo_system_free, velmo_system_realloc, &witness};
    TestMixer mixer({.memory = &memory});
    witness.mixer = mixer;

    mixer.addBus("a");
    EXPECT_TRUE(witness.wasLocked);
    velmo_set_allocator_flags(mixer, velmo_allocator_flag_thread_safe);
    mixer.addBus("b");
    // Each allocation overwrites wasLocked. So this also needs addBus() to allocate at least once,
    // since otherwise the earlier true would remain.
    EXPECT_FALSE(witness.wasLocked);
}

TEST(Mixer, OtherThreadsMayChangeItWhileItRenders)
{
    TestMixer mixer;
    mixer.addBus("a");
    mixer.feed("a", 0.5f);

    std::atomic<int> renders = 0;
    // Declared after the mixer and the counter, so its destructor stops and joins the thread
    // before they go, even when an assertion leaves the test early.
    const std::jthread audio(
        [&](std::stop_token stop)
        {
            for (; !stop.stop_requested(); ++renders)
            {
                const test::Rendered block = mixer.render();
                // The main thread stops the mixer in each round, so velmo_error_notrunning is
                // fine. Otherwise the signal on "a" must stay exact, whatever else changes.
                EXPECT_TRUE(block.result == velmo_error_notrunning || block.level("a") == 0.5f) << block.result;
                std::this_thread::yield();
            }
        });

    for (int round = 0; round < 30; ++round)
    {
        mixer.start();
        mixer.addBus("b");
        require(velmo_add_sfz_player_generator(mixer, "x"));
        require(velmo_set_send_volume(mixer, "a", 9, -round, 5));
        require(velmo_set_current_frames_per_buffer(mixer, 64 + round));
        // Waits for two more renders, because the first may have begun before the changes above.
        ASSERT_TRUE(test::waitUntil([&, seen = renders.load()] { return renders > seen + 1; }));
        mixer.stop();
        require(velmo_remove_bus(mixer, "b"));
        require(velmo_remove_generator(mixer, "x"));
    }
}

} // namespace
