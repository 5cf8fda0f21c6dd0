#include "QvBackend/Sampler/UnsavedWork.h"

#include "Backend/Utilities/DiskWriter.h"
#include "QvBackend/Sampler/Loading/testing/LoadingRig.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

struct UnsavedWorkTest : testing::Test, test::LoadingRig
{
    UnsavedWorkTest() : LoadingRig(false) {}

    void playAtTempo(double beatsPerMinute)
    {
        juce::AudioBuffer<float> audio(outputChannelCount, blockFrames);
        juce::MidiBuffer midi;
        model.getRenderer().processBlock({audio.getArrayOfWritePointers(), outputChannelCount, blockFrames}, midi,
                                         {.isPlaying = true, .bpm = beatsPerMinute});
    }

    UnsavedWork& work = model.getUnsavedWork();
};

TEST_F(UnsavedWorkTest, WorkIsUnsavedAfterAChangeUntilAProjectIsSavedOrLoaded)
{
    EXPECT_FALSE(work.exists());
    load();
    EXPECT_TRUE(work.exists());
    const auto fetchedByTheHost = model.serialize();
    EXPECT_TRUE(work.exists());

    const auto path = folder / "song.qvsave";
    model.saveToFile(path);
    DiskWriter::finish();
    EXPECT_FALSE(work.exists());

    model.instruments.at(0)->volume.set(-6);
    EXPECT_TRUE(work.exists());
    model.loadFromFile(path);
    EXPECT_FALSE(work.exists());
    model.masterTune.set(442);
    model.deserialize(fetchedByTheHost);
    EXPECT_FALSE(work.exists());

    load();
    model.clearInstruments();
    EXPECT_FALSE(work.exists()) << "an empty list is no work";
    model.masterTune.set(442);
    model.clearInstruments();
    EXPECT_TRUE(work.exists()) << "the tune stays";
}

TEST_F(UnsavedWorkTest, WorkStaysUnsavedIfASaveFailsOrIsStillBeingWritten)
{
    load();
    model.saveToFile(folder / "no folder/song.qvsave");
    DiskWriter::finish();
    EXPECT_TRUE(work.exists());

    std::promise<void> disk;
    DiskWriter::addProject("busy", [idle = disk.get_future().share()] { idle.wait(); });
    model.saveToFile(folder / "song.qvsave");
    EXPECT_TRUE(work.exists());
    model.masterTune.set(442);
    disk.set_value();
    DiskWriter::finish();
    EXPECT_TRUE(work.exists()) << "it has changed since";
    model.masterTune.set(440);
    EXPECT_FALSE(work.exists());
}

TEST_F(UnsavedWorkTest, PlayingDoesNotCountAsUnsavedWork)
{
    using enum QvArticulationSwitchType;
    for (const auto mode : {QvArticulationSwitchMode::MONO, QvArticulationSwitchMode::POLY})
        for (const auto type : {KEYSWITCH, CC_SWITCH, PC_SWITCH})
        {
            model.reset();
            const auto instrument = load().instrument;
            instrument->changeSwitchType(type);
            instrument->switchMode.set(mode);
            instrument->articulations.at(0)->mainOptions.purge.set(true);
            work.clear();

            for (int key = 24; key < 64; ++key)
                play(key);
            for (int value = 0; value < 128; value += 5)
            {
                for (const int controller : {1, 11, 20, 70})
                    send(juce::MidiMessage::controllerEvent(1, controller, value));
                send(juce::MidiMessage::programChange(1, value));
                render(blockFrames);
            }
            playAtTempo(90);
            instrument->articulations.at(1)->select();
            EXPECT_FALSE(work.exists()) << static_cast<int>(mode) << ' ' << static_cast<int>(type);
        }
}

TEST_F(UnsavedWorkTest, MovingAZoneOnThePolyMapCountsAsUnsavedWork)
{
    const auto instrument = load().instrument;
    instrument->switchMode.set(QvArticulationSwitchMode::POLY);
    const auto second = instrument->articulations.at(1);
    second->active.set(true);
    instrument->onArticulationActivationsChanged(false);
    work.clear();

    auto zone = second->polyMapZoneRange.get();
    zone.from += 10;
    second->polyMapZoneRange.store(zone);
    EXPECT_TRUE(work.exists());
}

} // namespace
} // namespace Sampler
