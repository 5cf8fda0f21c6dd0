/*
 * Feeds blocks of MIDI events to a BareRenderer and checks when, where and whether sound comes
 * out. The RenderPathWithLatency tests run once each for zero, one and two latency buffers, so
 * what they expect has to hold both when the caller renders and when a render thread works ahead.
 * The RenderPath tests cover changes of the latency, long blocks, failures and output buses, and
 * the ReadFailures tests cover the reports about unreadable samples. Reports and listeners are
 * queued, so tests run the queued work on their own thread before they look at the results.
 */
#include "Backend/Console/testing/ReportRecorder.h"
#include "Backend/Exceptions/BackendError.h"
#include "Backend/Model/MessageThread.h"
#include "QvBackend/Processing/Rendering/ReadFailures.h"
#include "QvBackend/Processing/Rendering/testing/BareRenderer.h"
#include "support/AllocationCounter.h"
#include "support/Measure.h"
#include "support/Wait.h"
#include "testing/StreamInMemory.h"

#include <gmock/gmock.h>

#include <random>
#include <thread>

namespace Sampler
{
namespace
{

using test::BareRenderer, test::clickAt, test::MidiEvents, test::onset, test::toneOffAt, test::toneOnAt;

/// The renderer is bypassed after three seconds of silence. This number of blocks lasts slightly longer.
constexpr int blocksUntilBypass = 300;

struct RenderPathWithLatency : testing::TestWithParam<std::uint32_t>
{
    RenderPathWithLatency() { renderer.prepare(GetParam()); }

