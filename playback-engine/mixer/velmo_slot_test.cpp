/*
 * Tests effects and sends in bus slots through the public functions, using a small mixer and a
 * probe effect. Most tests share a fixture in which slot 2 of bus "a" feeds input 1 of the probe
 * in slot 3 of bus "b". Some check only the error codes, including which error wins when several
 * apply. Others feed a constant level into a bus, render a block and compare the level that
 * arrives.
 */
#include "mixer/velmo_slot.h"

#include "mixer/velmo_mixer.h"
#include "testing/ProbeEffect.h"
#include "testing/TestMixer.h"

#include <gmock/gmock.h>

#include <cmath>

namespace
{

using test::require;
using testing::ElementsAre;

/// Bus "a" sends to the side chain of a test effect on bus "b".
struct Slots : testing::Test
{
    Slots()
    {
        // The effect has to be registered before it can be added by name below.
        probe.registerWith(mixer);
        mixer.addBusWithoutSend("a");
        mixer.addBusWithoutSend("b");
        require(velmo_add_effect(mixer, "b", 3, "Probe"));
        require(velmo_add_send_to_effect(mixer, "a", 2, "b", 3, 1, 0));
    }

    velmo_slot_type typeOf(const char* bus, uint8_t slot)
    {
        velmo_slot_type type = velmo_slot_type_empty;
        require(velmo_get_slot_type(mixer, bus, slot, &type));
        return type;
    }

