#include "QvBackend/testing/TestInstance.h"

#include "Backend/Model/MessageThread.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "support/Wait.h"

namespace test
{

TestInstance::LastWork::~LastWork()
{
    Sampler::runQueuedMessageThreadWork();
}

TestInstance::TestInstance(bool standalone) : model(undoManager, standalone)
{
    auto& renderer = model.getRenderer();
    renderer.initialization(44100);
    renderer.latencyBufferCount.set(0);
    renderer.setNonRealtime(true);
    renderer.prepareToPlay(sampleRate, blockFrames);
    model.getUnsavedWork().clear();
}

void TestInstance::noteOn(int key, int channel, int velocity)
{
    send(juce::MidiMessage::noteOn(channel, key, static_cast<juce::uint8>(velocity)));
}

void TestInstance::noteOff(int key, int channel)
{
    send(juce::MidiMessage::noteOff(channel, key));
}

Outputs TestInstance::render(std::size_t frames)
{
    const int total = static_cast<int>((frames + blockFrames - 1) / blockFrames) * blockFrames;
    Outputs outputs(Sampler::outputChannelCount, std::vector<float>(total));
    std::vector<float*> pointers;
    for (auto& channel : outputs)
        pointers.push_back(channel.data());

    const Sampler::AudioSpan all(pointers.data(), Sampler::outputChannelCount, total);
    for (int start = 0; start < total; start += blockFrames)
    {
        model.getRenderer().processBlock(all.slice(start, blockFrames), pendingMidi, {});
        Sampler::runQueuedMessageThreadWork();
    }
    return outputs;
}

Outputs TestInstance::play(int key, int channel)
{
    noteOn(key, channel);
    auto outputs = render(sampleRate / 5);
    noteOff(key, channel);
    render(blockFrames);
    model.getRenderer().panic();
    render(sampleRate / 10);
    return outputs;
}

bool TestInstance::waitForPreloads()
{
    const auto isLoading = [](const Sampler::QvInstrumentModel& instrument)
    { return Sampler::QvSamplerModel::getPreloadProgressInstrument(&instrument) < 1.0f; };
    return waitUntil(
        [&]
        {
            Sampler::runQueuedMessageThreadWork();
            return model.instruments.find(isLoading) == nullptr;
        });
}

} // namespace test
