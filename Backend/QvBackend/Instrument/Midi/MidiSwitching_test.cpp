#include "QvBackend/Instrument/Midi/SwitchTimer.h"
#include "QvBackend/Instrument/testing/InstrumentRig.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using juce::MidiMessage;
using test::TestInstance;

struct MidiSwitchingTest : testing::Test, test::InstrumentRig
{
    std::vector<int> getActiveAfterBlock()
    {
        instance.render(1);
        return test::getActiveArticulations(instrument);
    }

    /// Sends `first`, waits for `milliseconds`, and sends `second`. Then waits long enough, so that the next message
    /// doesn't activate an articulation in addition to these two.
    void sendApart(const MidiMessage& first, int milliseconds, const MidiMessage& second)
    {
        const int frames = milliseconds * TestInstance::sampleRate / 1000;
        instance.send(first);
        instance.render(frames - frames % TestInstance::blockFrames);
        instance.send(second, frames % TestInstance::blockFrames);
        instance.render(TestInstance::sampleRate / 4);
    }

    /// Sends all switches at the same time, so that they can activate several articulations together. Waits first, so
    /// that the articulation of an earlier switch doesn't stay active too.
    void chooseTogether(std::initializer_list<int> switchValues)
    {
        instance.render(TestInstance::sampleRate / 4);
        for (const int value : switchValues)
            instance.send(toSwitch(value));
        for (const int value : switchValues)
            if (instrument.switchType.equals(QvArticulationSwitchType::KEYSWITCH))
                instance.noteOff(value);
    }

    MidiMessage toSwitch(int value) const
    {
        switch (instrument.switchType.get())
        {
        case QvArticulationSwitchType::PC_SWITCH: return MidiMessage::programChange(1, value);
        case QvArticulationSwitchType::CC_SWITCH: return MidiMessage::controllerEvent(1, 70, value);
        default: return MidiMessage::noteOn(1, value, 1.0f);
        }
    }

    Instrument& instrument = addInstrument(3, 2);
};

TEST(SwitchTimer, SwitchesWithin200MillisecondsFollowClosely)
{
    SwitchTimer timer;
    EXPECT_FALSE(timer.followsClosely(0, 48000));
    EXPECT_TRUE(timer.followsClosely(9600, 48000));
    EXPECT_TRUE(timer.followsClosely(19200, 48000));
    EXPECT_FALSE(timer.followsClosely(28801, 48000));
    EXPECT_FALSE(timer.followsClosely(100, 48000));
}

TEST_F(MidiSwitchingTest, AKeySwitchAffectsAllMicrophonePositions)
{
    pressAndRelease(97);
    EXPECT_TRUE(soundsOnly(listen(), {}));
    instance.noteOn(50);
    const auto outputs = listen();
    EXPECT_TRUE(soundsOnly(outputs, {{2, 50}}, 0));
    EXPECT_TRUE(soundsOnly(outputs, {{2, 50}}, 1));
}

TEST_F(MidiSwitchingTest, AKeySwitchActsAtItsPlaceInTheBlock)
{
    for (const auto& [key, frame] : {std::pair{50, 10}, {98, 300}, {52, 400}})
        instance.send(MidiMessage::noteOn(1, key, 1.0f), frame);
    EXPECT_TRUE(soundsOnly(listen(), {{1, 50}, {3, 52}}));
}

TEST_F(MidiSwitchingTest, InPolyModeKeySwitchesThatAreHeldTogetherActivateSeveralArticulations)
{
    instrument.switchMode.set(QvArticulationSwitchMode::POLY);
    instance.noteOn(97);
    EXPECT_EQ(getActiveAfterBlock(), std::vector{1});
    instance.noteOff(97, 2);
    pressAndRelease(98);
    pressAndRelease(99);
    EXPECT_EQ(getActiveAfterBlock(), (std::vector{1, 2}));

    instance.noteOff(97);
    pressAndRelease(96);
    EXPECT_EQ(getActiveAfterBlock(), std::vector{0});
}

