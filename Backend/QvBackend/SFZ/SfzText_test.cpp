/*
 * Tests the SFZ parser and writer, mostly as a pair: text is parsed, written and parsed again, and
 * the results are compared as sections, as text or as rendered sound. Other tests check the line
 * numbers in errors, which sections are written, and which values the writer refuses. The last one
 * damages a valid patch at random to reach combinations that the fixed cases don't list.
 */
#include "QvBackend/SFZ/SfzText.h"

#include "support/Measure.h"
#include "support/Tones.h"
#include "testing/PlayingEngine.h"

#include <gtest/gtest.h>

#include <random>
#include <sstream>

using namespace Qv::Backend::SFZ;
using namespace std::string_literals;

namespace
{

std::string print(const Sections& sections)
{
    std::ostringstream output;
    printSfzContent(output, sections);
    return output.str();
}

/// Parsing and writing this patch must not change its sound. If the order of its opcodes changed, or if a repeated
/// opcode or the empty group was lost, a key would become silent or change its volume or pitch.
const std::string delicatePatch = "// Violins\r\n"
                                  "<GROUP> Volume=-12 ampeg_release=0.1 // soft\r\n"
                                  "<region> sample=Samples\\Vln c#4 - CLOSE.wav lokey=70 key=60 lokey=58\r\n"
                                  "<group>\r\n"
                                  "<region>hikey=10 key=c5 sample=Samples/Vln c#4 - CLOSE.wav<region>\r\n";

} // namespace

TEST(SfzText, TextsAreReadAndSurviveWriting)
{
    // In the second case, the two spaces inside the file name are kept, but the blank and tab
    // before key= are not part of it. In the third, a lone CR ends the comment, so the group
    // header inside the comment is ignored and the next region is read. In the last, the repeated
    // lokey moves behind key, with its later value 58.
    const std::pair<std::string, Sections> cases[] = {
        {"<group>lovel=1\thivel=64\n<region> key=c#4 tune=-3.50",
         {{"group", {{"lovel", "1"}, {"hivel", "64"}}}, {"region", {{"key", "c#4"}, {"tune", "-3.50"}}}}},
        {"<region> sample=..\\..\\A.qvarc\\Vln  1 - Sus & 'p'.qvsound \t key=60",
         {{"region", {{"sample", "..\\..\\A.qvarc\\Vln  1 - Sus & 'p'.qvsound"}, {"key", "60"}}}}},
        {"<region>sample= a b.wav // c=d <group>\r<region>sample=x/y z.wav<region>sample=Fl\xC3\xB6te \xFF.wav  \r\n",
         {{"region", {{"sample", "a b.wav"}}},
          {"region", {{"sample", "x/y z.wav"}}},
          {"region", {{"sample", "Fl\xC3\xB6te \xFF.wav"}}}}},
        {"\xEF\xBB\xBF// \xC3\xA4\n<Region> SAMPLE=A b.WAV Trigger=Release//",
         {{"region", {{"sample", "A b.WAV"}, {"trigger", "Release"}}}}},
        {"<region> lokey=1 key=60 lokey=58", {{"region", {{"key", "60"}, {"lokey", "58"}}}}}};
    for (const auto& [text, sections] : cases)
    {
        SCOPED_TRACE(text);
        EXPECT_EQ(parseText(text), sections);
        EXPECT_EQ(parseText(print(sections)), sections);
    }
}

TEST(SfzText, SyntaxErrorsAreReportedWithTheirLineNumber)
{
    const std::pair<std::string, int> cases[] = {{"", 1},
                                                 {"// nothing", 1},
                                                 {"\nkey=60 <region>", 2},
                                                 {"<region>\r\n<regi", 2},
                                                 {"<region>\r\r<>", 3},
                                                 {"<region>\n\nkey", 3},
                                                 {"<region> key=\n60", 1},
                                                 {"<region> key = 60", 1},
                                                 {"<region> key=60 61", 1},
                                                 {"<region> key=60tune=1", 1},
                                                 {"<region>\nsample= key=60", 2},
                                                 {"<region> sample=a\0b.wav"s, 1}};
    for (const auto& [text, line] : cases)
    {
        SCOPED_TRACE(text);
        try
        {
            parseText(text, "a.qv");
            ADD_FAILURE() << "It was accepted.";
        }
        catch (const SyntaxError& error)
        {
            EXPECT_TRUE(std::string(error.what()).starts_with("a.qv, line " + std::to_string(line) + ":"))
                << error.what();
        }
    }
}

