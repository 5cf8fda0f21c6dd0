/*
 * Renders blocks in a loop on its own thread, while the constructor waits on the block counter for
 * the first one.
 */
#include "testing/BackgroundNotes.h"

#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvBackend/testing/TestInstance.h"

namespace test
{

BackgroundNotes::BackgroundNotes(Sampler::QvSamplerModel& model, int key, int channel)
{
    thread = std::jthread(
        [=, this, &renderer = model.getRenderer()](std::stop_token stop)
        {
            constexpr int blocksPerNote = 8;
            juce::AudioBuffer<float> buffer(Sampler::outputChannelCount, TestInstance::blockFrames);
            const Sampler::AudioSpan outputs(buffer.getArrayOfWritePointers(), buffer.getNumChannels(),
                                             buffer.getNumSamples());
            // The stop request is checked only between notes, so the note-off in block 8 is sent
            // before the thread ends. With pauses of 2 ms, a note takes at least 16 ms.
            while (!stop.stop_requested())
                for (int block = 1; block <= blocksPerNote; ++block)
                {
                    juce::MidiBuffer midi;
                    if (block == 1)
                        midi.addEvent(juce::MidiMessage::noteOn(channel, key, 1.0f), 0);
                    if (block == blocksPerNote)
                        midi.addEvent(juce::MidiMessage::noteOff(channel, key), 0);
                    renderer.processBlock(outputs, midi, {});
                    ++blockCount;
                    blockCount.notify_all();
                    std::this_thread::sleep_for(std::chrono::milliseconds(2));
                }
        });
    // Blocks while the count is still 0, until the thread's notify_all() wakes it.
    blockCount.wait(0);
}

} // namespace test
