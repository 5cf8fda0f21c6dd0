#include "QvBackend/Processing/Rendering/RendererModel.h"

#include "Backend/Exceptions/BackendError.h"
#include "Backend/Model/Subscription.h"
#include "QvBackend/Processing/Rendering/FXBase.h"
#include "QvBackend/Processing/Rendering/testing/BareRenderer.h"
#include "support/Measure.h"

#include <gtest/gtest.h>

#include <thread>

namespace Sampler
{
namespace
{

using test::BareRenderer, test::toneOnAt;

double pitchOfTone(BareRenderer& renderer)
{
    renderer.blocks(4, {toneOnAt(0)});
    return test::pitch(renderer.blocks(20), renderer.getSampleRate());
}

struct LoggingEffect : FXBase
{
    LoggingEffect(std::string& sharedLog, const char* ownName) : log(sharedLog), name(ownName) {}

    void prepareToPlay(double, int blockLength, int) override
    {
        EXPECT_EQ(fxBuffer.getNumSamples(), blockLength);
        log += name + std::to_string(blockLength) + " ";
    }

    std::string& log;
    const std::string name;
};

} // namespace

TEST(RendererModel, BlocksAreRenderedWithoutLatencyBeforePrepareToPlayIsCalled)
{
    BareRenderer renderer;
    renderer.latencyBufferCount.set(2);
    EXPECT_GT(test::peak(renderer.block(512, {toneOnAt(0)})), 0.1);
}

TEST(RendererModel, ListenersAreCalledWhenTheLatencyChanges)
{
    BareRenderer renderer;
    std::vector<std::uint32_t> told;
    const Subscription listening(renderer.latencyFrameCountChanged,
                                 [&] { told.push_back(renderer.getLatencyFrameCount()); });
    for (const int blockLength : {300, 200, 256, 0, 1})
        renderer.prepareToPlay(48000.5, blockLength);
    renderer.latencyBufferCount.set(3);
    renderer.reset();
    renderer.reset();
    EXPECT_EQ(told, (std::vector<std::uint32_t>{256, 0, 1, 3, 1}));
    EXPECT_EQ(renderer.getSampleRate(), 48000u);
}

TEST(RendererModel, TheRendererPlaysInTuneAfterAnInvalidSampleRateWasRefused)
{
    BareRenderer renderer;
    for (const double rate : {384000.0, -1.0, std::nan("")})
    {
        EXPECT_THROW(renderer.prepareToPlay(rate, 512), BackendError);
        EXPECT_TRUE(renderer.getEngine().isRunning());
    }
    renderer.prepareToPlay(96000.0, 512);
    EXPECT_NEAR(pitchOfTone(renderer), 480.0, 0.5);
}

TEST(RendererModel, AResetOfTheStandaloneApplicationKeepsTheDevicesRate)
{
    BareRenderer renderer(true);
    renderer.prepare(2);
    renderer.reset();
    EXPECT_NEAR(pitchOfTone(renderer), 480.0, 0.5);
}

TEST(RendererModel, AHeldNoteKeepsSoundingIfPrepareToPlayIsCalledWithTheSameRate)
{
    BareRenderer renderer;
    renderer.prepare(1);
    renderer.blocks(3, {toneOnAt(0)});
    renderer.prepare(1);
    EXPECT_GT(test::peak(renderer.blocks(2)), 0.1);
}

TEST(RendererModel, ARefusedSettingReturnsToItsLastValue)
{
    BareRenderer renderer;
    // All these values are refused. The page size is valid, but the engine can't change it while this renderer's patch
    // is loaded.
    for (const auto& [setting, value] : {std::pair{&renderer.readerCachePageSize, 8192u},
                                         {&renderer.readerCachePageCount, 0u},
                                         {&renderer.sampleCachePageCount, 0u},
                                         {&renderer.latencyBufferCount, 4'000'000'000u}})
    {
        const std::uint32_t before = setting->get();
        std::vector<std::uint32_t> told;
        const Subscription listening(*setting, [&, setting = setting] { told.push_back(setting->get()); });
        EXPECT_THROW(setting->set(value), std::runtime_error);
        EXPECT_EQ(told, std::vector{before});
    }
    renderer.prepareToPlay(48000.0, 512);
    EXPECT_NEAR(pitchOfTone(renderer), 480.0, 0.5);
}

TEST(RendererModel, PanicEndsEveryVoiceAndLeavesTheEngineRunning)
{
    BareRenderer renderer;
    renderer.prepare(0);
    renderer.block(512, {toneOnAt(0)});
    renderer.panic();
    EXPECT_EQ(test::peak(renderer.block()), 0.0);

    renderer.getEngine().stop();
    renderer.panic();
    EXPECT_TRUE(renderer.getEngine().isRunning());
}

TEST(RendererModel, PlaybackCanBeResetBetweenBlocksWhileTheLatencyChanges)
{
    BareRenderer renderer;
    renderer.prepare(1);
    std::atomic<int> beginnings = 0;
    {
        const std::jthread host(
            [&](std::stop_token token)
            {
                for (; !token.stop_requested(); ++beginnings)
                {
                    renderer.blocks(beginnings % 3, {toneOnAt(0)});
                    renderer.resetPlayback();
                }
            });
        while (beginnings < 100)
            renderer.latencyBufferCount.set(beginnings % 4);
    }
    EXPECT_EQ(test::peak(renderer.blocks(5)), 0.0);
    EXPECT_GT(test::peak(renderer.blocks(5, {toneOnAt(0)})), 0.1);
}

TEST(RendererModel, EffectsArePreparedWhenAttachedAndAgainInChainOrderByPrepareToPlay)
{
    std::string log;
    LoggingEffect a(log, "a"), b(log, "b"), c(log, "c"), d(log, "d");
    BareRenderer renderer;
    renderer.attachFX(&a, -1);
    renderer.attachFX(&b, 5);
    renderer.attachFX(&c, 0);
    renderer.attachFX(&d, 1);
    EXPECT_EQ(std::exchange(log, ""), "a512 b512 c512 d512 ");

    renderer.removeFX(4);
    renderer.prepareToPlay(48000.0, 100);
    renderer.removeFX(0);
    renderer.removeFX(&a);
    renderer.prepareToPlay(48000.0, 64);
    EXPECT_EQ(log, "c128 d128 a128 b128 d64 b64 ");
}

} // namespace Sampler
