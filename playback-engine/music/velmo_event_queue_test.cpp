// Tests the event queue and the action presets.
#include "mixer/velmo_mixer.h"
#include "testing/CountingMemory.h"
#include "testing/MusicRig.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{

using test::require;

// Queues events on a small mixer, renders blocks, and checks what is left in the queue, which
// values have changed and what was heard. The fixture gives the tests a theme "t" with a loop and
// a stinger, a theme "u" without tracks, and a bus "b" with a send. Events refer to these by
// index, so the constants below depend on the order in which the fixture adds the elements. A
// queued event waits at least until the next block, so a test can queue several and then watch one
// block deal with them. Action presets are tested with the same elements.
constexpr int32_t loopTrack = 0, stingerTrack = 1, sendingBus = 1;

// Slot 9 of the bus holds a send. `wait` and `time` keep their defaults, with which the volume
// reaches its final value in the block that carries out the event.
velmo_event sendEvent(double volume, int32_t flags = 0)
{
    return {.type = velmo_event_type_send_volume, .flags = flags, .bus = sendingBus, .slot = 9, .volume = volume};
}

// A base class rather than a member of the fixture, because bases are constructed in their order.
// The memory must exist before `MusicRig` receives its table, and must outlive the rig.
struct CountedMemory
{
    test::CountingMemory memory;
};

struct Events : testing::Test, CountedMemory, test::MusicRig
{
    Events() : MusicRig({.memory = memory.table()})
    {
        // The order of these calls sets the indices: "b" becomes bus 1, and "loop" and "hit"
        // become tracks 0 and 1 of theme 0, with the buses 2 and 3.
        mixer.addBus("b");
        addConstantLoop({"t", "loop", 1, 1}, 0.25f);
        addStinger({"t", "hit", 1, 1}, writeConstant(0.5f, 100));
        require(velmo_add_theme(mixer, "u", 4, 4, 1, 120));
    }

    double sendVolume()
    {
        double volume = 0;
        require(velmo_get_send_volume(mixer, "b", 9, &volume, nullptr));
        return volume;
    }

    void addPreset(const char* name, std::initializer_list<velmo_event> events)
    {
        require(velmo_add_action_preset(mixer, name));
        for (const velmo_event& event : events)
            require(velmo_add_event_to_action_preset(mixer, name, &event));
    }

    velmo_event firstEventOf(const char* preset)
    {
        velmo_event event;
        require(velmo_get_event_in_action_preset(mixer, preset, 0, &event));
        return event;
    }
};

TEST_F(Events, ElementsThatAnEventRefersToMustExist)
{
    // Track group 0 belongs to theme "t", so the case below that combines it with theme 1 must
    // fail.
    require(velmo_add_track_group(mixer, "g", "t"));
    require(velmo_add_track_to_track_group(mixer, "g", "loop"));
    const velmo_event valid;
    EXPECT_EQ(velmo_queue_event(mixer, &valid), velmo_error_notrunning);
    start();

    // Fields that aren't named keep their defaults. Theme "t" has the tracks 0 and 1, so 2 is the
    // first index without a track.
    const std::pair<velmo_event, velmo_result> cases[] = {
        {{.type = 6}, velmo_error_invalidinput},
        {{.preset = -1}, velmo_error_transitionpresetnotfound},
        {{.theme = 1, .tracks = 0}, velmo_error_requiredthememismatch},
        {{.stinger = loopTrack}, velmo_error_notastingertrack},
        {{.stinger = 2}, velmo_error_tracknotfound},
        {{.type = velmo_event_type_track, .track = -1}, velmo_error_tracknotfound},
        {{.type = velmo_event_type_track, .track = stingerTrack}, velmo_error_notalooptrack},
        {{.type = velmo_event_type_stinger, .level = 0, .stinger_name = "hit"}, velmo_error_invalidinput},
        {{.type = velmo_event_type_stinger, .level = 1, .stinger_name = "none"}, velmo_error_tracknotfound},
        {{.type = velmo_event_type_effect_parameter, .bus = -1}, velmo_error_invalidinput},
        {{.type = velmo_event_type_effect_parameter, .slot = 1}, velmo_error_slotempty},
        {{.type = velmo_event_type_send_volume}, velmo_error_notasendslot},
        {sendEvent(101), velmo_error_invalidinput},
    };
    for (const auto& [event, expected] : cases)
        EXPECT_EQ(velmo_queue_event(mixer, &event), expected);
    // An event that is refused must leave nothing in the queue.
    EXPECT_EQ(velmo_get_event_count(mixer), 0u);

    // An event can only play a stinger of the theme that it replaces. After the first of these two events, this is the
    // theme "u", which has no tracks. So the second event can't have a stinger.
    const velmo_event withStinger{.stinger = stingerTrack};
    // Remains queued, because no block is rendered before the next call. New events are checked
    // against the theme that the queued ones lead to, not against the one that is playing.
    queue({.theme = 1, .stinger = stingerTrack});
    EXPECT_EQ(velmo_queue_event(mixer, &withStinger), velmo_error_tracknotfound);
    mixer.stop();
    EXPECT_EQ(velmo_get_event_count(mixer), 0u);
}

