// JUCE's device for JACK, as it is patched.

#include <gtest/gtest.h>
#include <juce_audio_devices/juce_audio_devices.h>

TEST(JackDevice, AChosenChannelIsActiveBeforeItsServerHasConnectedIt)
{
    const juce::ScopedJuceInitialiser_GUI juce;
    const std::unique_ptr<juce::AudioIODeviceType> driver(juce::AudioIODeviceType::createAudioIODeviceType_JACK());
    driver->scanForDevices();
    const std::unique_ptr<juce::AudioIODevice> device(driver->createDevice("card", {}));
    ASSERT_NE(device, nullptr);
    for (const int channels : {0b0011, 0b1111, 0b1100})
    {
        EXPECT_EQ(device->open({}, channels, 48000, 512), "");
        EXPECT_EQ(device->getActiveOutputChannels().toInteger(), channels);
    }
}
