#include "ModelingEngine.h"

#include "Decoders/FlacDecoder.h"
#include "support/AllocationCounter.h"
#include "support/Measure.h"
#include "support/Tones.h"
#include "support/Wait.h"
#include "testing/GatedReader.h"
#include "testing/PlayingEngine.h"
#include "testing/StreamInMemory.h"
#include "velmo_sfz_editing.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <future>

namespace Sampler
{
namespace
{

using testing::Property;
using testing::Throws;

constexpr const char* oneRegion = "<region> sample=a.wav";

template <typename Error>
auto throwsWithMessage(const std::string& message)
{
    return Throws<Error>(Property(&EngineError::getMessage, message));
}

class ModelingEngineTest : public testing::Test
{
protected:
    ModelingEngineTest() { test::writeWave(engine.folder / "a.wav", test::sine({.seconds = 2.0})); }
    ~ModelingEngineTest() override { gate.release(); }

    double pitchOfANewNote()
    {
        engine.stop();
        engine.start();
        engine.noteOn();
        return test::pitch(engine.render(4096)[0], 44100);
    }

    /// Runs `work` on another thread until it has to wait for `file`, which is blocked. Checks that the engine can
    /// still render, and then unblocks the file.
    void expectPlayingWhileReading(
        const std::string& file, const std::function<void()>& work, const std::function<void()>& meanwhile = [] {})
    {
        engine.noteOn();
        engine.render(512);
        gate.shut(file);
        auto working = std::async(std::launch::async, work);
        EXPECT_TRUE(test::waitUntil([&] { return gate.isBlockingThread(); }));

        auto playing = std::async(std::launch::async,
                                  [&]
                                  {
                                      meanwhile();
                                      return test::peak(engine.render(2048)[0]);
                                  });
        EXPECT_EQ(playing.wait_for(std::chrono::seconds(60)), std::future_status::ready);
        gate.release();
        EXPECT_GT(playing.get(), 0.1);
        working.get();
    }

    test::GatedReader gate;
    test::PlayingEngine engine{44100, [this](ExtendedEngine& bridge) { gate.install(bridge); }};
};

void transposeAnOctave(velmo_sfz_patch& patch)
{
    for (velmo_sfz_section& section : velmo_sfz_patch_get_sections(&patch))
        ASSERT_EQ(velmo_sfz_section_set_opcode(&patch, &section, velmo_sfz_op_transpose, -1, 12), velmo_success);
}

TEST_F(ModelingEngineTest, EachSettingIsReadBackFromItsOwnPatch)
{
    engine.loadPatch(oneRegion);
    const std::uint32_t patch = engine.loadPatch(oneRegion);
    std::vector<std::function<void()>> checks;
    const auto setting = [&](auto set, auto get, auto value)
    {
        (engine.*set)("x", patch, value);
        checks.push_back(
            [this, patch, get, value]
            {
                EXPECT_EQ((engine.*get)("x", patch), value);
                EXPECT_NE((engine.*get)("x", 0), value);
                EXPECT_THROW((engine.*get)("x", 2), InvalidInputEngineError);
                EXPECT_THROW((engine.*get)("y", 0), GeneratorNotFoundEngineError);
            });
    };
    using E = ModelingEngine;
    setting(&E::sfzPlayerGeneratorSetPatchInputChannel, &E::sfzPlayerGeneratorGetPatchInputChannel, 5);
    setting(&E::sfzPlayerGeneratorSetPatchInputPort, &E::sfzPlayerGeneratorGetPatchInputPort, 300);
    setting(&E::sfzPlayerGeneratorSetPatchState, &E::sfzPlayerGeneratorGetPatchState, 0x108u);
    setting(&E::sfzPlayerGeneratorSetPatchVolume, &E::sfzPlayerGeneratorGetPatchVolume, -6.5);
    setting(&E::sfzPlayerGeneratorSetPatchPan, &E::sfzPlayerGeneratorGetPatchPan, 25.0);
    setting(&E::sfzPlayerGeneratorSetPatchTune, &E::sfzPlayerGeneratorGetPatchTune, 7.85);
    setting(&E::sfzPlayerGeneratorSetPatchDynamicsExpansion, &E::sfzPlayerGeneratorGetPatchDynamicsExpansion, -40.0);
    setting(&E::sfzPlayerGeneratorSetPatchDynamicsExpansionController,
            &E::sfzPlayerGeneratorGetPatchDynamicsExpansionController, -1);
    setting(&E::sfzPlayerGeneratorSetPatchSoftVoiceLimit, &E::sfzPlayerGeneratorGetPatchSoftVoiceLimit, 32u);
    setting(&E::sfzPlayerGeneratorSetPatchHardVoiceLimit, &E::sfzPlayerGeneratorGetPatchHardVoiceLimit, 64u);
    setting(&E::sfzPlayerGeneratorSetPatchSoftVoiceFadeOutTime, &E::sfzPlayerGeneratorGetPatchSoftVoiceFadeOutTime,
            0.3);
    setting(&E::sfzPlayerGeneratorSetPatchLegatoSameNoteReleaseTime,
            &E::sfzPlayerGeneratorGetPatchLegatoSameNoteReleaseTime, 0.7);

    for (const auto& check : checks)
        check();
}

TEST_F(ModelingEngineTest, QueriesThatRunInEveryBlockDontThrow)
{
    const auto withoutEnvelope = engine.sfzPlayerGeneratorSetPatch("x", engine.writePatch(oneRegion), 0, 0, 0);
    const auto withEnvelope = engine.loadPatch("<region> sample=a.wav seq_length=3 seq_position=1");
    engine.noteOn();
    engine.render(4096);
    std::uint32_t voices = 9;
    std::uint8_t position = 9;

    const test::AllocationCounter counter;
    EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchAmplitudeEnvelope("x", withoutEnvelope), 0.0);
    EXPECT_EQ(engine.sfzPlayerGeneratorGetActiveVoiceCount("y"), 0u);
    engine.sfzPlayerGeneratorGetPatchVoiceCountAndRRSequenceCounterPosition("x", 2, voices, position);
    EXPECT_EQ(counter.allocations(), 0u);
    EXPECT_EQ(voices, 0u);
    EXPECT_EQ(position, 9);