TEST(SfzText, OnlyGroupsAndRegionsWithAnEffectAreWritten)
{
    // The group without opcodes before key=3 must be written, or that region would inherit lovel=1
    // and hivel=2. The one before key=4 isn't needed, because the group in effect there is already
    // empty.
    const auto sections = parseText("<control> default_path=x <group> <region> key=1 <region>"
                                    "<group> <group> lovel=1 hivel=2 <region> sample=a b.wav key=2"
                                    "<group> <region> key=3 <group> <region> key=4 <group>");
    EXPECT_EQ(sections.front(), (Section{"control", {{"default_path", "x"}}}));
    EXPECT_EQ(print(sections), "<region> key=1\n"
                               "<group>\nlovel=1\nhivel=2\n"
                               "<region> sample=a b.wav key=2\n"
                               "<group>\n"
                               "<region> key=3\n"
                               "<region> key=4\n");
}

TEST(SfzText, ValuesThatCouldNotBeReadBackAreNotWritten)
{
    // Read back, these names would end early, at the start of another opcode, a line end, a header
    // or a comment, or would have no word at all.
    for (const char* name : {"a volume=6.wav", "a\n.wav", "a<group>.wav", "a//b.wav", ""})
        EXPECT_THROW(print({{"region", {{"sample", name}}}}), SyntaxError) << name;
    // Only sample values may contain spaces.
    EXPECT_THROW(print({{"group", {{"key", "1 2"}}}}), SyntaxError);
}

TEST(SfzText, ARewrittenPatchSoundsTheSame)
{
    const auto play = [](const std::string& text, std::uint8_t key)
    {
        // Each call gets a new engine, so no voice or setting carries over from the other patch.
        test::PlayingEngine engine;
        test::writeWave(engine.folder / "Samples/Vln c#4 - CLOSE.wav", test::sine({.seconds = 0.1}));
        engine.loadPatch(text);
        engine.noteOn(key);
        return engine.render(2048)[0];
    };
    // Key 58 sounds only if lokey=58 still follows key=60. Key 72 is c5, and sounds only if key=c5
    // still follows hikey=10.
    for (const std::uint8_t key : {58, 72})
    {
        const auto original = play(delicatePatch, key);
        // Two silent renderings would also be equal, so the original must be audible.
        EXPECT_GT(test::peak(original), 0.01);
        EXPECT_EQ(play(print(parseText(delicatePatch)), key), original);
    }
}

TEST(SfzText, DamagedTextThatCanBeReadCanAlsoBeWritten)
{
    const std::string hazards = "<>=/\\ \t\r\n\0\xFFx"s;
    // The fixed seed gives the same texts in each run.
    std::mt19937 random(1);
    int accepted = 0;
    for (int round = 0; round < 3000; ++round)
    {
        // At least one character is kept, so the random index in the next line is valid.
        std::string text = delicatePatch.substr(0, 1 + random() % delicatePatch.size());
        text[random() % text.size()] = hazards[random() % hazards.size()];
        Sections sections;
        try
        {
            sections = parseText(text);
        }
        catch (const SyntaxError&)
        {
            continue;
        }
        // Empty output is skipped, because parseText() rejects a text without headers.
        if (const auto written = print(sections); !written.empty())
        {
            // Compares texts, not sections, because the first writing may leave out sections that
            // have no effect. From then on, the text must stay the same.
            ASSERT_EQ(print(parseText(written)), written) << text;
            ++accepted;
        }
    }
    // Fails if so many texts were rejected that the loop tested almost nothing.
    EXPECT_GT(accepted, 100);
}
