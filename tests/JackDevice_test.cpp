// JUCE's device for JACK, as it is patched.

#include <gtest/gtest.h>
#include <juce_audio_devices/juce_audio_devices.h>

/// From the library that stands in for JACK's.
extern "C" void endJackClient(const char* name);

namespace
{

struct JackDevice : testing::Test
{
    JackDevice()
    {
        driver->scanForDevices();
        device.reset(driver->createDevice("card", {}));
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    const std::unique_ptr<juce::AudioIODeviceType> driver{juce::AudioIODeviceType::createAudioIODeviceType_JACK()};
    std::unique_ptr<juce::AudioIODevice> device;
};

} // namespace

TEST_F(JackDevice, AChosenChannelIsActiveBeforeItsServerHasConnectedIt)
{
    ASSERT_NE(device, nullptr);
    for (const int channels : {0b0011, 0b1111, 0b1100})
    {
        EXPECT_EQ(device->open({}, channels, 48000, 512), "");
        EXPECT_EQ(device->getActiveOutputChannels().toInteger(), channels);
    }
}

TEST_F(JackDevice, ItEndsWithItsCardWhileTheServerStays)
{
    ASSERT_NE(device, nullptr);
    EXPECT_EQ(device->open({}, 0b11, 48000, 512), "");
    endJackClient("another");
    EXPECT_TRUE(device->isOpen());
    endJackClient("card");
    EXPECT_FALSE(device->isOpen());
    EXPECT_EQ(device->open({}, 0b11, 48000, 512), "");
    EXPECT_TRUE(device->isOpen());
}