    // Declared before `mixer`, so it is destroyed after it and outlives the instances that the
    // mixer holds.
    test::ProbeEffect probe;
    test::TestMixer mixer;
    char text[velmo_bus_name_capacity] = {};
    uint8_t number = 0;
    velmo_effect_parameter value = velmo_double_parameter(1);
};

TEST_F(Slots, ANewBusHasAVolumeAndASendToMain)
{
    mixer.addBus("c");
    require(velmo_get_effect_name(mixer, "c", 0, text));
    EXPECT_STREQ(text, "Volume");

    // Starts at 1 so that the comparison with 0 below proves that the call has written the volume.
    double volume = 1;
    require(velmo_get_send_volume(mixer, "c", 9, &volume, nullptr));
    require(velmo_get_send_destination_bus_info(mixer, "c", 9, text, &number));
    EXPECT_EQ(volume, 0);
    EXPECT_STREQ(text, "main");
    EXPECT_EQ(number, 0);
    // Bus "a" was added without a send, so its slot 9 is empty, unlike that of "c".
    EXPECT_EQ(typeOf("a", 9), velmo_slot_type_empty);
}

TEST_F(Slots, InvalidRequestsToAddAnEffectAreRefused)
{
    // The slots of a bus are numbered 0 to 9, so 10 is the first invalid one.
    EXPECT_EQ(velmo_add_effect(mixer, "a", 10, "Probe"), velmo_error_invalidinput);
    EXPECT_EQ(velmo_add_effect(mixer, "a", 1, ""), velmo_error_invalidinput);
    EXPECT_EQ(velmo_add_effect(mixer, "a", 0, "Probe"), velmo_error_forbidden);
    // Both the effect and the bus are unknown here, because names are case-sensitive. The effect
    // is looked up first, so its error wins. The next line, with the right spelling, gets as far
    // as the bus.
    EXPECT_EQ(velmo_add_effect(mixer, "none", 1, "probe"), velmo_error_effectnotfound);
    EXPECT_EQ(velmo_add_effect(mixer, "none", 1, "Probe"), velmo_error_busnotfound);
    EXPECT_EQ(velmo_add_effect(mixer, "a", 2, "Probe"), velmo_error_slotnotempty);
    // Called through velmo_call_locked() to pass a version, here 3, which the probe doesn't
    // accept.
    EXPECT_EQ(velmo_call_locked(mixer, velmo_mixer_add_effect, "a", 1, "Probe", true, 3, false, false),
              velmo_error_incompatibleversion);
    probe.highestSampleRate = 44100;
    EXPECT_EQ(velmo_add_effect(mixer, "a", 1, "Probe"), velmo_error_unsupportedsamplerate);
    // The limit just set applies to the probe only. This name also shows that '/' is allowed in
    // effect names.
    EXPECT_EQ(velmo_add_effect(mixer, "a", 1, "Compressor/Limiter"), velmo_success);
}

TEST_F(Slots, InvalidRequestsToAddASendAreRefused)
{
    EXPECT_EQ(velmo_add_send_to_bus(mixer, "a", 1, "b", 0, NAN), velmo_error_invalidinput);
    EXPECT_EQ(velmo_add_send_to_bus(mixer, "a", 1, "b", 0, 100.5), velmo_error_invalidinput);
    // The slot number is invalid as well, but the buses are looked up before the slots are
    // checked.
    EXPECT_EQ(velmo_add_send_to_bus(mixer, "a", 10, "none", 0, 0), velmo_error_busnotfound);
    EXPECT_EQ(velmo_add_send_to_bus(mixer, "a", 1, "b", 10, 0), velmo_error_invalidinput);
    EXPECT_EQ(velmo_add_send_to_bus(mixer, "a", 1, "a", 5, 0), velmo_error_forbidden);
    EXPECT_EQ(velmo_add_send_to_bus(mixer, "a", 0, "b", 0, 0), velmo_error_slotnotempty);
    EXPECT_EQ(velmo_add_send_to_effect(mixer, "a", 1, "b", 4, 0, 0), velmo_error_notaneffectslot);
    EXPECT_EQ(velmo_add_send_to_effect(mixer, "a", 1, "b", 3, 2, 0), velmo_error_effectinputnotfound);
    // None of the refused calls above may leave a record in slot 1.
    EXPECT_EQ(typeOf("a", 1), velmo_slot_type_empty);
}

TEST_F(Slots, OperationsNeedTheRightKindOfSlot)
{
    EXPECT_EQ(velmo_clear_slot(mixer, "a", 0, false), velmo_error_forbidden);
    EXPECT_EQ(velmo_clear_slot(mixer, "a", 1, false), velmo_error_slotempty);
    EXPECT_EQ(velmo_clear_slot(mixer, "a", 10, false), velmo_error_invalidinput);
    EXPECT_EQ(velmo_clear_slot(mixer, "none", 10, false), velmo_error_busnotfound);
    EXPECT_EQ(velmo_get_effect_name(mixer, "a", 2, text), velmo_error_notaneffectslot);
    // The probe has a single parameter, so index 1 is out of range. With index 0 and a bool, the
    // request gets as far as the effect, which refuses the type.
    EXPECT_EQ(velmo_set_effect_parameter(mixer, "b", 3, 1, value, 0), velmo_error_invalidinput);
    EXPECT_EQ(velmo_set_effect_parameter(mixer, "b", 3, 0, {.type = 3}, 0), velmo_error_invalidinput);
    EXPECT_EQ(velmo_set_effect_parameter(mixer, "b", 3, 0, velmo_bool_parameter(true), 0), velmo_error_effecterror);
    EXPECT_EQ(velmo_get_effect_parameter(mixer, "b", 3, 1, &value, nullptr), velmo_error_invalidinput);
    EXPECT_EQ(velmo_set_send_volume(mixer, "b", 3, 0, 0), velmo_error_notasendslot);
    EXPECT_EQ(velmo_set_send_volume(mixer, "a", 2, -101, 0), velmo_error_invalidinput);
    EXPECT_EQ(velmo_get_send_destination_effect_info(mixer, "b", 3, text, &number), velmo_error_notaneffectsendslot);
}

TEST_F(Slots, SlotsCanOnlyBeChangedWhileTheMixerIsStopped)
{
    mixer.start();
    EXPECT_EQ(velmo_add_effect(mixer, "a", 1, "Probe"), velmo_error_running);
    EXPECT_EQ(velmo_add_send_to_bus(mixer, "a", 1, "b", 0, 0), velmo_error_running);
    EXPECT_EQ(velmo_add_send_to_effect(mixer, "a", 1, "b", 3, 0, 0), velmo_error_running);
    EXPECT_EQ(velmo_clear_slot(mixer, "a", 2, false), velmo_error_running);
}

TEST_F(Slots, ASendIntoAnEffectInputReachesThatInputOnly)
{
    require(velmo_get_send_destination_effect_info(mixer, "a", 2, text, &number));
    EXPECT_STREQ(text, "Probe");
    EXPECT_EQ(number, 1);

    // Add another effect with two inputs in slot 1. This changes the indices of the inputs of slot 3 in
    // `input_buffers`, but the send must still reach the same input.
    require(velmo_add_effect(mixer, "b", 1, "Probe"));
    mixer.feed("a", 2);
    mixer.start();
    // The level of 2 passes the send unchanged at 0 dB and is then scaled by the weight of the
    // side chain. If it arrived at another input, the result would differ.
    EXPECT_EQ(mixer.render().level("b"), 2 * test::ProbeEffect::sideChainWeight);
}

TEST_F(Slots, RemovingAnEffectTurnsSendsToItsInputsIntoNormalSends)
{
    ASSERT_EQ(velmo_clear_slot(mixer, "b", 3, false), velmo_success);
    EXPECT_EQ(typeOf("a", 2), velmo_slot_type_send);

    mixer.feed("a", 2);
    mixer.start();
    // The send now adds to the signal of the bus itself, so the level arrives without the side
    // chain weight.
    EXPECT_EQ(mixer.render().level("b"), 2);
}

TEST_F(Slots, RemovingAnEffectCanAlsoRemoveSendsToItsInputs)
{
    // Slot 2 of "a" feeds slot 3 of "b", which comes before slot 5 of "b". A send from there to
    // slot 0 of "a" would close the loop. Once the first send is gone, the same request succeeds,
    // which shows that its dependency was removed too.
    ASSERT_EQ(velmo_add_send_to_bus(mixer, "b", 5, "a", 0, 0), velmo_error_cyclic);
    ASSERT_EQ(velmo_clear_slot(mixer, "b", 3, true), velmo_success);
    EXPECT_EQ(typeOf("a", 2), velmo_slot_type_empty);
    EXPECT_EQ(velmo_add_send_to_bus(mixer, "b", 5, "a", 0, 0), velmo_success);
}

TEST(Sends, TwoBusesMayFeedEachOtherButNotInACycle)
{
    test::TestMixer mixer;
    mixer.addBusWithoutSend("A");
    mixer.addBusWithoutSend("B");
    require(velmo_add_send_to_bus(mixer, "A", 3, "B", 0, 0));
    // Slot 2 of "A" runs before slot 3, which feeds "B", so "B" would wait for itself. Slot 4
    // comes after the send, so audio may return there.
    EXPECT_EQ(velmo_add_send_to_bus(mixer, "B", 5, "A", 2, 0), velmo_error_cyclic);
    EXPECT_EQ(velmo_add_send_to_bus(mixer, "B", 5, "A", 4, 0), velmo_success);

    mixer.feed("A", 0.25f);
    mixer.start();
    const test::Rendered block = mixer.render();
    // "A" can't finish until "B" has sent its audio back, so "B" is done first.
    EXPECT_THAT(block.order, ElementsAre("B", "A"));
    EXPECT_EQ(block.level("B"), 0.25f);
    // Bus "B" sends the audio back to slot 4 of bus "A". This slot is empty, but the mixer still has to add the audio
    // there: 0.25 + 0.25 = 0.5.
    EXPECT_EQ(block.level("A"), 0.5f);
}

} // namespace
