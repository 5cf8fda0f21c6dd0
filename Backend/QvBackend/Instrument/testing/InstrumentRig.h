// For tests and benchmarks: instruments that are filled by hand, and whose sound tells which patch played.

#pragma once

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/testing/TestInstance.h"
#include "support/Files.h"

namespace test
{

/// Every articulation has a voice, counted from 1, which is a sine of its own on the keys 30 to 60. Microphone position
/// n plays on output bus n.
class InstrumentRig
{
    // First, so that it outlives what plays its files.
    const TempDir folder;

public:
    using Instrument = Sampler::QvInstrumentModel;
    using Articulation = Sampler::QvArticulationModel;

    struct Note
    {
        int voice;
        int key;
    };

    /// The voice of the recorded transitions.
    static constexpr int transitionVoice = 0;

    /// On channel 1 and deployed, with articulations of the voices 1, 2, ... of which the first is active.
    Instrument& addInstrument(int articulationCount, int micCount = 1);
    /// Without patches.
    Instrument& addUnarmedInstrument(int articulationCount, int micCount = 1);
    /// Deployed and inactive. It switches between its members by velocity.
    Sampler::QvPolyMapPresetModel& addPreset(Instrument& instrument, std::initializer_list<int> voices);
    /// Gives the articulation a transition for a step of two keys up.
    void makeLegato(Instrument& instrument, Articulation& articulation);

    void pressAndRelease(int key);
    void sendController(int controller, int value);

    /// Lets what was sent take effect, and returns the tenth of a second after that.
    Outputs listen();

    static double getLevel(const Outputs& outputs, Note note, int bus = 0);
    /// Whether the bus carries all these notes and nothing else.
    static bool soundsOnly(const Outputs& outputs, std::initializer_list<Note> notes, int bus = 0);

    TestInstance instance;

private:
    std::string writePatch(int voice);
    void fill(Instrument& instrument, Articulation& articulation, int voice);
};

/// The children's switch values, in the order of the instrument's shared list.
std::vector<int> getSwitchValues(const Sampler::QvInstrumentModel& instrument);
/// The places of the active articulations in their list.
std::vector<int> getActiveArticulations(const Sampler::QvInstrumentModel& instrument);

} // namespace test
