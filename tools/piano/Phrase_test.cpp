#include "Phrase.h"

#include "Survey.h"
#include "support/Files.h"

#include <gtest/gtest.h>
#include <juce_audio_basics/juce_audio_basics.h>

#include <set>

TEST(PianoPhrase, UsesOnlyTheKeysOfThePianoAndReleasesAllKeysAndPedals)
{
    const test::TempDir folder;
    piano::writePhrase(folder / "phrase.mid");
    juce::FileInputStream stream(juce::File(folder / "phrase.mid"));
    juce::MidiFile midi;
    ASSERT_TRUE(midi.readFrom(stream));
    midi.convertTimestampTicksToSeconds();
    EXPECT_NEAR(midi.getLastTimestamp(), 20, 5);

    std::set<int> heldKeys;
    bool isPedalDown = false;
    for (const auto* event : *midi.getTrack(0))
    {
        const auto& message = event->message;
        if (message.isNoteOn())
        {
            const int key = message.getNoteNumber();
            EXPECT_TRUE(key >= piano::allKeys.low && key <= piano::allKeys.high) << key;
            EXPECT_TRUE(heldKeys.insert(key).second) << key << " is struck while it is down";
        }
        else if (message.isNoteOff())
            heldKeys.erase(message.getNoteNumber());
        else if (message.isController())
            isPedalDown = message.isSustainPedalOn();
    }
    EXPECT_TRUE(heldKeys.empty());
    EXPECT_FALSE(isPedalDown);
}

TEST(PianoPhrase, ThrowsWhenItCannotBeWritten)
{
    EXPECT_THROW(piano::writePhrase("/dev/full"), std::runtime_error);
}
