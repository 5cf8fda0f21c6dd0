// For tests: gives a processor something to play.

#pragma once

#include "QvBackend/Articulation/QvArticulationModel.h"
#include "QvBackend/Microphone/QvMicPositionModel.h"
#include "QvBackend/testing/ToneInstruments.h"
#include "QvSamplerAudioProcessor.h"

namespace test
{

/// 440 Hz at key 60, on the next free channel. Rendering is offline, so that no note waits for the disk.
inline void addTone(Sampler::QvSamplerAudioProcessor& processor, ToneInstruments& tones, int outputBus = 0)
{
    const auto instrument = tones.addTo(processor.getSamplerModel(), "Tone", {{"Sustain", 440}});
    instrument->articulations.at(0)->active.set(true);
    instrument->micPositions.at(0)->outputBusIndex.set(outputBus);
    processor.setNonRealtime(true);
}

} // namespace test