// The first event waits in all three cases. A send event without the overtake flag stays behind
// it. With the flag it passes, unless the waiting event is marked as immediate, because then the
// queue isn't searched any further.
TEST_F(Events, OnlyEventsThatMayOvertakePassAWaitingEvent)
{
    struct Case
    {
        int32_t waitingFlags, sendFlags;
        // The send volume expected after one block: 0 if the send event still waits, -6 if it has
        // overtaken.
        double volume;
    };
    for (const Case& each : {Case{0, 0, 0},
                             {velmo_event_flag_immediate, velmo_event_flag_overtake, 0},
                             {0, velmo_event_flag_overtake, -6}})
    {
        // After the start, the loop is still fading in, so the first event has to wait.
        start();
        queue({.flags = each.waitingFlags, .level = 0});
        queue(sendEvent(-6, each.sendFlags));
        require(renderBlock());
        EXPECT_EQ(sendVolume(), each.volume);
        // By now the first event no longer waits, so the send event has been carried out in each
        // case.
        renderUntil(4000);
        EXPECT_EQ(sendVolume(), -6);
        mixer.stop();
        // The send volume outlasts the stop, so it must be reset for the next case.
        require(velmo_set_send_volume(mixer, "b", 9, 0, 0));
    }
}

TEST_F(Events, AnEventThatOvertakesAChangeOfThemeIgnoresAMissingStinger)
{
    // With these tracks, index 2 exists in "u" but not in "t", which has just two tracks.
    require(velmo_add_audio_stinger_track(mixer, "u", "1"));
    require(velmo_add_audio_stinger_track(mixer, "u", "2"));
    require(velmo_add_audio_stinger_track(mixer, "u", "3"));
    start();
    // Only eight stingers can sound at the same time. So the ninth stinger has to wait, and the change of theme has to
    // wait for this stinger.
    for (int count = 0; count < 9; ++count)
        queue({.type = velmo_event_type_stinger, .wait = 9000, .level = 1, .stinger_name = "hit"});
    queue({.theme = 1});
    // When this is queued, stinger 2 is valid, because the queued change leads to "u". When it's
    // carried out, it has overtaken that change and "t" is still playing, where track 2 doesn't
    // exist.
    queue({.flags = velmo_event_flag_overtake, .level = 0, .stinger = 2});
    renderUntil(2 * test::beatFrames);
    // The ninth stinger and the change to "u" are left.
    EXPECT_EQ(velmo_get_event_count(mixer), 2u);
    // Silence instead of the loop's 0.25 shows that the event took effect although its stinger was
    // missing.
    EXPECT_EQ(heard.back(), 0);
}

