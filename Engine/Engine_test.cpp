#include "Engine.h"

#include "mixer/velmo_mixer.h"
#include "support/Measure.h"
#include "support/Tones.h"
#include "testing/PlayingEngine.h"

#include <gmock/gmock.h>

#include <future>

namespace Sampler
{
namespace
{

using testing::Property;
using testing::Throws;

TEST(EngineBase, StartsWithALargeMemoryPoolAndPrefersItsOwnDecoders)
{
    Engine engine;
    EXPECT_FALSE(engine.isRunning());
    EXPECT_EQ(engine.getAudioFileCount(), 0u);
    engine.initialize(44100, 2);

    const velmo_mixer& mixer = *engine.getMixer();
    EXPECT_EQ(mixer.pool.arena_size, 64u << 20);
    ASSERT_EQ(mixer.decoders.size, 4u);
    EXPECT_STREQ(mixer.decoders[2].name, "qv_audio");
    EXPECT_STREQ(mixer.decoders[3].name, "FLAC");

    velmo_decoder decoder;
    EXPECT_EQ(engine.getDecoderByName("FLAC", &decoder), velmo_success);
    EXPECT_EQ(engine.getDecoderByName("MP3", &decoder), velmo_error_decodernotfound);
}

TEST(EngineBase, InitialisingAgainReplacesTheMixerAndAFailureRemovesIt)
{
    test::PlayingEngine engine;
    engine.initialize(48000, 2);
    EXPECT_EQ(engine.getSampleRate(), 48000u);
    EXPECT_THROW(engine.start(), NoThemesEngineError);

    EXPECT_THROW(engine.initialize(7999, 2), UnsupportedSampleRateEngineError);
    EXPECT_THROW(engine.initialize(44100, 17), UnsupportedChannelMappingEngineError);
    EXPECT_EQ(engine.getMixer(), nullptr);
}

TEST(EngineBase, TheSampleRateCanOnlyBeChangedWhileStoppedAndOnlyToAValidOne)
{
    test::PlayingEngine engine;
    EXPECT_THROW(engine.reinitialize(48000), RunningEngineError);
    engine.stop();
    EXPECT_THROW(engine.reinitialize(384000), InvalidInputEngineError);
    EXPECT_EQ(engine.getSampleRate(), 44100u);

    engine.reinitialize(48000);
    EXPECT_EQ(engine.getSampleRate(), 48000u);
    EXPECT_EQ(velmo_get_sample_rate(engine.getMixer()), 48000u);
}

TEST(EngineBase, TheLocksKeepOtherThreadsOutAndAreFreeAfterAnError)
{
    test::PlayingEngine engine;
    const auto freeForOthers = [&engine]
    {
        const auto tryBoth = [&engine]
        {
            const std::unique_lock bridge(engine, std::try_to_lock);
            const bool mixer = engine.tryLockEngineInternalMutex();
            if (mixer)
                engine.unlockEngineInternalMutex();
            return std::pair(bridge.owns_lock(), mixer);
        };
        return std::async(std::launch::async, tryBoth).get();
    };
    {
        const std::lock_guard held(engine);
        EXPECT_THROW(engine.start(), RunningEngineError);
        EXPECT_EQ(freeForOthers(), std::pair(false, true));
    }
    EXPECT_THROW(engine.preloadAudioFileSection("nowhere.wav", 0, 0.1, 1), FileNotFoundEngineError);
    EXPECT_THROW(engine.preloadAudioFileSection("nowhere.wav", 0, 0.1, 3), FileNotFoundEngineError);
    EXPECT_EQ(freeForOthers(), std::pair(true, true));
}

TEST(Engine, AFailedRenderStopsTheEngineUntilItIsRepairedAndStarted)
{
    test::PlayingEngine engine;
    test::writeWave(engine.folder / "a.wav", test::sine({}));
    engine.loadPatch("<region> sample=a.wav");
    engine.stop();
    engine.addSendToBus("3 4", 9, 0.0, "main", 0);
    constexpr bool checkForCycles = false;
    ASSERT_EQ(velmo_call_locked(engine.getMixer(), velmo_mixer_add_send_to_bus, "main", 9, "3 4", 0, checkForCycles,
                                0.0, nullptr, false),
              velmo_success);
    engine.start();

    EXPECT_THAT([&] { engine.render(512); },
                Throws<CyclicDependencyEngineError>(Property(&EngineError::getMessage, "Error when rendring buffer.")));
    EXPECT_THROW(engine.render(512), NotRunningEngineError);
    EXPECT_THROW(engine.stop(), NotRunningEngineError);

    engine.clearSlot("main", 9, false);
    engine.start();
    engine.noteOn();
    EXPECT_GT(test::peak(engine.render(512)[0]), 0.1);
}

TEST(Engine, ReturnsTheInputAndTheOutputOfAPatch)
{
    test::PlayingEngine engine;
    const auto patch = engine.sfzPlayerGeneratorSetPatch("x", engine.writePatch("<region> sample=a.wav"), 2, 7, 3);

    EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchInputPort("x", patch), 7);
    EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchInputChannel("x", patch), 3);
    EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchDestinationBus("x", patch), "main");
    engine.sfzPlayerGeneratorSetPatchDestinationBus("x", patch, "5 6");
    EXPECT_EQ(engine.sfzPlayerGeneratorGetPatchDestinationBus("x", patch), "5 6");

    EXPECT_EQ(engine.getAudioFileCount(), 1u);
    EXPECT_EQ(engine.getAudioFileName(0), engine.folder / "a.wav");
    EXPECT_EQ(engine.getAudioFileName(1), "");
}

} // namespace
} // namespace Sampler
