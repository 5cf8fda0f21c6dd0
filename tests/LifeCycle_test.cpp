// Tests several instances of the player at the same time, as on the tracks of a host. They are created, play in real
// time, and are deleted.
//
// By default, there is only one round. For a long test with the thread sanitizer, set the environment variable
// VESK_LIFE_CYCLE_ROUNDS to a higher number.

#include "QvSamplerAudioProcessor.h"

#include "Backend/Console/testing/ReportRecorder.h"
#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Processing/Preloading/QvPreloaderModel.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "TestTone.h"
#include "support/Files.h"
#include "support/ScopedHome.h"
#include "support/Wait.h"

#include <gtest/gtest.h>

#include <future>

using namespace Sampler;

namespace
{

constexpr int trackCount = 8;
constexpr int blockFrames = 256;

/// The audio thread of a host. It plays key 60 again and again as long as this object exists.
class AudioThread
{
public:
    explicit AudioThread(juce::AudioProcessor& played) : processor(played) {}

    /// Waits for silence, and then starts a new note. Returns true if this note is heard.
    bool waitForNewNote()
    {
        isPlaying = false;
        const bool fellSilent = test::waitUntil([this] { return !isLoud; });
        isPlaying = true;
        return fellSilent && test::waitUntil([this] { return isLoud.load(); });
    }

private:
    void run(const std::stop_token& stop)
    {
        constexpr int blocksPerNote = 16;
        juce::AudioBuffer<float> block(outputChannelCount, blockFrames);
        juce::MidiBuffer midi;
        for (int index = 0; !stop.stop_requested(); ++index)
        {
            if (index % blocksPerNote == 0)
            {
                midi.addEvent(juce::MidiMessage::noteOff(1, 60), 0);
                if (isPlaying)
                    midi.addEvent(juce::MidiMessage::noteOn(1, 60, 1.0f), 100);
            }
            processor.processBlock(block, midi);
            isLoud = block.getMagnitude(0, 0, blockFrames) > 0.01f;
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }

    juce::AudioProcessor& processor;
    std::atomic<bool> isPlaying{true}, isLoud{false};
    const std::jthread thread{[this](std::stop_token stop) { run(stop); }};
};

struct LifeCycleTest : testing::Test
{
    /// Installs the test instrument. The library is saved to a file, because the library in memory is deleted whenever
    /// no instance is left.
    LifeCycleTest()
    {
        QvSamplerAudioProcessor installer;
        auto& library = installer.getSamplerModel().getLibraryModel();
        for (const auto& path : paths)
            library.importMicPositionFile(*files.loadMicPositionFile(path), false);
        library.saveToFile();
    }

    /// Creates an instance, plays it, and deletes it. Called on a thread of the host that isn't the message thread.
    void playTrack(std::uint32_t latencyBufferCount, bool awaitsPreloads) const
    {
        QvSamplerAudioProcessor processor;
        auto& model = processor.getSamplerModel();
        processor.prepareToPlay(48000, blockFrames);
        AudioThread audio(processor);
        {
            const juce::MessageManagerLock messageThread;
            ASSERT_NE(model.loadInstrument(*files.loadInstrumentDefinition(paths)).instrument, nullptr);
        }
        ASSERT_TRUE(audio.waitForNewNote()) << "after loading";
        {
            const juce::MessageManagerLock messageThread;
            model.getRenderer().latencyBufferCount.set(latencyBufferCount);
        }
        ASSERT_TRUE(audio.waitForNewNote()) << "with " << latencyBufferCount << " latency buffers";
        ASSERT_TRUE(!awaitsPreloads || test::waitUntil([&] { return !model.getPreloader().isPreloading(); }));

        juce::MemoryBlock state;
        processor.getStateInformation(state);
        processor.setStateInformation(state.getData(), static_cast<int>(state.getSize()));
        ASSERT_TRUE(audio.waitForNewNote()) << "after restoring";
        EXPECT_EQ(processor.getLatencySamples(), static_cast<int>(latencyBufferCount) * blockFrames);
    }

    void playRound(int round) const
    {
        std::vector<std::future<void>> tracks;
        // Most instances are deleted while they are still preloading samples. The others wait until all samples are
        // preloaded, which takes more than a second.
        for (int track = 0; track < trackCount; ++track)
            tracks.push_back(std::async(std::launch::async, &LifeCycleTest::playTrack, this, (round + track) % 4,
                                        round % 5 == 0 && track % 3 == 0));
        for (auto& track : tracks)
            while (track.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
                juce::MessageManager::getInstance()->runDispatchLoopUntil(5);
        for (auto& track : tracks)
            track.get();
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    // This must be created before the ReportRecorder, because the recorder starts the console, which opens files in the
    // home folder.
    const test::ScopedHome home;
    const test::ReportRecorder reports;
    const test::TempDir drive;
    const std::vector<std::string> paths = content::writeTestTone(drive.path(), content::Packaging::packed);
    const QvBackendFileManager& files = QvBackendFileManager::getInstance();
};

} // namespace

TEST_F(LifeCycleTest, EightInstancesCanLoadPlayRestoreAndBeDeletedAtTheSameTime)
{
    const int rounds = juce::SystemStats::getEnvironmentVariable("VESK_LIFE_CYCLE_ROUNDS", "1").getIntValue();
    ASSERT_GT(rounds, 0);
    for (int round = 0; round < rounds && !HasFailure(); ++round)
        playRound(round);
    for (const auto& message : reports.messages())
        ADD_FAILURE() << message.title << ": " << message.text << " " << message.detail;
}
