#include "QvBackend/testing/PatchRig.h"

#include "support/Tones.h"

#include <cmath>

namespace test
{

using namespace Sampler;

PatchRig::PatchRig(const std::function<void(ExtendedEngine&)>& beforeInitialize) : engine(rate, beforeInitialize) {}

std::string PatchRig::writeSfz(const std::string& text)
{
    constexpr std::string_view opcode = "sample=";
    for (auto at = text.find(opcode); at != std::string::npos; at = text.find(opcode, at))
    {
        at += opcode.size();
        const std::string name = text.substr(at, text.find(".wav", at) - at);
        const std::filesystem::path file = engine.folder / (name + ".wav");
        if (const double frequency = std::atof(name.c_str()); frequency > 0 && !std::filesystem::exists(file))
            writeWave(file, sine({frequency, toneSeconds, toneAmplitude, 1, rate}));
    }
    return engine.writePatch(text);
}

std::shared_ptr<QvPatch> PatchRig::addPatch(const std::string& text, std::string articulation,
                                            const std::string& microphone, const std::string& instrument)
{
    if (articulation.empty())
        articulation = "articulation " + std::to_string(++articulationCount);
    patchFiles->setPatchDefinition(microphone, articulation, writeSfz(text));

    const auto features = std::make_shared<QvDefinitionFileMap>();
    const auto patch = container.addPatch(instrument, articulation, microphone, patchFiles, features);
    featureFiles[patch.get()] = features;
    patch->articulationId.set(articulation);
    patch->micPositionId.set(microphone);
    patch->setInstrumentMIDIChannelExt(1);
    patch->setArticulationActiveExt(true);
    return patch;
}

std::shared_ptr<QvPatchLegatoZoneTypeFeature> PatchRig::addFeature(QvPatch& patch, int id, const std::string& text)
{
    featureFiles.at(&patch)->setFeatureDefinition(patch.micPositionId.get(), id, writeSfz(text));
    const auto feature = patch.addLegatoZoneTypeFeature();
    feature->id.set(id);
    return feature;
}

void PatchRig::noteOn(int key, int velocity, int channel)
{
    engine.sfzPlayerGeneratorSendMIDIChannelEvent(Engine::sfzPlayerName, 0, 0, channel, 0x9, key, velocity);
}

void PatchRig::noteOff(int key, int channel)
{
    engine.sfzPlayerGeneratorSendMIDIChannelEvent(Engine::sfzPlayerName, 0, 0, channel, 0x8, key, 0);
}

void PatchRig::controller(int number, int value, int channel)
{
    engine.sfzPlayerGeneratorSendMIDIChannelEvent(Engine::sfzPlayerName, 0, 0, channel, 0xB, number, value);
}

std::vector<float> PatchRig::listen(double seconds, int channel)
{
    // Use blocks of 10 ms. If `seconds` is a multiple of this length, the next call continues without a gap. Otherwise,
    // render() drops the end of the last block.
    return engine.render(std::lround(seconds * rate), rate / 100)[channel];
}

double PatchRig::levelOf(Signal signal, double frequency)
{
    return amplitudeAt(signal, frequency, rate) / toneAmplitude;
}

} // namespace test
