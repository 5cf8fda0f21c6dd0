#include "Standalone/MidiInputQueue.h"

#include "support/Meanwhile.h"

#include <gtest/gtest.h>

using namespace Sampler;

TEST(MidiInputQueue, WhatAnInputSendsWhileTheDevicePlaysArrivesOnceAndInOrder)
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
