// For tests: a running engine that plays patches and returns the output.

#pragma once

#include "QvBackend/Patch/QvPatchContainer.h"
#include "support/Measure.h"
#include "testing/PlayingEngine.h"

#include <map>

namespace test
{

/// Plays SFZ patches offline at the sample rate `rate`. The patches can use sine tones as samples. For example, if the
/// SFZ text contains `sample=440.wav`, this class creates a file with a tone of 440 Hz and the amplitude
/// `toneAmplitude`.
class PatchRig
{
public:
    static constexpr std::uint32_t rate = 48000;
    static constexpr double toneAmplitude = 0.25;
    static constexpr double toneSeconds = 2.0;

    explicit PatchRig(const std::function<void(Sampler::ExtendedEngine&)>& beforeInitialize = {});

    /// Writes an SFZ file and the tones that it uses. Returns the path of the SFZ file.
    std::string writeSfz(const std::string& text);

    /// Adds a patch with this SFZ text. The patch is active and uses channel 1, but it isn't deployed (loaded into the
    /// engine) yet. If `articulation` is empty, the patch gets a new articulation id.
    std::shared_ptr<Sampler::QvPatch> addPatch(const std::string& text, std::string articulation = {},
                                               const std::string& microphone = "close",
                                               const std::string& instrument = "instrument");

    std::shared_ptr<Sampler::QvPatchLegatoZoneTypeFeature> addFeature(Sampler::QvPatch& patch, int id,
                                                                      const std::string& text);
    std::string getFeatureFile(const Sampler::QvPatch& patch, int id) const
    {
        return featureFiles.at(&patch)->getFeatureDefinition(patch.micPositionId.get(), id);
    }

    void noteOn(int key = 60, int velocity = 127, int channel = 1);
    void noteOff(int key = 60, int channel = 1);
    void controller(int number, int value, int channel = 1);

    /// Renders this many seconds, and returns one of the output channels. The first channel is 0.
    std::vector<float> listen(double seconds, int channel = 0);

    /// Returns the amplitude of the tone with this frequency, relative to `toneAmplitude`.
    static double levelOf(Signal signal, double frequency);

    PlayingEngine engine;
    Sampler::QvPatchContainer container{engine};

private:
    const std::shared_ptr<Sampler::QvDefinitionFileMap> patchFiles = std::make_shared<Sampler::QvDefinitionFileMap>();
    std::map<const Sampler::QvPatch*, std::shared_ptr<Sampler::QvDefinitionFileMap>> featureFiles;
    int articulationCount = 0;
};

} // namespace test