    EXPECT_GT(engine.sfzPlayerGeneratorGetPatchAmplitudeEnvelope("x", withEnvelope), 0.1);
    engine.sfzPlayerGeneratorGetPatchVoiceCountAndRRSequenceCounterPosition("x", withEnvelope, voices, position);
    EXPECT_EQ(voices, 1u);
    EXPECT_EQ(position, 1);
    EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchSequenceCounterPosition("x", withEnvelope, 3), 2);
}

TEST_F(ModelingEngineTest, ArgumentsOutsideTheirLimitsAreRejected)
{
    EXPECT_NO_THROW(engine.setCurrentFramesPerBuffer(32768));
    EXPECT_THROW(engine.setCurrentFramesPerBuffer(32769), InvalidInputEngineError);
    EXPECT_THROW(engine.setCurrentFramesPerBuffer(7), InvalidInputEngineError);
    EXPECT_NO_THROW(engine.sfzPlayerGeneratorSendAbsoluteQuarterNoteEvent("x", 0, -1.5));
    EXPECT_THAT([&] { engine.createPreloaderThreadpool(3, 4); },
                throwsWithMessage<ForbiddenEngineError>(
                    "An error occurred when trying to create the preloader threadpool with 3 worker threads."));
}

TEST_F(ModelingEngineTest, LoadErrorsNameTheFileAndParseErrorsNameTheLineAndCharacter)
{
    const std::string path = engine.writePatch("<region>\nsample=a.wav\n    nonsense=1\n");
    const std::string details = "\nFile: " + path + ".\nParse error on line 3 character 5.\nUnknown opcode.\n";
    engine.loadPatch(oneRegion);

    EXPECT_THAT([&] { engine.sfzPlayerGeneratorSetPatch("x", path, 2, 0, 0); },
                throwsWithMessage<EngineError>("Error when setting sfz player patch." + details));
    EXPECT_THAT([&] { engine.sfzPlayerGeneratorOverridePatch("x", 0, path, 2, 0, 0); },
                throwsWithMessage<EngineError>("Error overriding sfz player patch." + details));
    EXPECT_THAT([&] { engine.sfzPlayerGeneratorSetPatch("x", "/gone.sfz", 2, 0, 0); },
                throwsWithMessage<FileNotFoundEngineError>("Error when setting sfz player patch.\nFile: /gone.sfz.\n"));
    EXPECT_EQ(getParserErrorMessage(8, 1, 2),
              "Parse error on line 1 character 2.\nUndefined patch definition parsing error.\n");
}

