// For tests: instruments that are filled by hand, and whose sound tells which child played.

#pragma once

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "support/Files.h"

namespace Sampler
{
class QvSamplerModel;
}

namespace test
{

/// Every child plays a looped sine of its own on the keys 48 to 72. It owns the files, so it outlives what plays them.
class ToneInstruments
{
public:
    struct Child
    {
        std::string title;
        /// At key 60. A multiple of 10 Hz loops without a click.
        double frequency = 440.0;
    };

    /// Adds an instrument with the microphone position "Close", deployed and with nothing active or selected. Its title
    /// is its id, and each preset has one member.
    std::shared_ptr<Sampler::QvInstrumentModel> addTo(Sampler::QvSamplerModel& model, const std::string& id,
                                                      const std::vector<Child>& articulations,
                                                      const std::vector<Child>& presets = {});

    /// The SFZ file of a child.
    std::string getPatchPath(const std::string& id, const std::string& title) const;

private:
    void fill(Sampler::QvInstrumentModel& instrument, Sampler::QvArticulationModel& articulation, const Child& child);

    const TempDir folder;
};

} // namespace test
