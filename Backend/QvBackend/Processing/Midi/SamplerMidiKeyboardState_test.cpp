#include "QvBackend/Processing/Midi/SamplerMidiKeyboardState.h"

#include "QvBackend/Processing/Midi/testing/MidiBytes.h"
#include "support/Meanwhile.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using test::MidiEvents;

struct NoteLog : SamplerMidiKeyboardStateListener
{
    NoteLog(std::string& sharedText, char ownName) : text(sharedText), name(ownName) {}
    void handleNoteOn(int, int note, float) override { text += name + ("+" + std::to_string(note)) + " "; }
    void handleNoteOff(int, int note, float) override { text += name + ("-" + std::to_string(note)) + " "; }

    std::string& text;
    const char name;
};

struct KeyboardState : testing::Test
{
    MidiEvents nextBlock(const MidiEvents& fromHost = {}, bool inject = true)
    {
        juce::MidiBuffer block = test::bufferOf(fromHost);
        state.processNextMidiBuffer(block, 0, 256, inject);
        return test::eventsOf(block);
    }

    static inline std::uint32_t now = 0;
    SamplerMidiKeyboardState state{[] { return now; }};
};

} // namespace

TEST_F(KeyboardState, EachOperationQueuesTheCorrectMidiMessage)
{
    state.noteOn(1, 60, 0.5f);
    state.noteOff(1, 60, 0.3f);
    state.noteOn(99, 61, 2.0f);
    state.pitchBend(-3, 8193);
    state.modWheel(2, 130);
    state.variation(3, 4, 5);
    state.tempo(120.0);
    state.timesig(6, 8);
    state.timesig(3, 3);
    state.syncToHost(true);
    state.learnCC(false);
    EXPECT_EQ(nextBlock(), (MidiEvents{{0, {0x90, 60, 64}},
                                       {0, {0x80, 60, 0}},
                                       {0, {0x9f, 61, 127}},
                                       {0, {0xe0, 1, 64}},
                                       {0, {0xb1, 1, 2}},
                                       {0, {0xb2, 4, 5}},
                                       {0, {0xff, 0x51, 3, 0x07, 0xa1, 0x20}},
                                       {0, {0xff, 0x58, 4, 6, 3, 1, 96}},
                                       {0, {0xff, 0x58, 4, 3, 2, 1, 96}},
                                       {0, {0xf0, 0, 1, 0xf7}},
                                       {0, {0xf0, 1, 0, 0xf7}}}));
    EXPECT_EQ(nextBlock(), MidiEvents());
}

TEST_F(KeyboardState, InvalidOperationsQueueNothing)
{
    state.noteOn(1, 128, 1.0f);
    state.noteOff(1, 60, 1.0f);
    state.variation(0, 4, 5);
    state.tempo(0.0);
    EXPECT_EQ(nextBlock(), MidiEvents());
}

TEST_F(KeyboardState, ChannelZeroIsEveryChannel)
{
    state.pitchBend(0, 8192);
    const MidiEvents wheels = nextBlock({{0, {0x92, 60, 1}}, {0, {0x9f, 61, 1}}});
    ASSERT_EQ(wheels.size(), 18u);
    EXPECT_EQ(wheels.back().second, (std::vector{0xef, 0, 64}));

    state.allNotesOff(0);
    EXPECT_EQ(nextBlock(), (MidiEvents{{0, {0x82, 60, 0}}, {0, {0x8f, 61, 0}}}));
}

TEST_F(KeyboardState, EventsKeepTheirSpacingEvenIfTheClockOverflows)
{
    for (const std::uint32_t start : {5u, 0x7ffffff8u, 0xfffffff8u})
    {
        for (const std::uint32_t milliseconds : {0u, 10u, 20u})
        {
            now = start + milliseconds;
            state.modWheel(1, static_cast<int>(milliseconds));
        }
        EXPECT_EQ(nextBlock(), (MidiEvents{{0, {0xb0, 1, 0}}, {122, {0xb0, 1, 10}}, {244, {0xb0, 1, 20}}}));
    }
}

TEST_F(KeyboardState, TheQueueIsEmptiedEvenIfItsEventsAreNotAddedToTheBlock)
{
    state.noteOn(1, 60, 1.0f);
    EXPECT_EQ(nextBlock({}, false), MidiEvents());
    EXPECT_EQ(nextBlock(), MidiEvents());
}

TEST_F(KeyboardState, EachListenerIsCalledOncePerNoteBeginningWithTheNewestListener)
{
    std::string told;
    NoteLog first(told, 'a'), second(told, 'b');
    state.addListener(&first);
    state.addListener(&second);
    state.addListener(&first);

    state.noteOn(1, 60, 1.0f);
    nextBlock();
    EXPECT_EQ(std::exchange(told, ""), "b+60 a+60 ");

    state.removeListener(&second);
    nextBlock({{0, {0x91, 60, 9}}, {1, {0x91, 62, 9}}, {2, {0x91, 62, 0}}, {3, {0x81, 64, 0}}});
    EXPECT_TRUE(state.isNoteOn(2, 60));
    nextBlock({{0, {0xb1, 123, 0}}});
    EXPECT_EQ(told, "a+60 a+62 a-62 a-60 ");
    nextBlock({{0, {0x91, 64, 9}}, {1, {0xb1, 120, 0}}});
    EXPECT_FALSE(state.isNoteOn(2, 64));
    EXPECT_TRUE(state.isNoteOnForChannels(0b01, 60));
    EXPECT_FALSE(state.isNoteOnForChannels(0b10, 60));

    state.reset();
    EXPECT_FALSE(state.isNoteOn(1, 60));
}

TEST_F(KeyboardState, WheelValuesFollowTheHostAndTheWheelsInTheWindow)
{
    nextBlock({{0, {0xe6, 1, 2}}, {0, {0xb3, 1, 40}}, {0, {0xb3, 2, 99}}});
    EXPECT_EQ(state.pitchBendValue.get(), 257);
    EXPECT_EQ(state.modWheelValue.get(), 40);
    nextBlock({{0, {0xb3, 121, 0}}});
    EXPECT_EQ(state.pitchBendValue.get(), 8192);
    EXPECT_EQ(state.modWheelValue.get(), 64);

    state.pitchBend(1, 9000);
    state.modWheel(0, 77);
    nextBlock();
    EXPECT_EQ(state.pitchBendValue.get(), 9000);
    EXPECT_EQ(state.modWheelValue.get(), 77);
}

TEST_F(KeyboardState, EachPressedKeyReachesExactlyOneBlock)
{
    std::size_t events = 0;
    test::runSideBySide(
        20,
        [&](int key)
        {
            state.noteOn(1, key, 1.0f);
            state.noteOff(1, key, 0.0f);
        },
        [&] { events += nextBlock().size(); });
    EXPECT_EQ(events, 40u);
}

} // namespace Sampler
