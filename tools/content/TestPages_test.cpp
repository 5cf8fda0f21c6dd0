/*
 * Writes the packed test pages, loads them into a model and plays notes on it. A key switch
 * chooses a child of the instrument, then the rendered sound is reduced to a list of tone names,
 * which the tests compare with the expected ones.
 */
#include "TestPages.h"

#include "QvBackend/Sampler/Loading/testing/LoadingFixture.h"
#include "testing/HeardTones.h"

namespace
{

struct TestPages : test::LoadingFixture
{
    TestPages()
    {
        const auto paths = content::writeTestPages(folder / "pages", content::Packaging::packed);
        model.loadInstrument(*Sampler::QvBackendFileManager::getInstance().loadInstrumentDefinition(paths));
    }

    void pressSwitch(int key)
    {
        noteOn(key);
        noteOff(key);
        render(blockFrames);
    }

    std::string hear() { return test::listHeardTones(render(sampleRate / 8)[0]); }

    std::string hearNote(int velocity = 127)
    {
        noteOn(60, 1, velocity);
        const auto heard = hear();
        // The sound is cut before the key is lifted, and one and a half seconds are rendered
        // afterwards, so that this note doesn't mix with the tones of the next one.
        send(juce::MidiMessage::allSoundOff(1));
        noteOff();
        render(sampleRate * 3 / 2);
        return heard;
    }
};

TEST_F(TestPages, EachChildPlaysItsOwnTones)
{
    EXPECT_EQ(listChildren(*model.getSelectedInstrument()), "rr:24 dyn:25 legL__E__G:26 leg:27 var:28 pm:29");
    for (const auto& [key, velocity, tone] : {std::tuple(25, 30, "dyn1"),
                                              {25, 127, "dyn4"},
                                              {27, 127, "leg"},
                                              {28, 127, "var1"},
                                              {29, 40, "pmsoft"},
                                              {29, 127, "pmloud"}})
    {
        pressSwitch(key);
        EXPECT_EQ(hearNote(velocity), tone);
    }
}

TEST_F(TestPages, RoundRobinsTakeTurnsAndEndInARelease)
{
    pressSwitch(24);
    for (const auto* tone : {"rr1", "rr2", "rr3"})
    {
        noteOn();
        // The names are sorted, so "release" stands before "rr2". Matching only the end allows the
        // release of the previous note to be still audible.
        EXPECT_THAT(hear(), testing::EndsWith(tone));
        noteOff();
        EXPECT_THAT(hear(), testing::StartsWith("release"));
    }
}

TEST_F(TestPages, TheTimeSinceTheLastNoteChoosesTheTransition)
{
    pressSwitch(26);
    for (const auto& [frames, tones] : {std::pair(sampleRate / 10, "slurred"), {sampleRate * 3, "portamento"}})
    {
        // Key 67 is still held when key 60 starts, so the notes overlap in both cases. Only the
        // time between them differs.
        noteOn(67);
        render(frames);
        noteOn(60);
        noteOff(67);
        render(sampleRate / 16);
        EXPECT_THAT(hear(), testing::HasSubstr(tones));
        noteOff(60);
        render(sampleRate * 2);
    }
}

} // namespace
