#include "QvBackend/Processing/Midi/MidiBuffers.h"

#include <gtest/gtest.h>

#include <random>

namespace Sampler
{

TEST(MidiBuffers, MoveEventsGivesTheSameResultAsAddEvent)
{
    std::mt19937 random(1);
    const auto makeBuffer = [&](int earliest)
    {
        juce::MidiBuffer midi;
        for (int count = random() % 12; count > 0; --count)
        {
            // Use a string and not a vector. The data of an empty vector may be null, and JUCE doesn't accept this.
            const std::string payload(random() % 20, static_cast<char>(count));
            midi.addEvent(juce::MidiMessage::createSysExMessage(payload.data(), std::ssize(payload)),
                          earliest + random() % 8);
        }
        return midi;
    };
    for (int round = 0; round < 200; ++round)
    {
        auto source = makeBuffer(-2), destination = makeBuffer(0), expected = destination;
        for (const auto event : source)
            expected.addEvent(event.getMessage(), std::max(event.samplePosition, 0));
        moveEvents(source, destination);
        ASSERT_TRUE(destination.data == expected.data) << round;
    }
}

} // namespace Sampler
