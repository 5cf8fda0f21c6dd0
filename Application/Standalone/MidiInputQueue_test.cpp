#include "Standalone/MidiInputQueue.h"

#include "support/Meanwhile.h"

#include <gtest/gtest.h>

using namespace Sampler;

TEST(MidiInputQueue, EventsArriveOnceAndInOrderWhileTheDevicePlays)
{
    MidiInputQueue queue;
    queue.start(48000);
    std::vector<int> sent, received;
    test::runSideBySide(
        20,
        [&](int key)
        {
            queue.add(juce::MidiMessage::noteOn(1, key, 1.0f));
            sent.push_back(key);
        },
        [&]
        {
            juce::MidiBuffer block;
            queue.drainInto(block, 64);
            for (const auto event : block)
                received.push_back(event.getMessage().getNoteNumber());
        });
    EXPECT_EQ(received, sent);
}

TEST(MidiInputQueue, WithoutADeviceItKeepsControllerValuesButNoNewNotes)
{
    using juce::MidiMessage;
    MidiInputQueue queue;
    for (int move = 0; move < 10000; ++move)
        queue.add(MidiMessage::controllerEvent(1, 11, move % 100));
    // The pedal is released and pressed again. The queue has to keep the release too, because it ends notes.
    const MidiMessage last[] = {MidiMessage::pitchWheel(1, 8192), MidiMessage::controllerEvent(1, 64, 0),
                                MidiMessage::controllerEvent(1, 64, 127), MidiMessage::noteOff(1, 60)};
    queue.add(MidiMessage::pitchWheel(1, 16383));
    queue.add(MidiMessage::noteOn(1, 60, 1.0f));
    for (const auto& message : last)
        queue.add(message);

    queue.start(48000);
    juce::MidiBuffer block;
    queue.drainInto(block, 64);
    std::vector<std::string> kept;
    for (const auto event : block)
        kept.push_back(event.getMessage().getDescription().toStdString());
    std::vector<std::string> expected{MidiMessage::controllerEvent(1, 11, 99).getDescription().toStdString()};
    for (const auto& message : last)
        expected.push_back(message.getDescription().toStdString());
    EXPECT_EQ(kept, expected);
}

TEST(MidiInputQueue, APitchBendThatEndsWhileTheDeviceHangsIsReset)
{
    MidiInputQueue queue;
    queue.start(48000);
    for (int move = 0; move < 3000; ++move)
        queue.add(juce::MidiMessage::pitchWheel(1, 8192 + move));
    queue.add(juce::MidiMessage::pitchWheel(1, 8192));

    juce::MidiBuffer block;
    queue.drainInto(block, 64);
    int last = 0;
    for (const auto event : block)
        last = event.getMessage().getPitchWheelValue();
    EXPECT_EQ(last, 8192);
}
