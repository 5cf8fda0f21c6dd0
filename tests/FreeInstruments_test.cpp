// Runs the commands in docs/free-instruments.md that convert a SoundFont, and plays the resulting instruments.

#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvBackend/testing/TestInstance.h"
#include "support/Files.h"
#include "support/Measure.h"
#include "support/Tones.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <set>

namespace
{

/// Returns the first block of code that begins with `start`.
std::string findCode(const std::string& start)
{
    const auto page = test::readFile(VESK_SOURCE_FOLDER "/docs/free-instruments.md");
    const auto begin = page.find(start);
    return page.substr(begin, page.find("```", begin) - begin);
}

/// Creates the files that the program Polyphone would create from a SoundFont. Then runs the commands of
/// docs/free-instruments.md in the folder of these files. Returns the paths of the ".qvmf" files.
std::vector<std::string> convertSoundFont(const std::filesystem::path& folder)
{
    test::writeWave(folder / "samples/Long.wav", test::sine({.seconds = 2.0}));
    // The commands must not mistake the "<" in the comment for the beginning of a header.
    const std::string comment = "// Author    : Ada <ada@example.org>\n\n";
    // Only the highest strings of the piano have the long release of the <group>, because they have no dampers.
    test::writeFile(folder / "Grand Piano.sfz", comment + R"(<group>
ampeg_attack=0.2
ampeg_release=12.5

<region>
sample=samples\Long.wav
lokey=0 hikey=88
ampeg_release=0.2

<region>
sample=samples\Long.wav
lokey=89 hikey=127
ampeg_attack=0.001
)");
    test::writeFile(folder / "Rock & Roll $1, 'live'.sfz", comment + R"(<group>
lochan=10 hichan=10
ampeg_attack=0.001

<region>
sample=samples\Long.wav
lokey=60 hikey=60
ampeg_release=100.021
)");
    test::writeFile(folder / "template.txt", findCode("{\n"));
    test::writeFile(folder / "commands", findCode("sed -Ei '/lochan") + findCode("perl -MList::Util=min,max -0777"));
    EXPECT_EQ(std::system(("cd '" + folder.string() + "' && bash commands").c_str()), 0);
    return {folder / "Grand Piano.qvmf", folder / "Rock & Roll $1, 'live'.qvmf"};
}

} // namespace

TEST(FreeInstruments, TheCommandsConvertAllInstrumentsOfASoundFont)
{
    const test::TempDir folder;
    test::TestInstance player;
    std::set<std::string> ids;
    std::vector<std::shared_ptr<Sampler::QvInstrumentModel>> instruments;
    for (const auto* const soundFont : {"Big Band", "Folk"})
        for (const auto& path : convertSoundFont(folder.path() / soundFont))
        {
            const auto definition = Sampler::QvBackendFileManager::getInstance().loadInstrumentDefinition({path});
            ids.insert(definition->getInstrumentId());
            instruments.push_back(player.model.loadInstrument(*definition).instrument);
            EXPECT_EQ(instruments.back()->title.get(), std::filesystem::path(path).stem());
        }
    EXPECT_EQ(ids.size(), 4u) << "Instruments with the same id would replace each other.";
    ASSERT_TRUE(player.waitForPreloads());

    for (const auto& instrument : instruments)
    {
        SCOPED_TRACE(instrument->title.get());
        const auto measure = [&] { return test::rms(player.render(player.sampleRate / 20)[0]); };
        const int channel = instrument->midiChannel.get();
        player.noteOn(60, channel);
        const auto beginning = measure();
        player.render(player.sampleRate / 5);
        const auto held = measure();
        player.noteOff(60, channel);
        player.render(player.sampleRate / 5);
        const auto released = measure();
        player.model.getRenderer().panic();
        player.render(player.sampleRate / 10);

        // The piano fades in and out. The other instrument is a drum kit. Its notes begin immediately, and aren't cut
        // off when the key is released.
        const bool isPiano = instrument->title.get() == "Grand Piano";
        EXPECT_GT(held, 0.001);
        EXPECT_EQ(beginning < held / 2, isPiano);
        EXPECT_EQ(released < held / 100, isPiano);
    }
    EXPECT_TRUE(player.reports.messages().empty());
}
