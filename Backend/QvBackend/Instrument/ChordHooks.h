// Detects the chords that are played on an instrument, and reports them to QvSamplerModel.

#pragma once

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Processing/Midi/QvMidiChordDetection.h"
#include "QvBackend/Processing/Rendering/RendererModel.h"

namespace Sampler
{

/// This is a separate class, so that QvInstrumentModel.h doesn't need any JUCE module.
class QvInstrumentModel::ChordHooks : public QvMidiChordDetection::Listener
{
public:
    explicit ChordHooks(QvInstrumentModel& owner) : instrument(owner) {}

    void onChordDetected(const std::vector<int>&, int root, int high, int low, const std::string& name) override
    {
        instrument.onGlobalChordDetected(name, root, high, low, &instrument);
    }

    void releaseAllChords() override { instrument.onReleaseAllChords(&instrument); }
    bool isOffline() const override { return instrument.renderer.isNonRealtime(); }

    QvMidiChordDetection detection{this};

private:
    QvInstrumentModel& instrument;
};

} // namespace Sampler
