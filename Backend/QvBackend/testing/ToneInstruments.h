// For tests: instruments that play sine tones. Each articulation and each preset has its own frequency, so tests can
// hear which one has played.

#pragma once

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "support/Files.h"

namespace Sampler
{
class QvSamplerModel;
}

namespace test
{

/// The instruments can play the keys 48 to 72. This object owns their sample files, so it must outlive the player.
class ToneInstruments
{
public:
    struct Child
    {
        std::string title;
        /// The frequency at key 60. Use a multiple of 10 Hz, so that the tone can be looped without a click.
        double frequency = 440.0;
    };

    /// Adds an instrument with the microphone position "Close", and loads this position into the engine. No
    /// articulation or preset is active or selected. The id is also used as the title, and each preset contains one
    /// articulation.
    std::shared_ptr<Sampler::QvInstrumentModel> addTo(Sampler::QvSamplerModel& model, const std::string& id,
                                                      const std::vector<Child>& articulations,
                                                      const std::vector<Child>& presets = {});

    /// Returns the path of the SFZ file of an articulation or a preset.
    std::string getPatchPath(const std::string& id, const std::string& title) const;

private:
    void fill(Sampler::QvInstrumentModel& instrument, Sampler::QvArticulationModel& articulation, const Child& child);

    const TempDir folder;
};

} // namespace test
