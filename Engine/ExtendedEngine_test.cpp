#include "ExtendedEngine.h"

#include "support/Measure.h"
#include "support/Tones.h"
#include "testing/PlayingEngine.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

/// Returns the numbers of the channels that aren't silent. The first channel is number 1, as in the host.
std::vector<std::size_t> soundingChannels(const test::Outputs& outputs)
{
    std::vector<std::size_t> channels;
    for (std::size_t channel = 0; channel < outputs.size(); ++channel)
        if (test::peak(outputs[channel]) != 0.0)
            channels.push_back(channel + 1);
    return channels;
}

class ExtendedEngineTest : public testing::Test
{
protected:
    ExtendedEngineTest()
    {
        test::writeWave(engine.folder / "60.wav", test::sine({.frequency = 440.0}));
        test::writeWave(engine.folder / "61.wav", test::sine({.frequency = 1000.0}));
        test::writeWave(engine.folder / "62.wav", test::sine({.frequency = 100.0}));
        engine.loadPatch("<region> sample=60.wav key=60 <region> sample=61.wav key=61 <region> sample=62.wav key=62");
    }

    void routeTo(const std::string& bus) { engine.sfzPlayerGeneratorSetPatchDestinationBus("x", 0, bus); }

    test::Outputs playAlone(std::uint8_t key = 60, std::size_t frames = 512)
    {
        engine.stop();
        engine.start();
        engine.noteOn(key);
        return engine.render(frames);
    }

    test::PlayingEngine engine;
};

TEST_F(ExtendedEngineTest, ANoteSoundsOnTheMainOutputsOnly)
{
    EXPECT_THAT(soundingChannels(engine.render(512)), IsEmpty());

    const test::Outputs outputs = playAlone();
    EXPECT_THAT(soundingChannels(outputs), ElementsAre(1, 2));
    EXPECT_NEAR(test::pitch(outputs[0], 44100), 440.0, 1.0);
}

TEST_F(ExtendedEngineTest, RoutingToAnotherBusKeepsTheSamplesAndTheStereoOrder)
{
    engine.sfzPlayerGeneratorSetPatchPan("x", 0, -50.0);
    const test::Outputs onMain = playAlone();
    routeTo("31 32");
    const test::Outputs routed = playAlone();

    EXPECT_THAT(soundingChannels(routed), ElementsAre(31, 32));
    EXPECT_EQ(routed[30], onMain[0]);
    EXPECT_EQ(routed[31], onMain[1]);
    EXPECT_GT(test::peak(routed[30]), test::peak(routed[31]));
}

TEST_F(ExtendedEngineTest, WritesExactlyTheChannelsAndFramesThatItIsGiven)
{
    constexpr float guard = 99.0f;
    const auto render = [&](std::uint16_t channels, std::uint16_t frames)
    {
        test::Outputs outputs(40, std::vector<float>(1024, guard));
        std::vector<float*> pointers;
        for (std::vector<float>& channel : outputs)
            pointers.push_back(channel.data());
        engine.renderStereoBuses(pointers.data(), channels, frames);

        for (std::size_t channel = 0; channel < outputs.size(); ++channel)
            EXPECT_EQ(std::ranges::count(outputs[channel], guard), channel < channels ? 1024 - frames : 1024)
                << "channel " << channel << " of " << channels << ", " << frames << " frames";
    };
    routeTo("31 32");
    playAlone();

    render(2, 512);
    render(31, 512);
    render(40, 512);
    render(32, 100);
    render(32, 1000);
    render(32, 0);
    render(0, 512);
}

TEST_F(ExtendedEngineTest, LookingForAnUnknownBusRegistersNothing)
{
    EXPECT_EQ(engine.getBusByEngineName("x"), Bus());
    EXPECT_EQ(engine.getBusByIndex(99), (Bus{1, 0, 0}));
    EXPECT_FALSE(engine.hasBusWithName("x"));
    EXPECT_EQ(engine.getBusCount(), 16u);

    EXPECT_EQ(engine.getBusByIndex(15), engine.getBusByEngineName("31 32"));
    EXPECT_EQ(engine.getBuses().front().getClientBusName(), "11/12");
    EXPECT_EQ(engine.getBuses().back().getClientBusName(), "1/2");
}

TEST_F(ExtendedEngineTest, EachKindOfBusTakesItsLowestFreeNumber)
{
    const std::vector numbers{engine.addConSordinoBus(), engine.addConSordinoBus(), engine.addConSordinoBus()};
    EXPECT_THAT(numbers, ElementsAre(0, 1, 2));
    EXPECT_EQ(engine.getEffectBusName(engine.addEffectBus()), "eff0");

    engine.removeConSordinoBus(1);
    EXPECT_EQ(engine.getConSordinoBusName(1), "");
    EXPECT_THROW(routeTo("csb1"), BusNotFoundEngineError);
    EXPECT_EQ(engine.getConSordinoBusName(engine.addConSordinoBus()), "csb1");
    EXPECT_EQ(engine.addConSordinoBus(), 3);
}

TEST_F(ExtendedEngineTest, TheConSordinoFilterAttenuatesItsBandAtEverySampleRate)
{
    const std::int32_t number = engine.addConSordinoBus();
    engine.setConSordinoBusTargetBus(number, "5 6");
    engine.setConSordinoBusFilterProperties(number, 1, 1000.0, 0.7071, -12.0);
    const auto changeInLevel = [&](std::uint8_t key, double frequency)
    {
        const std::size_t rate = engine.getSampleRate();
        const auto levelThrough = [&](const std::string& bus)
        {
            routeTo(bus);
            const test::Outputs outputs = playAlone(key, rate / 2);
            EXPECT_THAT(soundingChannels(outputs), ElementsAre(5, 6));
            return test::decibels(test::amplitudeAt(std::span(outputs[4]).last(rate / 4), frequency, rate));
        };
        return levelThrough("csb0") - levelThrough("5 6");
    };

    for (const std::uint32_t rate : {44100, 96000})
    {
        engine.stop();
        engine.reinitialize(rate);
        engine.start();
        EXPECT_NEAR(changeInLevel(61, 1000.0), -12.0, 0.5) << rate;
        EXPECT_NEAR(changeInLevel(62, 100.0), 0.0, 0.5) << rate;
        EXPECT_NEAR(changeInLevel(60, 440.0), -4.4, 0.5) << "the band's width, at " << rate;
    }
}

