// What the host sees of any player built on this framework: the buses, one program, and the state chunk.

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

    /// Any thread: both hold the message thread still meanwhile. The chunk is the instance's document as plain text.
    void getStateInformation(juce::MemoryBlock& destination) override;
    void setStateInformation(const void* data, int size) override;

private:
    juce::UndoManager undoManager;
};

} // namespace Sampler
