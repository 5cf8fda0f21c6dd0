#include "effects/velmo_builtin_effects.h"
#include "streaming/velmo_wave_decoder.h"
#include "testing/StreamingRig.h"

#include <gtest/gtest.h>

#include <cstring>

namespace
{

TEST(DecoderRegistry, AcceptsCompleteDecodersWithNewNamesBeforeFilesAreAdded)
{
    test::StreamingRig rig;
    velmo_decoder decoder = velmo_wave_decoder;
    EXPECT_EQ(velmo_register_custom_decoder(rig, &decoder), velmo_error_duplicate);
    EXPECT_EQ(velmo_register_custom_decoder(rig, nullptr), velmo_error_invalidinput);
    std::memset(decoder.name, 'x', sizeof decoder.name);
    EXPECT_EQ(velmo_register_custom_decoder(rig, &decoder), velmo_error_invalidinput);

    std::strcpy(decoder.name, "wave");
    velmo_decoder incomplete = decoder;
    incomplete.seek = nullptr;
    EXPECT_EQ(velmo_register_custom_decoder(rig, &incomplete), velmo_error_invalidinput);
    EXPECT_EQ(velmo_register_custom_decoder(rig, &decoder), velmo_success);
    EXPECT_EQ(velmo_get_decoder_count(rig), 3u);

    rig.add("a.wav");
    EXPECT_EQ(velmo_register_custom_decoder(rig, &incomplete), velmo_error_forbidden);
    rig.mixer.start();
    EXPECT_EQ(velmo_register_custom_decoder(rig, nullptr), velmo_error_running);
}

TEST(DecoderRegistry, FindsDecodersByIndexAndByName)
{
    test::TestMixer mixer;
    velmo_decoder found{};
    EXPECT_EQ(velmo_get_decoder(mixer, 1, &found), velmo_success);
    EXPECT_STREQ(found.name, "Ogg Vorbis");
    EXPECT_EQ(velmo_get_decoder(mixer, 2, &found), velmo_error_invalidinput);
    EXPECT_EQ(velmo_get_decoder_by_name(mixer, "Wave", &found), velmo_success);
    EXPECT_EQ(found.read, velmo_wave_decoder.read);
    EXPECT_EQ(velmo_get_decoder_by_name(mixer, "wave", nullptr), velmo_error_decodernotfound);
    EXPECT_EQ(velmo_get_decoder_by_name(mixer, "sixteen letters!", nullptr), velmo_error_invalidinput);
}

TEST(EffectRegistry, RefusesEffectsThatTheMixerCouldNotRun)
{
    using Effect = velmo_custom_effect;
    const std::pair<void (*)(Effect&), velmo_result> cases[] = {
        {[](Effect& effect) { effect.info.name[0] = '\0'; }, velmo_error_invalidinput},
        {[](Effect& effect) { effect.info.input_count = 9; }, velmo_error_invalidinput},
        {[](Effect& effect) { effect.set_parameter = nullptr; }, velmo_error_invalidinput},
        {[](Effect& effect) { effect.process = nullptr; }, velmo_error_invalidinput},
        {[](Effect& effect) { std::strcpy(effect.info.name, "Reverb"); }, velmo_error_duplicate},
        {[](Effect& effect) { effect.info.supports_sample_rate = [](uint32_t rate, void*) { return rate == 44100; }; },
         velmo_error_mustsupportsamplerate},
        {[](Effect& effect) { effect.info.supports_channels = [](uint8_t count, void*) { return count == 2; }; },
         velmo_error_mustsupportchannelmapping},
        {[](Effect& effect)
         {
             effect.info.parameter_count = 0;
             effect.set_parameter = nullptr;
         },
         velmo_success},
    };
    test::TestMixer mixer;
    for (int row = 0; const auto& [change, expected] : cases)
    {
        Effect effect = *velmo_builtin_effects[0];
        std::strcpy(effect.info.name, "Mine");
        change(effect);
        EXPECT_EQ(velmo_register_custom_effect(mixer, &effect), expected) << "row " << row;
        ++row;
    }

    velmo_effect_info info{};
    EXPECT_EQ(velmo_get_effect_count(mixer), 7u);
    EXPECT_EQ(velmo_get_effect_info(mixer, 6, &info), velmo_success);
    EXPECT_STREQ(info.name, "Mine");
    EXPECT_EQ(velmo_get_effect_info(mixer, 7, &info), velmo_error_invalidinput);
    EXPECT_EQ(velmo_get_effect_info_by_name(mixer, "Equalizer", &info), velmo_success);
    EXPECT_EQ(info.parameter_count, 30);
    EXPECT_EQ(velmo_get_effect_info_by_name(mixer, "Yours", &info), velmo_error_effectnotfound);
}

} // namespace
