#include "QvBackend/Processing/Midi/QvMidiChordArranger.h"

#include "QvBackend/Processing/Midi/testing/MidiBytes.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using test::MidiEvents;
using Voices = std::vector<QvMidiChordArranger::Voice>;

struct ChordArranger : testing::Test
{
    MidiEvents play(const char* name, int root, bool retrigger, const Voices& voices = {{48, 72, 1}, {36, 60, 2}})
    {
        return test::eventsOf(arranger.getChord(name, root, 0, 0, {0, 0, retrigger}, voices, {}, {}));
    }

    QvMidiChordArranger arranger;
};

} // namespace

TEST_F(ChordArranger, EachVoicePlaysTheNextChordNoteInTheMiddleOctaveOfItsKeyRange)
{
    const Voices voices{{48, 72, 0}, {36, 60, 2}, {60, 84, 3}, {60, 20, 99}};
    EXPECT_EQ(play("Major", 0, false, voices),
              (MidiEvents{{0, {0x90, 60, 127}}, {1, {0x91, 52, 127}}, {2, {0x92, 79, 127}}, {3, {0x9f, 60, 127}}}));

    play("No such chord", 2, false);
    EXPECT_EQ(arranger.getCurrentlyGeneratedNotes(), (HeldNotes{{62, 1}, {50, 2}}));
}

TEST_F(ChordArranger, LeadAndBassNotesStayInTheirKeyRanges)
{
    for (const auto& [range, lead, bass] : {std::tuple{0, 64, 36}, {1, 76, 36}, {2, 76, 60}})
    {
        arranger.getChord("Major", 0, 4, 0, {range, range, false}, {}, Voices{{60, 84, 1}}, Voices{{30, 60, 2}});
        EXPECT_EQ(arranger.getCurrentlyGeneratedNotes(), (HeldNotes{{lead, 1}, {bass, 2}})) << range;
    }

    const Voices same{{54, 78, 1}};
    arranger.getChord("Major", 0, 0, 0, {1, 1, false}, {}, same, same);
    EXPECT_EQ(arranger.getCurrentlyGeneratedNotes(), (HeldNotes{{72, 1}, {60, 1}})) << "the lead's middle is higher";
}

TEST_F(ChordArranger, NotesInBothChordsKeepSoundingUnlessRetriggered)
{
    play("Major", 0, false);
    EXPECT_EQ(play("Major", 0, false), MidiEvents());
    EXPECT_EQ(play("Minor", 0, false), (MidiEvents{{0, {0x81, 52, 127}}, {1, {0x91, 51, 127}}}));
    EXPECT_EQ(play("Minor", 0, true),
              (MidiEvents{{0, {0x80, 60, 127}}, {1, {0x81, 51, 127}}, {2, {0x90, 60, 127}}, {3, {0x91, 51, 127}}}));
}

TEST_F(ChordArranger, NoteOffsAreReturnedAgainUntilTheNotesAreForgotten)
{
    play("Major", 0, false);
    const MidiEvents releases{{0, {0x80, 60, 127}}, {1, {0x81, 52, 127}}};
    EXPECT_EQ(test::eventsOf(arranger.getReleaseAllChordsBuffer(false)), releases);
    EXPECT_EQ(test::eventsOf(arranger.getReleaseAllChordsBuffer(true)), releases);
    EXPECT_TRUE(arranger.getReleaseAllChordsBuffer(true).isEmpty());
}

} // namespace Sampler
