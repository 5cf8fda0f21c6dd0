// The base class of the plug-in. It defines the output buses, and saves and loads the state of the plug-in in the
// host's project.

#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

namespace Sampler
{

class SamplerModel;

class SamplerAudioProcessor : public juce::AudioProcessor
{
public:
    static constexpr int outputBusCount = 16;

    SamplerAudioProcessor();

    virtual SamplerModel& getSamplerModel() = 0;
    juce::UndoManager& getUndoManager() { return undoManager; }

    const juce::String getName() const override;
    bool acceptsMidi() const override { return true; }
    bool producesMidi() const override { return false; }
    double getTailLengthSeconds() const override { return 0.0; }

    int getNumPrograms() override { return 1; }
    int getCurrentProgram() override { return 0; }
    void setCurrentProgram(int) override {}
    const juce::String getProgramName(int) override { return {}; }
    void changeProgramName(int, const juce::String&) override {}

    /// These two functions save and load the project as a JSON text. They can be called on any thread, and block the
    /// message thread while they run.
    void getStateInformation(juce::MemoryBlock& destination) override;
    void setStateInformation(const void* data, int size) override;

private:
    juce::UndoManager undoManager;
};

} // namespace Sampler
