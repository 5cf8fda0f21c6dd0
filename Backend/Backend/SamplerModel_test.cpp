/*
 * Checks in which surroundings a model finds a device manager. JUCE registers an application
 * object as the current instance in its constructor and removes it in its destructor, so the test
 * changes the surroundings by creating and destroying applications.
 */
#include "Backend/SamplerModel.h"

#include "Backend/IAudioDeviceManagerHolder.h"

#include <gtest/gtest.h>
#include <juce_audio_devices/juce_audio_devices.h>
#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{
namespace
{

// Implements the pure virtual method, so that the model can be created.
struct RootModel : SamplerModel
{
    using SamplerModel::SamplerModel;
    int getFreeMIDIChannel() override { return 1; }
};

struct PlainApplication : juce::JUCEApplication
{
    const juce::String getApplicationName() override { return {}; }
    const juce::String getApplicationVersion() override { return {}; }
    void initialise(const juce::String&) override {}
    void shutdown() override {}
};

struct ApplicationWithDevices : PlainApplication, IAudioDeviceManagerHolder
{
    juce::AudioDeviceManager* getAudioDeviceManager() override { return &devices; }

    juce::AudioDeviceManager devices;
};

TEST(SamplerModel, OnlyAStandaloneModelInAnApplicationWithDevicesHasADeviceManager)
{
    // Declared first so that it is destroyed last, after the objects that rely on JUCE.
    const juce::ScopedJuceInitialiser_GUI juceRuns;
    juce::UndoManager undoManager;
    const RootModel standalone(undoManager, true);
    const RootModel plugIn(undoManager, false);

    EXPECT_EQ(standalone.getAudioDeviceManager(), nullptr);
    {
        // The block destroys this application before the next one is created, because JUCE expects
        // only one at a time.
        const PlainApplication application;
        EXPECT_EQ(standalone.getAudioDeviceManager(), nullptr);
    }
    ApplicationWithDevices application;
    EXPECT_EQ(standalone.getAudioDeviceManager(), &application.devices);
    EXPECT_EQ(plugIn.getAudioDeviceManager(), nullptr);
}

} // namespace
} // namespace Sampler
