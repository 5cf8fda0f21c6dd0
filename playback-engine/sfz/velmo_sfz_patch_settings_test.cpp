#include "mixer/velmo_mixer.h"
#include "sfz/velmo_sfz_patch.h"
#include "testing/SfzTexts.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{

class SfzPatchSettings : public testing::Test
{
protected:
    SfzPatchSettings() { sfz.add("<region> sample=a.wav seq_length=3 <region> sample=b.wav seq_length=2"); }

    /// Tests the setter and the getter of a setting. The setter must store `accepted` in patch 1, reject the values in
    /// `refused`, and leave patch 0 unchanged.
    template <typename Value>
    void expectStores(velmo_result (*set)(velmo_mixer*, const char*, uint32_t, Value),
                      velmo_result (*get)(velmo_mixer*, const char*, uint32_t, Value*), double initial, double accepted,
                      std::initializer_list<double> refused = {})
    {
        SCOPED_TRACE(accepted);
        const auto read = [&](uint32_t patch)
        {
            Value value{};
            EXPECT_EQ(get(sfz.mixer, "x", patch, &value), velmo_success);
            return value;
        };

        EXPECT_EQ(read(1), initial);
        EXPECT_EQ(set(sfz.mixer, "x", 1, static_cast<Value>(accepted)), velmo_success);
        for (const double value : refused)
            EXPECT_EQ(set(sfz.mixer, "x", 1, static_cast<Value>(value)), velmo_error_invalidinput);
        EXPECT_EQ(set(sfz.mixer, "x", 2, Value{}), velmo_error_invalidinput);
        EXPECT_EQ(set(sfz.mixer, "y", 1, Value{}), velmo_error_generatornotfound);
        EXPECT_EQ(get(sfz.mixer, "x", 1, nullptr), velmo_error_invalidinput);
        EXPECT_EQ(read(1), accepted);
        EXPECT_EQ(read(0), initial);
    }

    std::string destination()
    {
        char name[velmo_bus_name_capacity] = {};
        EXPECT_EQ(velmo_mixer_sfz_player_generator_get_patch_destination_bus(sfz.mixer, "x", 0, name), velmo_success);
        return name;
    }

    test::SfzTexts sfz;
    const velmo_lock_guard lock{&sfz.mixer->mixer_lock};
    velmo_sfz_patch* first = sfz.add("<region> sample=a.wav");
};

} // namespace

TEST_F(SfzPatchSettings, EachSettingIsStoredForOnePatchOnly)
{
    expectStores(velmo_sfz_player_generator_set_patch_input_channel, velmo_sfz_player_generator_get_patch_input_channel,
                 0, 16, {17});
    expectStores(velmo_sfz_player_generator_set_patch_input_port, velmo_sfz_player_generator_get_patch_input_port, 0,
                 300);
    expectStores(velmo_sfz_player_generator_set_patch_state, velmo_sfz_player_generator_get_patch_state, 0, 0x122);
    expectStores(velmo_mixer_sfz_player_generator_set_patch_volume, velmo_sfz_player_generator_get_patch_volume, 0,
                 -100, {NAN, 101, -INFINITY});
    expectStores(velmo_mixer_sfz_player_generator_set_patch_pan, velmo_sfz_player_generator_get_patch_pan, 0, 100,
                 {-100.5, NAN});
    expectStores(velmo_mixer_sfz_player_generator_set_patch_tune, velmo_sfz_player_generator_get_patch_tune, 0, 1200,
                 {9601, NAN});
    expectStores(velmo_mixer_sfz_player_generator_set_patch_dynamics_expansion,
                 velmo_sfz_player_generator_get_patch_dynamics_expansion, 0, -80, {NAN});
    expectStores(velmo_sfz_player_generator_set_patch_dynamics_expansion_controller,
                 velmo_sfz_player_generator_get_patch_dynamics_expansion_controller, 11, -1, {-2});
    expectStores(velmo_sfz_player_generator_set_patch_soft_voice_limit,
                 velmo_sfz_player_generator_get_patch_soft_voice_limit, 0, 32);
    expectStores(velmo_sfz_player_generator_set_patch_hard_voice_limit,
                 velmo_sfz_player_generator_get_patch_hard_voice_limit, 0, 64);
    expectStores(velmo_mixer_sfz_player_generator_set_patch_soft_voice_fade_out_time,
                 velmo_sfz_player_generator_get_patch_soft_voice_fade_out_time, 0.1, 0.5, {-1, INFINITY});
    expectStores(velmo_mixer_sfz_player_generator_set_patch_legato_same_note_release_time,
                 velmo_mixer_sfz_player_generator_get_patch_legato_same_note_release_time, 0, 0.25, {-1, NAN});
    expectStores(velmo_mixer_sfz_player_generator_set_patch_legato_release_volume_range,
                 velmo_mixer_sfz_player_generator_get_patch_legato_release_volume_range, 0, 12, {-1, 145, NAN});

    EXPECT_EQ(velmo_sfz_patch_get_tuning_factor(sfz.patch(1)), 0.5);
}

TEST_F(SfzPatchSettings, SettingsWithoutAGetterAreValidatedToo)
{
    EXPECT_EQ(velmo_sfz_player_generator_set_patch_cluster(sfz.mixer, "x", 0, 0), velmo_success);
    EXPECT_EQ(velmo_sfz_player_generator_set_patch_cluster(sfz.mixer, "x", 0, 1), velmo_error_invalidinput);
    EXPECT_EQ(velmo_mixer_sfz_player_generator_set_patch_sequence_counters_reset_time(sfz.mixer, "x", 0, -1),
              velmo_error_invalidinput);
    EXPECT_EQ(velmo_mixer_sfz_player_generator_set_patch_legato_configuration(sfz.mixer, "x", 0, 2, 1, 0, 0),
              velmo_success);
    EXPECT_EQ(velmo_mixer_sfz_player_generator_set_patch_legato_configuration(sfz.mixer, "x", 0, 3, 3, 3, NAN),
              velmo_error_invalidinput);
    EXPECT_EQ(first->settings.legato_amplitude_time.low, 2);
}

TEST_F(SfzPatchSettings, TheGreatestSequenceCounterIsTheGreatestSequenceLength)
{
    uint8_t length = 0;
    EXPECT_EQ(velmo_sfz_player_generator_get_patch_greatest_sequence_counter(sfz.mixer, "x", 0, &length),
              velmo_success);
    EXPECT_EQ(length, 1);
    EXPECT_EQ(velmo_sfz_player_generator_get_patch_greatest_sequence_counter(sfz.mixer, "x", 1, &length),
              velmo_success);
    EXPECT_EQ(length, 3);
}

TEST_F(SfzPatchSettings, TheDestinationBusIsSelectedByItsName)
{
    ASSERT_EQ(velmo_add_bus(sfz.mixer, "3 4", true), velmo_success);
    EXPECT_EQ(destination(), "x");
    for (const char* bus : {"main", "x", "3 4"})
    {
        EXPECT_EQ(velmo_sfz_player_generator_set_patch_destination_bus(sfz.mixer, "x", 0, bus), velmo_success);
        EXPECT_EQ(destination(), bus);
    }
    EXPECT_EQ(velmo_sfz_player_generator_set_patch_destination_bus(sfz.mixer, "x", 0, "nope"), velmo_error_busnotfound);
    EXPECT_EQ(destination(), "3 4");
}
