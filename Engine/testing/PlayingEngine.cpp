#include "testing/PlayingEngine.h"

#include "Stringer.h"

#include <array>

namespace test
{

PlayingEngine::PlayingEngine(std::uint32_t rate, const std::function<void(Sampler::ExtendedEngine&)>& beforeInitialize,
                             const std::string& project)
{
    if (beforeInitialize)
        beforeInitialize(*this);
    initialize(rate, 2);
    addSfzPlayerGenerator(sfzPlayerName);
    setup();
    addTheme("t", 120.0, 4, 4, 32);
    for (std::int32_t index = 1; index < outputCount / 2; ++index)
        addStereoBus({index, 2 * index + 1, 2 * index + 2}, false);
    if (!project.empty())
        deserialize(project);
    configureCache(128, 4096);
    configureSampleCache(512, 1024);
    setPredictivePrefetching(8);
    createPreloaderThreadpool(2, 2);
    setOffline(true);
    start();
}

std::string PlayingEngine::writePatch(const std::string& text)
{
    const std::string path = folder / Sampler::stringer("patch", ++patchFiles, ".sfz");
    writeFile(path, text);
    return path;
}

std::uint32_t PlayingEngine::loadPatch(const std::string& text)
{
    return sfzPlayerGeneratorSetPatch(sfzPlayerName, writePatch(text), loadFlags, 0, 0);
}

void PlayingEngine::noteOn(std::uint8_t key, std::uint8_t velocity)
{
    sfzPlayerGeneratorSendMIDIChannelEvent(sfzPlayerName, 0, 0, 1, 9, key, velocity);
}

void PlayingEngine::noteOff(std::uint8_t key)
{
    sfzPlayerGeneratorSendMIDIChannelEvent(sfzPlayerName, 0, 0, 1, 8, key, 0);
}

Outputs PlayingEngine::render(std::size_t frames, std::uint16_t blockFrames)
{
    // Don't fill the buffers with zeros. Otherwise, a channel that the engine forgets to write would look like silence.
    Outputs outputs(outputCount, std::vector<float>(frames + blockFrames, 99.0f));
    for (std::size_t start = 0; start < frames; start += blockFrames)
    {
        std::array<float*, outputCount> block;
        for (std::size_t channel = 0; channel < outputCount; ++channel)
            block[channel] = &outputs[channel][start];
        setCurrentFramesPerBuffer(blockFrames);
        renderStereoBuses(block.data(), outputCount, blockFrames);
    }
    for (std::vector<float>& channel : outputs)
        channel.resize(frames);
    return outputs;
}

} // namespace test