TEST_F(ModelingEngineTest, RewritingChangesThePatchButTheNextOverrideUsesTheOriginalTextAgain)
{
    const std::string path = engine.writePatch(oneRegion);
    const auto patch = engine.sfzPlayerGeneratorSetPatch("x", path, 2, 0, 0, {.rewrite = transposeAnOctave});
    EXPECT_NEAR(pitchOfANewNote(), 880.0, 1.0);

    std::filesystem::remove(path);
    engine.sfzPlayerGeneratorOverridePatch("x", patch, path, 2, 0, 0);
    EXPECT_NEAR(pitchOfANewNote(), 440.0, 1.0);
}

TEST_F(ModelingEngineTest, TheEngineIsLockedDuringTheConfigureStepButNotDuringTheRewriteStep)
{
    const auto othersCanLock = [&]
    {
        return std::async(std::launch::async, [&] { return std::unique_lock(engine, std::try_to_lock).owns_lock(); })
            .get();
    };
    std::vector<bool> answers;
    const PatchLoadSteps steps{.rewrite = [&](velmo_sfz_patch&) { answers.push_back(othersCanLock()); },
                               .configure = [&](std::uint32_t) { answers.push_back(othersCanLock()); }};
    const std::string path = engine.writePatch(oneRegion);

    engine.sfzPlayerGeneratorOverridePatch("x", engine.sfzPlayerGeneratorSetPatch("x", path, 2, 0, 0, steps), path, 2,
                                           0, 0, steps);
    EXPECT_THAT(answers, testing::ElementsAre(true, false, true, false));
}

TEST_F(ModelingEngineTest, IfALoadingStepThrowsNoPatchAndNoAudioFileRemains)
{
    const auto fail = [](const auto&) { throw std::logic_error("refused"); };
    const std::string path = engine.writePatch(oneRegion);

    EXPECT_THROW(engine.sfzPlayerGeneratorSetPatch("x", path, 2, 0, 0, {.rewrite = fail}), std::logic_error);
    EXPECT_THROW(engine.sfzPlayerGeneratorSetPatch("x", path, 2, 0, 0, {.configure = fail}), std::logic_error);
    EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchCount("x"), 0u);
    EXPECT_TRUE(engine.removeUnreferencedAudioFiles());
    EXPECT_EQ(engine.getAudioFileCount(), 0u);
}

TEST_F(ModelingEngineTest, NotesKeepPlayingWhileAPatchIsLoaded)
{
    engine.loadPatch(oneRegion);
    const std::string path = engine.writePatch(oneRegion);
    expectPlayingWhileReading(".sfz", [&] { engine.sfzPlayerGeneratorSetPatch("x", path, 2, 0, 0); });
    expectPlayingWhileReading(".sfz", [&] { engine.sfzPlayerGeneratorOverridePatch("x", 0, path, 2, 0, 0); });
}

TEST_F(ModelingEngineTest, PreloadingBlocksNeitherTheAudioNorTheRemovalOfThePatch)
{
    const std::string slowFile = engine.folder / "slow.wav";
    test::writeWave(slowFile, test::sine({}));
    engine.loadPatch(oneRegion);
    const auto patch = engine.loadPatch("<region> sample=slow.wav key=30");

    expectPlayingWhileReading(
        "slow.wav",
        [&] { engine.preloadAudioFileSection(slowFile, 0, 0.25, 3, std::shared_lock(engine.getWriterPriorityLock())); },
        [&]
        {
            const std::lock_guard writer(engine.getWriterPriorityLock());
            engine.sfzPlayerGeneratorRemovePatch("x", patch);
            EXPECT_FALSE(engine.removeUnreferencedAudioFiles());
        });

    EXPECT_TRUE(test::waitUntil([&] { return engine.removeUnreferencedAudioFiles(); }));
    EXPECT_EQ(engine.refreshPermanentMemoryUsage(), 0u);
}

