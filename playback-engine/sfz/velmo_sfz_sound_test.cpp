#include "sfz/velmo_sfz_sound.h"

#include "sfz/velmo_sfz_patch.h"
#include "testing/SfzTexts.h"

#include <gtest/gtest.h>

namespace
{

velmo_sfz_sound soundOf(const std::string& group, const std::string& region, uint8_t velocity = 127)
{
    test::SfzTexts sfz;
    const velmo_sfz_patch_content& content = sfz.add("<group> sample=a.wav " + group + " <region> " + region)->content;
    velmo_sfz_sound sound;
    velmo_sfz_sound_initialize(&sound, &content.sections, &content.regions.regions[0], velocity);
    return sound;
}

} // namespace

TEST(SfzSound, TheRegionOverridesTheGroupAndTheGroupOverridesTheDefault)
{
    const velmo_sfz_sound sound = soundOf("pan=10 volume=-3 gain_cc1=6 gain_cc2=2", "pan=20 gain_cc1=-6 delay_cc1=1");

    EXPECT_EQ(sound[velmo_sfz_op_pan], 20);
    EXPECT_EQ(sound[velmo_sfz_op_volume], -3);
    EXPECT_EQ(sound[velmo_sfz_op_bend_down], -200);
    ASSERT_EQ(sound.modulation_count, 3u);
    EXPECT_EQ(sound.modulations[0].amount, -6);
    EXPECT_EQ(sound.modulations[1].controller, 2);
    EXPECT_EQ(sound.modulations[2].opcode, velmo_sfz_op_delay_cc);
}

TEST(SfzSound, VelocityBecomesAnAmplitude)
{
    const struct
    {
        const char* group;
        const char* region;
        uint8_t velocity;
        double expected;
    } cases[] = {
        {"", "", 64, 0.25395},
        {"", "amp_veltrack=0", 1, 1},
        {"", "amp_veltrack=50", 64, 0.62698},
        {"", "amp_veltrack=-100", 127, 0},
        {"", "amp_veltrack=-100", 63, 0.75392},
        {"", "amp_veltrack=-50", 127, 0.5},
        {"", "amp_veltrack=200", 63, 0},
        {"", "amp_velcurve_40=0.8", 10, 0.2},
        {"", "amp_velcurve_27=0.5", 77, 0.75},
        {"", "amp_velcurve_127=0.5", 127, 0.5},
        {"amp_velcurve_20=0.1 amp_velcurve_40=0.9", "amp_velcurve_40=0.3", 30, 0.2},
        {"amp_velcurve_40=0.9", "amp_velcurve_40=0.3", 40, 0.3},
    };
    for (const auto& [group, region, velocity, expected] : cases)
        EXPECT_NEAR(soundOf(group, region, velocity).velocity_gain, expected, 1e-4) << region;
}

TEST(SfzSound, AnUnsetEdgeOfAControllerCrossfadeSilencesNothing)
{
    const velmo_sfz_sound sound = soundOf("xfin_locc1=10 xfin_hicc1=20", "xfin_hicc1=30 xfout_locc2=90 xfin_locc2=5");
    const auto edges = [](const velmo_sfz_controller_crossfade& fade) {
        return std::array<int, 5>{fade.controller, fade.in.low, fade.in.high, fade.out.low, fade.out.high};
    };

    ASSERT_EQ(sound.crossfade_count, 2u);
    EXPECT_EQ(edges(sound.crossfades[0]), (std::array{1, 10, 30, 127, 127}));
    EXPECT_EQ(edges(sound.crossfades[1]), (std::array{2, 5, 5, 90, 127}));
}

TEST(SfzSound, ControllersBeyondTheLimitAreIgnored)
{
    std::string opcodes;
    for (int controller = 0; controller < 128; ++controller)
        opcodes += " gain_cc" + std::to_string(controller) + "=1 xfin_hicc" + std::to_string(controller) + "=9";

    const velmo_sfz_sound sound = soundOf(opcodes, "gain_cc0=2");
    EXPECT_EQ(sound.modulation_count, velmo_sfz_max_modulations);
    EXPECT_EQ(sound.crossfade_count, velmo_sfz_max_controller_crossfades);
    EXPECT_EQ(sound.modulations[0].amount, 2);
}
