#include "Standalone/MidiInputKeys.h"

#include "support/Meanwhile.h"

#include <gmock/gmock.h>

using namespace Sampler;
using juce::MidiMessage;

TEST(MidiInputKeys, OnlyTheKeysOfAMissingInputAreReleased)
{
    MidiInputKeys keys;
    for (const auto& message :
         {MidiMessage::noteOn(3, 60, 1.0f), MidiMessage::noteOn(3, 64, 1.0f), MidiMessage::noteOn(3, 64, 0.0f),
          MidiMessage::noteOn(4, 67, 1.0f), MidiMessage::noteOff(4, 67), MidiMessage::controllerEvent(3, 64, 40),
          MidiMessage::controllerEvent(3, 1, 127), MidiMessage::pitchWheel(3, 0), MidiMessage::pitchWheel(4, 0),
          MidiMessage::pitchWheel(4, 8192)})
        keys.follow("Piano", message);
    keys.follow("Organ", MidiMessage::noteOn(1, 48, 1.0f));

    const auto release = [&keys]
    {
        std::vector<std::string> releases;
        for (const auto& message : keys.releaseMissing([](const juce::String& input) { return input == "Organ"; }))
            releases.push_back(message.getDescription().toStdString());
        return releases;
    };
    EXPECT_THAT(release(),
                testing::UnorderedElementsAre(MidiMessage::noteOff(3, 60).getDescription().toStdString(),
                                              MidiMessage::controllerEvent(3, 64, 0).getDescription().toStdString(),
                                              MidiMessage::pitchWheel(3, 8192).getDescription().toStdString()));
    EXPECT_TRUE(release().empty());
}

TEST(MidiInputKeys, KeysThatArePressedWhileOtherKeysAreReleasedAreNotForgotten)
{
    MidiInputKeys keys;
    std::size_t pressed = 0, released = 0;
    const auto releaseAll = [&] { released += keys.releaseMissing([](const juce::String&) { return false; }).size(); };
    test::runSideBySide(
        20,
        [&](int key)
        {
            keys.follow("Piano", MidiMessage::noteOn(1, key, 1.0f));
            ++pressed;
        },
        releaseAll);
    releaseAll();
    EXPECT_EQ(released, pressed);
}