    BareRenderer renderer;
    // Blocks have 512 frames unless a test passes another length, so two buffers delay the audio
    // by 1024 frames.
    const std::size_t latency = GetParam() * 512;
};

INSTANTIATE_TEST_SUITE_P(Buffers, RenderPathWithLatency, testing::Values(0u, 1u, 2u));

/// Returns the frames at which a sound begins after silence.
std::vector<int> onsetsOf(const std::vector<float>& signal)
{
    std::vector<int> onsets;
    // Starts far enough below zero that a loud frame 0 counts as an onset: 0 - (-100) is more than
    // 50.
    int lastLoud = -100;
    // The exchange runs only for loud frames, so the gap is measured from the previous loud frame
    // and not from the previous onset. With loud frames at 10, 40, 80 and 131, the gaps of 30 and
    // 40 continue the sound, and the gap of 51 makes 131 a new onset.
    for (int frame = 0; frame < std::ssize(signal); ++frame)
        if (std::abs(signal[frame]) > 0.01f && frame - std::exchange(lastLoud, frame) > 50)
            onsets.push_back(frame);
    return onsets;
}

} // namespace

TEST_P(RenderPathWithLatency, TheDelayIsExactlyTheReportedLatency)
{
    EXPECT_EQ(renderer.getLatencyFrameCount(), latency);
    // Three blocks have 1536 frames. This is enough for the longest delay, where the click is
    // heard at 100 + 1024 = 1124. The many runs give the threads a chance to meet in different
    // timings.
    for (int run = 0; run < 1000; ++run)
        ASSERT_EQ(onset(renderer.blocks(3, {clickAt(100)}), 0.01), 100 + latency) << run;
}

TEST_P(RenderPathWithLatency, SilenceIsBypassedAndTheNextClickIsOnTime)
{
    // From the second run on, the click arrives during a bypass, so it also checks that leaving
    // the bypass doesn't shift the audio.
    for (int run = 0; run < 5; ++run)
    {
        ASSERT_EQ(onset(renderer.blocks(3, {clickAt(100)}), 0.01), 100 + latency);
        ASSERT_EQ(test::peak(renderer.blocks(blocksUntilBypass)), 0.0);
        ASSERT_TRUE(renderer.isBypassing());
    }
    // Bypassed blocks count as processed, which makes 5 * 303 * 512 = 775680 frames. The render
    // thread may still be busy when the last block returns, so the test waits for the count.
    EXPECT_TRUE(
        test::waitUntil([&] { return renderer.getProcessedFrameCount() == 5 * (3 + blocksUntilBypass) * 512; }));
}

TEST_P(RenderPathWithLatency, TheTimeSinceTheLastNoteIncludesBypassedBlocks)
{
    // The region plays only if the previous note was between 4.999 and 5.001 seconds ago. An error
    // of 100 frames, about 2 ms, is already outside this window.
    renderer.addPatch("<region> lokey=60 hikey=64 sample=click.wav last_note_lotime=4.999 last_note_hitime=5.001");
    const auto soundsAfter = [&](int frames)
    {
        // Whole blocks cover most of the distance, and the remainder becomes the offset in the
        // next block. So the second note comes exactly `frames` after the click, although nearly
        // all of this time is bypassed.
        renderer.blocks(frames / 512, {clickAt(0)});
        EXPECT_TRUE(renderer.isBypassing());
        return test::peak(renderer.blocks(3, {{frames % 512, {0x90, 64, 127}}})) > 0.01;
    };
    EXPECT_TRUE(soundsAfter(5 * BareRenderer::rate));
    EXPECT_FALSE(soundsAfter(5 * BareRenderer::rate - 100));
    EXPECT_FALSE(soundsAfter(5 * BareRenderer::rate + 100));
}

TEST_P(RenderPathWithLatency, AHeldKeySoundsAgainIfALaterKeyIsReleasedDuringABypass)
{
    renderer.addPatch("<group> off_by=1 lokey=70 hikey=72 sample=tone.wav\n<region>\n"
                      "<region> end=-1 group=1 last_note_interval=2\n<region> end=-1 group=1 last_note_interval=-2");
    renderer.blocks(4, {{0, {0x90, 70, 127}}});
    // Key 72 comes 2 keys above 70, which matches the first region with end=-1. The renderer must
    // become silent and bypassed while both keys are still held.
    renderer.blocks(blocksUntilBypass, {{0, {0x90, 72, 127}}});
    ASSERT_TRUE(renderer.isBypassing());
    // Going back from 72 to 70 is an interval of -2. The tone for key 70 must return, so a
    // note-off has to end the bypass too, and not just a note-on.
    EXPECT_GT(test::peak(renderer.blocks(10, {{0, {0x80, 72, 0}}})), 0.1);
}

TEST_P(RenderPathWithLatency, RoundRobinsResetDuringABypass)
{
    const auto patch = renderer.addPatch("<region> key=64 sample=click.wav seq_length=9 seq_position=1");
    renderer.getEngine().sfzPlayerGeneratorSetPatchSequenceCountersResetTime("x", patch, 5.0);
    const auto playsTheFirst = [&](int seconds) {
        return test::peak(renderer.blocks(seconds * BareRenderer::rate / 512, {{0, {0x90, 64, 127}}})) > 0.01;
    };
    // The region plays on the first of nine notes, and the counter resets after 5 seconds. The
    // second note comes 4 seconds after the first and is number two, so it is silent. The third
    // comes 6 seconds after the second, so the count starts again.
    EXPECT_TRUE(playsTheFirst(4));
    EXPECT_FALSE(playsTheFirst(6));
    EXPECT_TRUE(playsTheFirst(1));
}

TEST_P(RenderPathWithLatency, TheBeatPositionAdvancesDuringABypass)
{
    // The pause of 204800 frames is longer than the time until the bypass, and doesn't end on a
    // beat. At 48000 frames per second, for example, a beat has 24000 frames, the pause ends 12800
    // frames into a beat, and the click is due 11200 frames later.
    constexpr int beat = BareRenderer::rate / 2, pause = 400 * 512;
    renderer.addPatch("<region> key=64 sample=click.wav sync_beats=1");
    renderer.blocks(pause / 512, {clickAt(0)});
    // The click is heard on the beat, even if the renderer works ahead.
    EXPECT_EQ(onset(renderer.blocks(60, {{0, {0x90, 64, 127}}}), 0.01), beat - pause % beat);
}

TEST_P(RenderPathWithLatency, NotesStartOnTimeAndNeverHangInBlocksOfAnyLength)
{
    // One minute of music. It has a click and a tone every 4000 frames.
    MidiEvents phrase;
    std::vector<int> expected;
    for (int start = 0; start < 60 * BareRenderer::rate; start += 4000)
    {
        phrase.insert(phrase.end(), {clickAt(start), toneOnAt(start + 1000), toneOffAt(start + 2000)});
        // The tone is expected to exceed the threshold one frame after its note-on, and the click
        // at once.
        expected.insert(expected.end(), {start, start + 1001});
    }

    // The fixed seed gives the same block lengths in each run, so a failure can be repeated.
    std::mt19937 random(7);
    std::vector<float> all;
    // Continues for 4000 frames after the last event, so that the delayed end of the music is
    // rendered too.
    for (auto event = phrase.begin(); std::ssize(all) < phrase.back().first + 4000;)
    {
        const int now = static_cast<int>(all.size());
        // About three of four blocks have at most 9 frames, the others up to 512.
        const int frames = std::uniform_int_distribution(1, random() % 4 == 0 ? 512 : 9)(random);
        MidiEvents events;
        // Converts times in the phrase to offsets in the block. If a block of 9 frames begins at
        // 3998, the click at 4000 gets offset 2. An event at exactly `now + frames` belongs to the
        // next block.
        for (; event != phrase.end() && event->first < now + frames; ++event)
            events.push_back({event->first - now, event->second});
        std::ranges::copy(renderer.block(frames, events), std::back_inserter(all));
    }

    const std::vector<int> onsets = onsetsOf(all);
    ASSERT_EQ(onsets.size(), expected.size());
    for (std::size_t index = 0; index < onsets.size(); ++index)
    {
        // A sound may be up to 14 frames late, but never early.
        const int lateness = onsets[index] - expected[index] - static_cast<int>(latency);
        ASSERT_TRUE(lateness >= 0 && lateness <= 14) << lateness << " frames late at " << expected[index];
    }
    // A note whose note-off got lost between two blocks would still sound or hold a voice here.
    EXPECT_EQ(test::peak(renderer.blocks(3)), 0.0);
    EXPECT_EQ(renderer.getActiveVoiceCount(), 0u);
}

TEST_P(RenderPathWithLatency, ASustainedToneIsTheSameInTinyBlocks)
{
    const std::vector<float> whole = renderer.blocks(6, {toneOnAt(0)});
    BareRenderer other;
    other.prepare(GetParam());
    // 1024 blocks of 3 frames are as long as 6 blocks of 512 frames, so both signals can be
    // compared frame by frame.
    EXPECT_LT(test::largestDifference(other.blocks(1024, {toneOnAt(0)}, 3), whole), 1e-6);
}

TEST_P(RenderPathWithLatency, EventsOfAnEmptyBlockArePlayedAtTheStartOfTheNextBlock)
{
    // Offset 5 lies outside an empty block. The click must move to frame 0 of the next block, and
    // isn't dropped or played at frame 5.
    renderer.block(0, {toneOffAt(0), clickAt(5)});
    const std::vector<float> output = renderer.blocks(8, {toneOnAt(0)});
    EXPECT_EQ(onset(output, 0.01), latency);
    EXPECT_GT(test::peak(renderer.block()), 0.1) << "the older note-off must not end the tone";
}

TEST_P(RenderPathWithLatency, AStoppedEngineIsRestartedForTheNextBlock)
{
    // Stops the engine without telling the renderer, which has to notice it by itself and keep the
    // latency.
    renderer.getEngine().stop();
    EXPECT_EQ(onset(renderer.blocks(3, {clickAt(100)}), 0.01), 100 + latency);
}

TEST_P(RenderPathWithLatency, EventsSentBetweenBlocksEndTheBypass)
{
    renderer.block();
    // This event goes directly to the engine and isn't in the MIDI of a block, so wakeUp() is
    // needed to end the bypass.
    renderer.getEngine().sfzPlayerGeneratorSendMIDIChannelEvent("x", 0, 0, 1, 9, BareRenderer::clickKey, 127);
    renderer.wakeUp();
    EXPECT_EQ(onset(renderer.blocks(3), 0.01), latency);
}

TEST_P(RenderPathWithLatency, NeitherTheHostThreadNorTheRenderThreadAllocatesMemory)
{
    // The first blocks may allocate, so they are rendered before anything is counted. The thread
    // is then stopped, because `onMidi` must not be replaced while it could be called.
    renderer.blocks(20, {toneOnAt(0), clickAt(0)});
    renderer.stop();
    std::optional<test::AllocationCounter> renderCounter;
    std::atomic<std::size_t> whileRendering{0};
    renderer.onMidi = [&](const juce::MidiBuffer&)
    {
        // The counter is created in the callback, so that it starts on the thread that renders.
        if (!renderCounter)
            renderCounter.emplace();
        whileRendering = renderCounter->allocations() + renderCounter->releases();
    };
    renderer.resume();
    renderer.setNonRealtime(false);

    // Filling a new MidiBuffer allocates, so this happens before the counter starts.
    const juce::MidiBuffer events = test::bufferOf({clickAt(0), {2, {0xb0, 1, 5}}, clickAt(300)});
    ReservedMidiBuffer midi;
    const test::AllocationCounter counter;
    for (int block = 0; block < 200; ++block)
    {
        renderer.getMidiKeyboardState().modWheel(0, block);
        midi.addEvents(events, 0, -1, 0);
        // The lengths include an empty block and blocks that are shorter than the offset 300 of
        // the last click.
        renderer.processBlock(spanOf(renderer.hostBuffer).slice(0, std::array{512, 3, 0, 77}[block % 4]), midi, {});
    }
    EXPECT_EQ(counter.allocations() + counter.releases(), 0u);
    // After this, no callback can change `whileRendering` any more.
    renderer.stop();
    EXPECT_EQ(whileRendering, 0u);
}

TEST(RenderPath, TheDelayIsExactAfterEveryChangeOfTheLatency)
{
    BareRenderer renderer;
    renderer.prepare(1);
    // The order has steps up and down, to and from zero. With 10 buffers the click is heard at
    // 5220, which still fits into the 6144 frames of 12 blocks.
    for (const std::uint32_t buffers : {2u, 0u, 1u, 10u, 1u, 0u, 2u})
    {
        renderer.latencyBufferCount.set(buffers);
        EXPECT_EQ(onset(renderer.blocks(12, {clickAt(100)}), 0.01), 100 + buffers * 512);
    }
}

TEST(RenderPath, ChangesOfTheLatencyWhilePlayingLoseNoEventAndKeepTheOrder)
{
    BareRenderer renderer;
    std::vector<int> received;
    renderer.onMidi = [&](const juce::MidiBuffer& midi)
    {
        // The third byte is the controller value, which serves as the serial number of the event.
        for (const auto event : midi)
            received.push_back(event.data[2]);
    };
    renderer.prepare(2, 64);

    std::atomic<bool> isDone{false};
    std::jthread changes(
        [&]
        {
            for (std::uint32_t change = 0; change < 100; ++change)
            {
                const std::int64_t before = renderer.getProcessedFrameCount();
                renderer.latencyBufferCount.set(change % 4);
                // Waits until more frames have been processed, so that changes don't just
                // overwrite each other before a block has been rendered.
                test::waitUntil([&] { return renderer.getProcessedFrameCount() > before; });
            }
            isDone = true;
        });
    std::vector<int> sent;
    while (!isDone)
    {
        // A MIDI data byte has 7 bits, so the numbers start again at 0 after 127.
        sent.push_back(static_cast<int>(sent.size() % 128));
        const int frames = sent.size() % 3 == 0 ? 64 : 5;
        renderer.block(frames, {{frames - 1, {0xb0, 20, sent.back()}}});
        std::this_thread::sleep_for(std::chrono::microseconds(20));
    }
    // Requests that were still waiting when the thread stopped have unsent events. One more block
    // delivers them before the lists are compared.
    renderer.stop();
    renderer.block(64);
    EXPECT_TRUE(received == sent) << received.size() << " of " << sent.size();
}

TEST(RenderPath, ABlockThatIsTooLongForTheEngineIsRenderedInSlices)
{
    BareRenderer renderer;
    renderer.prepare(0, 70000);
    // The clicks are spread over the block, so an event in the wrong slice, or an offset that
    // isn't relative to its slice, would move an onset.
    EXPECT_EQ(onsetsOf(renderer.block(70000, {clickAt(10), clickAt(32768), clickAt(69000)})),
              (std::vector{10, 32768, 69000}));
}

TEST(RenderPath, AFailureOnTheRenderThreadSilencesItsBlockAndIsReportedOnce)
{
    const test::ReportRecorder reports;
    BareRenderer renderer;
    renderer.onMidi = [](const juce::MidiBuffer& midi)
    {
        // The time of the first event selects the failure. The tone starts at time 0, so its block
        // doesn't throw.
        if (midi.getFirstEventTime() == 1)
            throw juce::String("not a standard exception");
        if (midi.getFirstEventTime() == 2)
            throw BackendError("refused");
    };
    renderer.prepare(1);
    renderer.blocks(2, {toneOnAt(0)});
    for (const int failure : {1, 2, 1})
    {
        // With one latency buffer, this call returns the block before the failure. The next call
        // returns the failed block, which must be silent, and the one after it has the tone again.
        renderer.block(512, {clickAt(failure)});
        EXPECT_EQ(test::peak(renderer.block()), 0.0);
        EXPECT_GT(test::peak(renderer.block()), 0.1);
    }
    EXPECT_TRUE(reports.messages().empty()) << "not from the render thread";
    // Runs the queued work on this thread. Three failures must give a single report.
    runQueuedMessageThreadWork();
    EXPECT_EQ(reports.messages().size(), 1u);
}

TEST(RenderPath, WithoutLatencyFailuresAreThrownToTheCallerAndTheNextBlockPlays)
{
    BareRenderer renderer;
    renderer.prepare(0);
    renderer.onMidi = [&](const juce::MidiBuffer&)
    {
        renderer.getEngine().sfzPlayerGeneratorSendMIDIChannelEvent("x", 0, 0, 1, 9, BareRenderer::clickKey, 127);
        throw BackendError("refused");
    };
    EXPECT_THROW(renderer.block(512, {toneOnAt(0)}), BackendError);
    // The exception must not leave asynchronous triggering switched on for the caller.
    EXPECT_FALSE(useAsyncTriggering);

    renderer.onMidi = nullptr;
    EXPECT_EQ(onset(renderer.block(), 0.01), 0u) << "what was sent before the failure doesn't wait for another event";
}

TEST(RenderPath, NoListenerRunsOnTheRenderThread)
{
    Property<int> changedWhileRendering;
    std::vector<std::thread::id> listenerThreads;
    const Subscription listening(changedWhileRendering, [&] { listenerThreads.push_back(std::this_thread::get_id()); });
    BareRenderer renderer;
    renderer.onMidi = [&](const juce::MidiBuffer&) { changedWhileRendering.set(1); };
    renderer.prepare(1);
    renderer.blocks(3, {toneOnAt(0)});
    // Once the thread has stopped, no further change can be queued while the queue is drained.
    renderer.stop();

    getAsyncHandlerQueue().drain();
    EXPECT_EQ(listenerThreads, std::vector{std::this_thread::get_id()});
}

TEST(RenderPath, EventsOfAFailedBlockAreSentWithTheNextBlock)
{
    for (const std::uint32_t latencyBuffers : {0, 1})
    {
        BareRenderer renderer;
        renderer.prepare(latencyBuffers);
        renderer.blocks(2, {toneOnAt(0)});
        // Without latency, the callback causes the failure. With one buffer none is needed,
        // because a block of 1024 frames is longer than the latency of 512 and is refused.
        if (latencyBuffers == 0)
            renderer.onTempo = [] { throw BackendError("refused"); };
        EXPECT_THROW(renderer.block(1024, {toneOffAt(900)}), BackendError);

        renderer.onTempo = nullptr;
        renderer.blocks(10);
        // The tone ends only if the note-off from the failed block was kept and sent later.
        EXPECT_EQ(test::peak(renderer.block()), 0.0) << latencyBuffers;
    }
}

TEST(ReadFailures, MissingSamplesAreReportedOnceWithAFileName)
{
    const test::ReportRecorder reports;
    const test::TempDir drive;
    BareRenderer renderer;
    test::writeWave(drive / "gone.wav", test::sine({}));
    renderer.addPatch("<region> key=64 sample=" + drive / "gone.wav");
    renderer.prepare(0);
    // The file disappears after the patch has been loaded, so the failure occurs when notes play
    // and not in addPatch().
    std::filesystem::remove(drive / "gone.wav");

    for (int note = 0; note < 20; ++note)
    {
        renderer.blocks(2, {{0, {0x90, 64, 127}}});
        runQueuedMessageThreadWork();
    }
    ASSERT_EQ(reports.messages().size(), 1u);
    EXPECT_NE(reports.messages()[0].detail.find("gone.wav"), std::string::npos);
}

TEST(ReadFailures, TheMessageExplainsWhyAFileCannotBeRead)
{
    const test::TempDir folder;
    test::writeFile(folder / "text.wav", "no sound");
    test::writeFile(folder / "long.flac", test::encodeFlac(test::sine({.seconds = 2.0}), 16, false));
    // gone.wav is never written. Each file gets its own recorder and renderer, because a renderer
    // that has already reported a failure could hold back the next report.
    for (const auto& [file, hint] :
         {std::pair{"gone.wav", "drive"}, {"text.wav", "format"}, {"long.flac", "seek table"}})
    {
        const test::ReportRecorder reports;
        BareRenderer renderer;
        renderer.addPatch("<region> key=64 sample=" + folder / file);
        renderer.prepare(0);
        renderer.blocks(2, {{0, {0x90, 64, 127}}});
        runQueuedMessageThreadWork();
        ASSERT_EQ(reports.messages().size(), 1u) << file;
        EXPECT_THAT(reports.messages()[0].text, testing::HasSubstr(hint)) << file;
    }
}

TEST(ReadFailures, FailuresAreReportedAgainOnlyAfterAPeriodWithoutFailures)
{
    const test::ReportRecorder reports;
    const auto failures = std::make_shared<ReadFailures>();
    // The quiet period counts from the last failure, not from the last report. The failure at 40
    // is still held back, 40 seconds after the report but only 20 after the previous failure. At
    // 71, 31 seconds have passed without a failure. The times are passed in, so the test doesn't
    // wait.
    for (const auto& [second, reportCount] : {std::pair{0, 1u}, {20, 1u}, {40, 1u}, {71, 2u}})
    {
        failures->note(velmo_error_reading, "Failed to read audio file \"a.wav\".",
                       ReadFailures::Clock::time_point(std::chrono::seconds(second)));
        runQueuedMessageThreadWork();
        EXPECT_EQ(reports.messages().size(), reportCount) << second;
    }
}

TEST(RenderPath, EachBusHasItsOwnOutputsAndMeters)
{
    BareRenderer renderer;
    renderer.prepare(0);
    renderer.getEngine().sfzPlayerGeneratorSetPatchDestinationBus("x", 0, "31 32");
    EXPECT_EQ(test::peak(renderer.blocks(3, {toneOnAt(0)}, 500)), 0.0);

    // Channels count from 0, so 31 is the last one and 32 is out of range.
    const double level = test::decibels(test::rms(spanOf(renderer.hostBuffer).getChannel(31)));
    EXPECT_GT(level, -30.0);
    EXPECT_NEAR(renderer.getVolumeLevelForChannel(31), level, 0.001);
    EXPECT_EQ(renderer.getVolumeLevelForChannel(0), -90.0f);
    EXPECT_THROW(renderer.getVolumeLevelForChannel(32), std::out_of_range);
    EXPECT_EQ(renderer.getActiveVoiceCount(), 1u);
}

} // namespace Sampler
