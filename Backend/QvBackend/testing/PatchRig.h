// A started engine with a patch container, for tests that listen to what patches and models do.

#pragma once

#include "QvBackend/Patch/QvPatchContainer.h"
#include "support/Measure.h"
#include "testing/PlayingEngine.h"

#include <map>

namespace test
{

/// In an SFZ text, `sample=440.wav` is a sine of that many hertz and of the amplitude `toneAmplitude`; the rig writes
/// the file. Everything renders offline at `rate`.
class PatchRig
{
public:
    static constexpr std::uint32_t rate = 48000;
    static constexpr double toneAmplitude = 0.25;
    static constexpr double toneSeconds = 2.0;

    explicit PatchRig(const std::function<void(Sampler::ExtendedEngine&)>& beforeInitialize = {});

    /// Writes the text and the tones that it names, and returns the text's path.
    std::string writeSfz(const std::string& text);

    /// A patch of this text that is active and listens to channel 1, but isn't deployed yet. Without an articulation's
    /// id it gets one of its own.
    std::shared_ptr<Sampler::QvPatch> addPatch(const std::string& text, std::string articulation = {},
                                               const std::string& microphone = "close",
                                               const std::string& instrument = "instrument");

    /// Adds a legato feature with this id, whose file holds the text.
    std::shared_ptr<Sampler::QvPatchLegatoZoneTypeFeature> addFeature(Sampler::QvPatch& patch, int id,
                                                                      const std::string& text);
    std::string getFeatureFile(const Sampler::QvPatch& patch, int id) const
    {
        return featureFiles.at(&patch)->getFeatureDefinition(patch.micPositionId.get(), id);
    }

    void noteOn(int key = 60, int velocity = 127, int channel = 1);
    void noteOff(int key = 60, int channel = 1);
    void controller(int number, int value, int channel = 1);

    /// One of the host's channels, counted from 0, over the next seconds.
    std::vector<float> listen(double seconds, int channel = 0);

    /// How loud a tone is in a signal; 1 is as loud as its file.
    static double levelOf(Signal signal, double frequency);

    PlayingEngine engine;
    Sampler::QvPatchContainer container{engine};

private:
    const std::shared_ptr<Sampler::QvDefinitionFileMap> patchFiles = std::make_shared<Sampler::QvDefinitionFileMap>();
    std::map<const Sampler::QvPatch*, std::shared_ptr<Sampler::QvDefinitionFileMap>> featureFiles;
    int articulationCount = 0;
};

} // namespace test