TEST_F(ExtendedEngineTest, IfANewTargetBusIsRejectedTheOldTargetIsKept)
{
    engine.addConSordinoBus();
    engine.addEffectBus();
    engine.setConSordinoBusTargetBus(0, "5 6");
    engine.setEffectBusTargetBus(0, "csb0");
    routeTo("eff0");
    playAlone();

    EXPECT_THROW(engine.setConSordinoBusTargetBus(0, "nope"), BusNotFoundEngineError);
    EXPECT_THAT(soundingChannels(engine.render(512)), ElementsAre(5, 6)) << "the note is still held";

    EXPECT_THROW(engine.setConSordinoBusTargetBus(0, "eff0"), CyclicDependencyEngineError);
    EXPECT_THAT(soundingChannels(playAlone()), ElementsAre(5, 6));
}

TEST_F(ExtendedEngineTest, ABusCanGetANewTargetAfterItsOldTargetWasRemoved)
{
    engine.addConSordinoBus();
    engine.addEffectBus();
    engine.setConSordinoBusTargetBus(0, "eff0");
    engine.removeEffectBus(0);
    routeTo("csb0");

    engine.setConSordinoBusTargetBus(0, "7 8");
    EXPECT_THAT(soundingChannels(playAlone()), ElementsAre(7, 8));
}

TEST_F(ExtendedEngineTest, NotesKeepPlayingWhenTheirBusIsChangedOrRemoved)
{
    engine.addConSordinoBus();
    routeTo("csb0");
    playAlone();
    engine.addEffectBus();
    engine.setConSordinoBusTargetBus(0, "5 6");
    EXPECT_THAT(soundingChannels(engine.render(512)), ElementsAre(5, 6));
    engine.removeConSordinoBus(0);
    EXPECT_THAT(soundingChannels(engine.render(512)), ElementsAre(1, 2));
}

TEST_F(ExtendedEngineTest, ABusStaysUntilTheNotesOfARemovedPatchHaveFadedOut)
{
    engine.addConSordinoBus();
    engine.setConSordinoBusTargetBus(0, "5 6");
    routeTo("csb0");
    playAlone();
    engine.sfzPlayerGeneratorRemovePatch("x", 0);
    engine.removeConSordinoBus(0);
    EXPECT_EQ(engine.getConSordinoBusName(0), "");
    EXPECT_EQ(engine.addConSordinoBus(), 1);
    EXPECT_THAT(soundingChannels(engine.render(512)), ElementsAre(5, 6));
    EXPECT_THAT(soundingChannels(engine.render(512)), IsEmpty());
    EXPECT_EQ(engine.addConSordinoBus(), 0);
}

TEST_F(ExtendedEngineTest, AFailedBusChangeAssignsNoNumberAndKeepsTheEngineRunning)
{
    engine.addBus("csb0", true);
    EXPECT_THROW(engine.addConSordinoBus(), DuplicateEngineError);
    EXPECT_THROW(engine.removeConSordinoBus(0), InvalidInputEngineError);
    EXPECT_THROW(engine.setEffectBusTargetBus(4, "main"), BusNotFoundEngineError);
    EXPECT_TRUE(engine.isRunning());

    engine.stop();
    EXPECT_THROW(engine.addEffectBus(), NotRunningEngineError);
    EXPECT_FALSE(engine.isRunning());
    EXPECT_THAT((std::vector{engine.getConSordinoBusName(0), engine.getEffectBusName(0)}), Each(IsEmpty()));
}

TEST_F(ExtendedEngineTest, ASavedStatePlaysTheSameNoteOnTheSameOutputs)
{
    routeTo(engine.getBusByIndex(3).getEngineBusName());
    EXPECT_THROW(engine.serialize(1), RunningEngineError);
    engine.stop();
    EXPECT_THROW(engine.serialize(0), ForbiddenEngineError);
    EXPECT_THROW(engine.deserialize(""), InvalidInputEngineError);
    test::PlayingEngine restored(44100, {}, engine.serialize(1));
    engine.start();

    engine.noteOn(61);
    restored.noteOn(61);
    const test::Outputs outputs = restored.render(4000);
    EXPECT_THAT(soundingChannels(outputs), ElementsAre(7, 8));
    EXPECT_TRUE(outputs == engine.render(4000));
}

TEST_F(ExtendedEngineTest, APatchIsFoundOrTheErrorSaysWhatIsMissing)
{
    EXPECT_DEBUG_DEATH(engine.sfzPlayerGeneratorGetPatch("x", 0), "isHeldByThisThread");
    const std::lock_guard bridge(engine);
    EXPECT_NE(engine.sfzPlayerGeneratorGetPatch("x", 0), nullptr);
    EXPECT_THROW(engine.sfzPlayerGeneratorGetPatch("x", 1), PatchNotFoundEngineError);
    for (const std::string& generator : {std::string("y"), std::string(), std::string(32, 'x')})
        EXPECT_THROW(engine.sfzPlayerGeneratorGetPatch(generator, 0), GeneratorNotFoundEngineError);
}

} // namespace
} // namespace Sampler
