#include "QvBackend/Processing/Midi/MIDIUtils.h"

#include <gtest/gtest.h>

namespace Sampler::MIDIUtils
{

TEST(MIDIUtils, MiddleCIsC3)
{
    for (const auto& [note, sharp, flat] : {std::tuple{60, "C3", "C3"},
                                            {61, "C#3", "Db3"},
                                            {1, "C#-2", "Db-2"},
                                            {139, "G9", "G9"},
                                            {140, "", ""},
                                            {-1, "", ""}})
    {
        EXPECT_EQ(getNoteName(note), sharp);
        EXPECT_EQ(getNoteName(note, FLAT), flat);
    }
}

TEST(MIDIUtils, EveryNoteNameIsConvertedBackToItsNumber)
{
    for (int note = 0; note < getNoteNameCount(); ++note)
        for (const auto accidental : {SHARP, FLAT})
            EXPECT_EQ(getNoteNumber(getNoteName(note, accidental)), note);
}

TEST(MIDIUtils, NoteNamesAreReadLeniently)
{
    for (const auto& [name, note] :
         {std::pair{"c3", 60}, {"Cb3", 59}, {"bb3", 70}, {"B", 35}, {"H3", 60}, {"C-3", -12}, {"", 24}})
        EXPECT_EQ(getNoteNumber(name), note) << name;
    EXPECT_THROW(getNoteNumber("C#x"), std::invalid_argument);
    EXPECT_THROW(getNoteNumber("C2000000000"), std::out_of_range);
}

TEST(MIDIUtils, ControllerAndProgramNamesHaveThreeDigits)
{
    EXPECT_EQ(getCCName(9) + getCCName(10) + getPCName(99) + getPCName(100), "CC009CC010PC099PC100");
    for (const auto& [name, number] : {std::pair{"CC064", 64}, {"cc5", 5}, {"Cc5", 0}, {"7", 0}, {"PC3", 0}})
        EXPECT_EQ(getCCNumber(name), number) << name;
    EXPECT_EQ(getPCNumber("pc012"), 12);
    EXPECT_THROW(getCCNumber("CCx"), std::invalid_argument);
}

TEST(MIDIUtils, FourteenBitsSplitIntoTwoBytes)
{
    std::uint8_t low = 0, high = 0;
    convert14BitDataToBytes(8195, low, high);
    EXPECT_EQ(low, 3);
    EXPECT_EQ(high, 64);
    EXPECT_EQ(convertBytesTo14BitData(low, high), 8195);
}

} // namespace Sampler::MIDIUtils
