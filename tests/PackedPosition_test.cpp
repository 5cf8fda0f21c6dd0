// Tests a microphone position in the format that the player writes when it merges microphones. The test writes the
// samples, loads them, and plays them.

#include "ArchivePath.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvSoundAudioFormat.h"
#include "SamplerDataReader.h"
#include "support/Measure.h"
#include "support/Tones.h"
#include "testing/PlayingEngine.h"
#include "testing/TestArchives.h"

#include <gtest/gtest.h>

namespace
{

constexpr int sampleRate = 48000;

/// The tone is longer than a second, because the decoder only accepts such files if they have a seek table. So the test
/// also checks that the seek table is written.
std::string encodedTone(double frequency)
{
    const auto tone = test::sine({.frequency = frequency, .seconds = 2.0, .sampleRate = sampleRate});
    const float* channels[]{tone.samples.data(), tone.samples.data()};
    juce::MemoryBlock block;
    const std::unique_ptr<juce::AudioFormatWriter> writer(
        QvSoundAudioFormat({}).createWriterFor(new juce::MemoryOutputStream(block, false), sampleRate, 2, 24, {}, 8));
    EXPECT_TRUE(writer->writeFromFloatArrays(channels, 2, static_cast<int>(tone.frames())) && writer->flush());
    return {static_cast<const char*>(block.getData()), block.getSize()};
}

/// Returns the path of the ".qvmeta" file.
std::string writePosition(const test::TempDir& folder)
{
    const test::KeyPair keys;
    const auto samples = folder / "Room.qvarc";
    test::writeFile(
        samples, test::sealedArchive(
                     {{"Low - ROOM.qvsound", encodedTone(220.0)}, {"High - ROOM.qvsound", encodedTone(660.0)}}, keys));

    Sampler::JSONData position(R"({"requiredSamplerVersion": "1.0", "micPositionId": "room", "micPositionTitle": "ROOM",
        "instrument": {"instrumentId": "violins", "instrumentVersion": "1.0", "instrumentColor": 0,
                       "instrumentKeyRangeLow": 0, "instrumentKeyRangeHigh": 127}, "articulations": []})");
    position.setValue("samplesKey", keys.publicText());
    const auto* patch = R"(<group>
        <region> lokey=48 hikey=48 pitch_keycenter=48 sample=..\..\Room.qvarc\Low - ROOM.qvsound
        <region> lokey=60 hikey=60 pitch_keycenter=60 sample=..\..\Room.qvarc\High - ROOM.qvsound
    )";
    test::writeFile(folder / "Room.qvmeta", test::plainArchive({{"Room.qvmf", position.getData()},
                                                                {"Patches/Sustain - ROOM.qv", patch},
                                                                {"INDEX", test::indexRecords(samples, keys)}}));
    return folder / "Room.qvmeta";
}

} // namespace

TEST(PackedPosition, PlaysEvenIfTheMetadataFileIsRenamedWithOrWithoutTheSamples)
{
    using Pair = std::pair<std::string, std::string>;
    for (const auto& [name, samplesName] : {Pair("Room", "Room"), Pair("Renamed", "Renamed"), Pair("Renamed", "Room")})
    {
        SCOPED_TRACE(name + ".qvmeta with " + samplesName + ".qvarc");
        test::PlayingEngine engine(sampleRate);
        const auto metadata = engine.folder / (name + ".qvmeta");
        std::filesystem::rename(writePosition(engine.folder), metadata);
        std::filesystem::rename(engine.folder / "Room.qvarc", engine.folder / (samplesName + ".qvarc"));
        ASSERT_TRUE(Sampler::QvBackendFileManager::getInstance()
                        .loadMicPositionFile(metadata + "/" + name + ".qvmf")
                        ->isValid());
        const auto text = securefilesystem::makePathForEngine(metadata + "/Patches/Sustain - ROOM.qv");
        const auto patch = engine.sfzPlayerGeneratorSetPatch(engine.sfzPlayerName, text, engine.loadFlags, 0, 0);

        // The preloader only reads the index of the archive that contains the first file. So this index must contain
        // all files.
        const auto preloads = engine.sfzPlayerGeneratorGetPatchSuggestedPreloads(engine.sfzPlayerName, patch, 0.1);
        ASSERT_EQ(preloads.size(), 2u);
        const auto index = Sampler::SamplerDataReader::getArchiveIndex(preloads.begin()->fileName);
        for (const auto& preload : preloads)
            EXPECT_TRUE(index->contains(preload.fileName)) << preload.fileName;

        engine.noteOn(60);
        const auto left = engine.render(sampleRate * 3 / 2)[0];
        EXPECT_NEAR(test::pitch(test::Signal(left).subspan(sampleRate), sampleRate), 660.0, 0.5);
    }
}
