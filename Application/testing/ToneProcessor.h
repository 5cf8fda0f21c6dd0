// For tests: adds an instrument to a processor.

#pragma once

#include "QvBackend/Articulation/QvArticulationModel.h"
#include "QvBackend/Microphone/QvMicPositionModel.h"
#include "QvBackend/testing/ToneInstruments.h"
#include "QvSamplerAudioProcessor.h"

namespace test
{

/// Adds an instrument that plays 440 Hz at key 60. It uses the next free MIDI channel. Also switches on offline
/// rendering, so that the renderer waits until all samples are loaded.
inline void addTone(Sampler::QvSamplerAudioProcessor& processor, ToneInstruments& tones, int outputBus = 0)
{
    const auto instrument = tones.addTo(processor.getSamplerModel(), "Tone", {{"Sustain", 440}});
    instrument->articulations.at(0)->active.set(true);
    instrument->micPositions.at(0)->outputBusIndex.set(outputBus);
    processor.setNonRealtime(true);
}

} // namespace test