TEST_F(Events, ARampStartsAfterItsWaitTimeInMilliseconds)
{
    mixer.feed("b", 0.5f);
    start({});
    velmo_event event = sendEvent(-20);
    event.wait = 1000;
    queue(event);
    renderUntil(50'000);
    const auto change = std::ranges::find_if(heard, [](float sample) { return sample < 0.49f; }) - heard.begin();
    // 1000 ms are 48,000 frames here. The start may be off by one tweener step.
    EXPECT_NEAR(change, 48'000, mixer->tweener_step_frames);

    event.volume = 0;
    // Negative times count as 0, so a single block is enough to reach the new volume.
    event.wait = event.time = -5;
    queue(event);
    require(renderBlock());
    EXPECT_EQ(sendVolume(), 0);
}

// Sixteen queued ramps and one that is started directly make 17 tweeners. The queued ones don't
// wait for each other: once the first is carried out, the next is at the front, so one block
// starts them all.
TEST_F(Events, MemoryForQueuedRampsIsReservedBeforeTheRender)
{
    require(velmo_add_effect(mixer, "b", 1, "Equalizer"));
    start({});
    for (uint8_t parameter = 0; parameter < 16; ++parameter)
        queue({.type = velmo_event_type_effect_parameter,
               .bus = sendingBus,
               .slot = 1,
               .parameter = parameter,
               .value = velmo_double_parameter(1),
               .time = 1000});
    // Takes up a tweener while sixteen events are still waiting for theirs.
    require(velmo_set_send_volume(mixer, "b", 9, -3, 1000));
    // Read after everything is queued, so that only calls made by the render would change the
    // count.
    const uint64_t calls = memory.calls();
    require(renderBlock());
    EXPECT_EQ(memory.calls(), calls);
    EXPECT_EQ(mixer->tweeners.size, 17u);
}

TEST_F(Events, StartingWithAPresetRunsItsFirstEventAndQueuesTheOthers)
{
    addPreset("empty", {});
    addPreset("three", {{.theme = 1}, sendEvent(-1), sendEvent(-2)});
    EXPECT_EQ(velmo_start_with_action_preset(mixer, "empty"), velmo_error_actionpresetempty);
    require(velmo_set_action_preset_required_initial_theme(mixer, "three", "t"));
    EXPECT_EQ(velmo_start_with_action_preset(mixer, "three"), velmo_error_forbidden);
    // This call fails, yet the start that was forbidden before succeeds below. So the earlier
    // requirement no longer applies after it.
    EXPECT_EQ(velmo_set_action_preset_required_initial_theme(mixer, "three", "none"), velmo_error_themenotfound);

    require(velmo_start_with_action_preset(mixer, "three"));
    EXPECT_EQ(velmo_get_active_theme_index(mixer, nullptr), 1);
    EXPECT_EQ(velmo_get_event_count(mixer), 2u);
    velmo_event event;
    require(velmo_get_event(mixer, 0, &event));
    // The volume -1 belongs to the preset's second event, so the first one isn't in the queue any
    // more.
    EXPECT_EQ(event.volume, -1);
    EXPECT_EQ(velmo_get_event(mixer, 2, &event), velmo_error_invalidinput);
}

TEST_F(Events, APresetThatBeginsWithAStingerNeedsARequiredTheme)
{
    addPreset("p", {{.stinger = stingerTrack}});
    const velmo_event other{.theme = 1};
    // The preset doesn't say which theme its stinger belongs to, and this blocks the start even
    // though the start uses another event.
    EXPECT_EQ(velmo_start(mixer, &other), velmo_error_actionpresetneedsexplicittheme);
    require(velmo_set_action_preset_required_initial_theme(mixer, "p", "t"));
    EXPECT_EQ(velmo_run_action_preset(mixer, "p"), velmo_error_notrunning);
    start(other);
    EXPECT_EQ(velmo_run_action_preset(mixer, "p"), velmo_error_requiredthememismatch);
    // Selects theme 0 again. No block is rendered before the next call, so the preset's
    // requirement is compared with the theme after the queued events.
    queue({});
    EXPECT_EQ(velmo_run_action_preset(mixer, "p"), velmo_success);
}

TEST_F(Events, RemovingAnElementRemovesThePresetsThatReferToItAndRenumbersTheOthers)
{
    addPreset("loop", {{.type = velmo_event_type_track, .track = loopTrack}});
    // Bus 2 belongs to the track "loop", and bus 3 below to "hit". These presets refer to a track
    // through its bus alone.
    addPreset("loop's bus", {{.type = velmo_event_type_effect_parameter, .bus = 2}});
    addPreset("hit", {{.stinger = stingerTrack}});
    addPreset("hit's bus", {{.type = velmo_event_type_effect_parameter, .bus = 3}});
    addPreset("u", {{.theme = 1}});

    bool references = false;
    require(velmo_action_preset_references_track(mixer, "loop's bus", "t", "loop", &references));
    EXPECT_TRUE(references);
    require(velmo_action_preset_references_theme(mixer, "hit's bus", "t", &references));
    EXPECT_TRUE(references);
    require(velmo_action_preset_references_theme(mixer, "u", "t", &references));
    EXPECT_FALSE(references);
    // The bus of a track can't be looked up as a user bus.
    EXPECT_EQ(velmo_action_preset_references_user_bus(mixer, "u", "t/hit", &references), velmo_error_busnotfound);

    require(velmo_remove_track(mixer, "t", "loop"));
    // "loop" and "loop's bus" are gone. In the others, the stinger moves from 1 to 0 and the bus
    // from 3 to 2.
    EXPECT_EQ(velmo_get_action_preset_count(mixer), 3u);
    EXPECT_EQ(firstEventOf("hit").stinger, 0);
    EXPECT_EQ(firstEventOf("hit's bus").bus, 2);
    require(velmo_remove_theme(mixer, "t"));
    // Both presets for "hit" went with theme "t", and "u" moved from theme 1 to 0.
    EXPECT_EQ(velmo_get_action_preset_count(mixer), 1u);
    EXPECT_EQ(firstEventOf("u").theme, 0);
}

TEST_F(Events, RemovingAGeneratorRemovesThePresetsThatReferToItsBus)
{
    addPlayer();
    mixer.addBus("later");
    // The lookup returns the index plus 1, hence the subtraction.
    const auto generatorsBus =
        static_cast<int32_t>(velmo_call_locked(mixer, velmo_mixer_find_generator_bus_by_name, "x") - 1);
    addPreset("x", {{.type = velmo_event_type_effect_parameter, .bus = generatorsBus}});
    // "later" was added right after the generator, so its bus has the next index and must move
    // down by one when the generator is removed.
    addPreset("later", {{.type = velmo_event_type_effect_parameter, .bus = generatorsBus + 1}});

    bool references = false;
    require(velmo_action_preset_references_generator(mixer, "x", "x", &references));
    EXPECT_TRUE(references);
    require(velmo_action_preset_references_generator(mixer, "later", "x", &references));
    EXPECT_FALSE(references);

    require(velmo_remove_generator(mixer, "x"));
    EXPECT_EQ(velmo_get_action_preset_count(mixer), 1u);
    EXPECT_EQ(firstEventOf("later").bus, generatorsBus);
}

} // namespace