TEST_F(ModelingEngineTest, PreloadedSectionsCountAsMemoryUntilTheyAreUnloaded)
{
    engine.loadPatch(oneRegion);
    engine.preloadAudioFileSection(engine.folder / "a.wav", 0, 0.25, 3);
    EXPECT_EQ(engine.getAllocatedMemory(), 0u) << "not refreshed yet";

    constexpr double stereoBytes = 0.25 * 44100 * 2 * sizeof(float);
    EXPECT_NEAR(engine.refreshPermanentMemoryUsage(), stereoBytes, 0.2 * stereoBytes);
    EXPECT_EQ(engine.getAllocatedMemory(), engine.getPermanentSampleCachePageMemoryUsage());

    engine.unloadAllPreloadedAudioFileSections(engine.folder / "a.wav");
    EXPECT_EQ(engine.refreshPermanentMemoryUsage(), 0u);
}

TEST_F(ModelingEngineTest, PreloadingReportsIfAFlacFileHasNoSeekTable)
{
    test::writeFile(engine.folder / "text.flac", "no sound");
    test::writeFile(engine.folder / "seekless.flac", test::encodeFlac(test::sine({.seconds = 2.0}), 16, false));
    engine.loadPatch("<region> sample=text.flac <region> sample=seekless.flac");
    const auto preload = [&](const char* file)
    { return [=, this] { engine.preloadAudioFileSection(engine.folder / file, 0, 0.25, 3); }; };
    EXPECT_THAT(preload("text.flac"),
                throwsWithMessage<UnknownFormatEngineError>("Error preloading audio file section."));
    EXPECT_THAT(preload("seekless.flac"), throwsWithMessage<UnknownFormatEngineError>(seekTableIsMissing));
}

TEST_F(ModelingEngineTest, APatchInAClusterFollowsTheTempoWithoutChangingItsPitch)
{
    const auto patch = engine.loadPatch("<region> sample=a.wav bpmcenter=120 bpmscaler=1");
    EXPECT_EQ(engine.sfzPlayerGeneratorAddPatchCluster("x", 0.0f), 1u);
    EXPECT_EQ(engine.sfzPlayerGeneratorAddPatchCluster("x", 0.5f), 2u);
    engine.sfzPlayerGeneratorSetPatchCluster("x", patch, 2);
    engine.sfzPlayerGeneratorSendTempoChangeEvent("x", 0, 60.0);

    for (const std::uint8_t key : {60, 62})
    {
        engine.noteOn(key);
        std::vector<float> left = engine.render(5 * 44100, 4096)[0];
        EXPECT_EQ(engine.sfzPlayerGeneratorGetActiveVoiceCount("x"), 0u);
        EXPECT_NEAR(test::pitch(std::span(left).subspan(44100, 2 * 44100), 44100), test::frequencyOfKey(key + 9), 1.0);

        std::ranges::reverse(left);
        EXPECT_NEAR(5.0 - test::onset(left, 0.02).value() / 44100.0, 4.0, 0.05);
        engine.noteOff(key);
    }
}

TEST_F(ModelingEngineTest, ALoopThatFollowsTheTempoIsStillOnTheBeatAfterARitardando)
{
    // One beat at 60 bpm: a quarter of a second of sound, followed by silence.
    test::Audio beat = test::sine({});
    std::fill(beat.samples.begin() + 44100 / 4, beat.samples.end(), 0.0f);
    test::writeWave(engine.folder / "beat.wav", beat);
    const auto patch = engine.loadPatch("<region> sample=beat.wav bpmcenter=60 loop_mode=loop_continuous");
    engine.sfzPlayerGeneratorSetPatchCluster("x", patch, engine.sfzPlayerGeneratorAddPatchCluster("x", 1.0f));
    engine.sfzPlayerGeneratorSetPatchClusterAutoTempo("x", 1, true);

    engine.noteOn();
    double beats = 0;
    for (double tempo = 120; tempo >= 60; tempo -= 0.25)
    {
        engine.sfzPlayerGeneratorSendTempoChangeEvent("x", 0, tempo);
        engine.render(441, 441);
        beats += 0.01 * tempo / 60;
    }
    const auto next = test::onset(engine.render(44100, 441)[0], 0.1);
    EXPECT_NEAR(static_cast<double>(next.value_or(0)) / 44100, std::ceil(beats) - beats, 0.01);
}

} // namespace
} // namespace Sampler
