/*
 * Tests how buses, including those of generators, are named, found, added, removed and rendered.
 * Each test builds its own mixer, changes it through the public functions and compares error
 * codes, names or a rendered block. To check routing, a test feeds a constant level into one bus
 * and looks at which buses were rendered or what level arrived.
 */
#include "mixer/velmo_bus.h"

#include "mixer/velmo_mixer.h"
#include "testing/CountingMemory.h"
#include "testing/TestMixer.h"

#include <gmock/gmock.h>

namespace
{

using test::require;
using test::TestMixer;
using testing::ElementsAre;

// Asks for the names at index 0, 1, 2 and so on until the mixer reports an error. The number of
// names collected so far is the next index.
std::vector<std::string> busNames(velmo_mixer* mixer)
{
    std::vector<std::string> names;
    char name[velmo_bus_name_capacity];
    while (velmo_get_bus_name(mixer, static_cast<uint32_t>(names.size()), name) == velmo_success)
        names.push_back(name);
    return names;
}

TEST(Buses, BusAndGeneratorNamesFollowTheSameRulesAndMustBeUnique)
{
    TestMixer mixer;
    mixer.addBus("a");
    require(velmo_add_sfz_player_generator(mixer, "x"));

    const std::string tooLong(32, 'n');
    // A refused name must leave the mixer unchanged, because the later cases expect the same names
    // to be taken. An element's current name also counts as taken: renaming "a" to "a" is a
    // duplicate.
    const std::pair<const char*, velmo_result> cases[] = {
        {nullptr, velmo_error_invalidinput}, {"", velmo_error_invalidinput},
        {"a/b", velmo_error_invalidinput},   {tooLong.c_str(), velmo_error_invalidinput},
        {"main", velmo_error_duplicate},     {"a", velmo_error_duplicate},
        {"x", velmo_error_duplicate},
    };
    for (const auto& [name, expected] : cases)
    {
        SCOPED_TRACE(name ? name : "null");
        EXPECT_EQ(velmo_add_bus(mixer, name, false), expected);
        EXPECT_EQ(velmo_add_sfz_player_generator(mixer, name), expected);
        EXPECT_EQ(velmo_set_bus_name(mixer, "a", name), expected);
        EXPECT_EQ(velmo_set_generator_name(mixer, "x", name), expected);
    }

    const std::string longest(31, 'n');
    EXPECT_EQ(velmo_set_bus_name(mixer, "a", longest.c_str()), velmo_success);
    // Bus "x" exists, but it belongs to a generator. Only renaming the generator changes its name,
    // as the list below shows.
    EXPECT_EQ(velmo_set_bus_name(mixer, "x", "y"), velmo_error_busnotfound);
    EXPECT_EQ(velmo_set_generator_name(mixer, "main", "y"), velmo_error_generatornotfound);
    EXPECT_EQ(velmo_set_generator_name(mixer, "x", "y"), velmo_success);
    EXPECT_THAT(busNames(mixer), ElementsAre("main", longest, "y"));

    uint32_t index = 9;
    EXPECT_EQ(velmo_get_bus_index(mixer, "y", &index), velmo_success);
    EXPECT_EQ(index, 2u);
    for (const char* unknown : {"x", "", "t/y", static_cast<const char*>(nullptr)})
        EXPECT_EQ(velmo_get_bus_index(mixer, unknown, &index), velmo_error_busnotfound);
    // A failed lookup replaces the earlier 2 with 0. This is also the index of the first bus, so
    // callers have to check the result.
    EXPECT_EQ(index, 0u);
}

TEST(Buses, IfThereIsNoMainBusABusWithADefaultSendCannotBeAdded)
{
    TestMixer mixer;
    require(velmo_set_bus_name(mixer, "main", "out"));
    EXPECT_EQ(velmo_add_bus(mixer, "a", false), velmo_error_busnotfound);
    EXPECT_EQ(velmo_add_sfz_player_generator(mixer, "x"), velmo_error_busnotfound);
    // The name "main" stays reserved, even though no bus has it at this point.
    EXPECT_EQ(velmo_add_bus(mixer, "main", false), velmo_error_forbidden);
    EXPECT_THAT(busNames(mixer), ElementsAre("out"));
    EXPECT_EQ(velmo_get_generator_count(mixer), 0u);
}

TEST(Buses, OnlyAUserBusOfAStoppedMixerCanBeRemoved)
{
    TestMixer mixer;
    mixer.addBus("a");
    require(velmo_add_sfz_player_generator(mixer, "x"));
    EXPECT_EQ(velmo_remove_bus(mixer, "main"), velmo_error_forbidden);
    EXPECT_EQ(velmo_remove_bus(mixer, "t/a"), velmo_error_invalidinput);
    EXPECT_EQ(velmo_remove_bus(mixer, "x"), velmo_error_busnotfound);
    EXPECT_EQ(velmo_remove_generator(mixer, "a"), velmo_error_generatornotfound);
    mixer.start();
    EXPECT_EQ(velmo_remove_bus(mixer, "a"), velmo_error_running);
    EXPECT_EQ(velmo_remove_generator(mixer, "x"), velmo_error_running);
}

TEST(Buses, RemovingABusRemovesTheSendsToItAndRenumbersTheOtherBuses)
{
    TestMixer mixer;
    for (const char* name : {"gone", "source", "target", "other"})
        mixer.addBusWithoutSend(name);
    require(velmo_add_send_to_bus(mixer, "source", 1, "gone", 0, 0));
    // Here "target" has index 3 and "other" has 4. Without "gone" they become 2 and 3, so a send
    // that kept index 3 would feed "other".
    require(velmo_add_send_to_bus(mixer, "source", 2, "target", 0, 0));
    require(velmo_add_send_to_bus(mixer, "gone", 1, "other", 0, 0));
    mixer.feed("source", 0.5f);

    ASSERT_EQ(velmo_remove_bus(mixer, "gone"), velmo_success);
    velmo_slot_type type = velmo_slot_type_send;
    require(velmo_get_slot_type(mixer, "source", 1, &type));
    EXPECT_EQ(type, velmo_slot_type_empty);

    mixer.start();
    const test::Rendered block = mixer.render();
    EXPECT_THAT(block.order, ElementsAre("source", "target"));
    EXPECT_EQ(block.level("target"), 0.5f);
}

TEST(Buses, RemovingAGeneratorKeepsTheBusesOfTheOthers)
{
    TestMixer mixer;
    for (const char* name : {"x", "y", "z"})
        require(velmo_add_sfz_player_generator(mixer, name));
    mixer.feed("z", 0.25f);

    // The bus of "z" moves from index 3 to 2, and the generator from 2 to 1. The input of "z" has
    // to move along with its bus.
    ASSERT_EQ(velmo_remove_generator(mixer, "y"), velmo_success);
    EXPECT_THAT(busNames(mixer), ElementsAre("main", "x", "z"));
    char name[velmo_name_capacity];
    require(velmo_get_generator_name(mixer, 1, name));
    EXPECT_STREQ(name, "z");
    EXPECT_EQ(velmo_get_generator_name(mixer, 2, name), velmo_error_invalidinput);

    mixer.start();
    EXPECT_THAT(mixer.render().order, ElementsAre("z", "main"));
}

TEST(Buses, AFailedAdditionDoesNotDisturbARunningMixer)
{
    const std::function<velmo_result(velmo_mixer*)> additions[] = {
        [](velmo_mixer* mixer) { return velmo_add_bus(mixer, "new", false); },
        [](velmo_mixer* mixer) { return velmo_add_sfz_player_generator(mixer, "new"); },
    };
    for (const auto& add : additions)
    {
        bool refused = true;
        // Lets the first memory request of the addition fail, then the second one in a new mixer,
        // and so on. The loop ends when the addition needs fewer requests than that and succeeds.
        for (uint64_t request = 1; refused; ++request)
        {
            SCOPED_TRACE(request);
            test::CountingMemory memory;
            TestMixer mixer({.memory = memory.table()});
            mixer.addBus("a");
            mixer.feed("a", 0.5f);
            mixer.start();

            memory.failAt(request);
            refused = add(mixer) != velmo_success;
            memory.failAt(UINT32_MAX);
            // Two buses come with 4 buffers and three with 6, so a refused addition must not leave
            // extra buffers behind.
            EXPECT_EQ(velmo_mixer_get_allocated_buffers(mixer), refused ? 4u : 6u);
            EXPECT_EQ(mixer.render().level("main"), 0.5f);

            // After a refusal the name must still be free, so the second attempt works. After a
            // success it is taken.
            EXPECT_EQ(add(mixer), refused ? velmo_success : velmo_error_duplicate);
            mixer.feed("new", 0.25f);
            EXPECT_EQ(mixer.render().level("main"), 0.75f);
        }
    }
}

} // namespace