TEST_F(MidiSwitchingTest, PresetsAreActivatedAndDeactivatedLikeArticulations)
{
    using enum QvArticulationSwitchMode;
    using enum QvArticulationSwitchType;
    auto& preset = addPreset(instrument, {4});
    for (const auto type : {KEYSWITCH, PC_SWITCH, CC_SWITCH})
    {
        instrument.changeSwitchType(type);
        const int first = instrument.articulations.at(0)->mainOptions.switchValue.get();
        const int second = instrument.articulations.at(1)->mainOptions.switchValue.get();
        if (type == CC_SWITCH)
            preset.switchValue.set((first + second) / 2);
        const int own = preset.switchValue.get();

        const struct
        {
            QvArticulationSwitchMode mode;
            std::initializer_list<int> switches;
            std::initializer_list<Note> notes;
        } steps[] = {{POLY, {own}, {{4, 50}}},         {POLY, {second, own}, {{2, 50}, {4, 50}}},
                     {POLY, {first}, {{1, 50}}},       {POLY, {own, second}, {{2, 50}, {4, 50}}},
                     {POLY, {own}, {{4, 50}}},         {POLY, {second}, {{2, 50}}},
                     {MONO, {own}, {{4, 50}}},         {MONO, {own, second}, {{2, 50}}},
                     {MONO, {second, own}, {{4, 50}}}, {MONO, {first}, {{1, 50}}}};
        for (const auto& step : steps)
        {
            instrument.switchMode.set(step.mode);
            chooseTogether(step.switches);
            instance.noteOn(50);
            EXPECT_TRUE(soundsOnly(listen(), step.notes))
                << instrument.getSwitchTypeName() << ", step " << &step - steps;
            instance.noteOff(50);
        }
    }
}

TEST_F(MidiSwitchingTest, AKeySwitchIsNotHeldForeverWhenTheChannelChanges)
{
    instrument.switchMode.set(QvArticulationSwitchMode::POLY);
    instance.noteOn(97);
    instance.render(1);
    instrument.midiChannel.set(2);
    instance.noteOff(97);
    instance.noteOn(98, 2);
    EXPECT_EQ(getActiveAfterBlock(), std::vector{2});
}

TEST_F(MidiSwitchingTest, ProgramChangesWithin200MillisecondsAreCombinedInPlaybackAndInABounce)
{
    instrument.switchMode.set(QvArticulationSwitchMode::POLY);
    instrument.switchType.set(QvArticulationSwitchType::PC_SWITCH);
    instrument.articulations.at(2)->mainOptions.switchValue.set(5);
    instrument.articulations.at(1)->mainOptions.switchValue.set(3);

    for (const bool isBounce : {true, false})
    {
        instance.model.getRenderer().setNonRealtime(isBounce);
        instance.model.getRenderer().latencyBufferCount.set(isBounce ? 0 : 1);
        sendApart(MidiMessage::programChange(1, 3), 199, MidiMessage::programChange(1, 5));
        EXPECT_EQ(getActiveAfterBlock(), (std::vector{1, 2})) << isBounce;
        sendApart(MidiMessage::programChange(1, 3), 201, MidiMessage::programChange(1, 5));
        EXPECT_EQ(getActiveAfterBlock(), std::vector{2}) << isBounce;
    }
}

TEST_F(MidiSwitchingTest, ProgramChangesAlsoSelectPresetsAndUnknownProgramsDeactivateEverything)
{
    instrument.switchMode.set(QvArticulationSwitchMode::POLY);
    instrument.switchType.set(QvArticulationSwitchType::PC_SWITCH);
    auto& preset = addPreset(instrument, {4});

    sendApart(MidiMessage::programChange(1, 1), 50, MidiMessage::programChange(1, preset.switchValue.get()));
    EXPECT_EQ(getActiveAfterBlock(), std::vector{1});
    EXPECT_TRUE(preset.active.get());
    instance.send(MidiMessage::programChange(1, 77));
    EXPECT_TRUE(getActiveAfterBlock().empty());
    EXPECT_FALSE(preset.active.get());
}

TEST_F(MidiSwitchingTest, TheControllerSelectsTheHighestSwitchValueItHasReached)
{
    instrument.switchType.set(QvArticulationSwitchType::CC_SWITCH);
    for (const auto& [value, voice] : {std::pair{50, 2}, {41, 1}, {127, 3}})
    {
        sendController(70, value);
        instance.noteOn(50);
        EXPECT_TRUE(soundsOnly(listen(), {{voice, 50}})) << value;
        instance.noteOff(50);
    }

    auto& preset = addPreset(instrument, {4});
    preset.switchValue.set(0);
    instrument.articulations.at(0)->mainOptions.switchValue.set(10);
    instrument.switchMode.set(QvArticulationSwitchMode::POLY);
    sendApart(MidiMessage::controllerEvent(1, 70, 5), 50, MidiMessage::controllerEvent(1, 70, 50));
    EXPECT_EQ(getActiveAfterBlock(), std::vector{1});
    EXPECT_TRUE(preset.active.get());
}

} // namespace
} // namespace Sampler
