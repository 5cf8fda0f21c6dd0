// Tests the ALSA devices of JUCE, which we change with the patches in cmake/juce-patches.

#include "support/Files.h"
#include "support/Wait.h"

#include <alsa/asoundlib.h>
#include <gtest/gtest.h>
#include <juce_audio_devices/juce_audio_devices.h>

namespace
{

// These are atomic because the audio thread of the JUCE device calls the ALSA functions below
// while the test thread sets and polls the values. `hasRoom` starts as false, so a newly opened
// device finds its buffer full.
std::atomic<bool> hasRoom;
std::atomic<int> waits, writes;

// Each test describes its sound cards in a configuration file of its own. `listWith` writes that
// file before it scans, so the names it returns come from the given text and not from the cards of
// the machine.
struct AlsaDevice : testing::Test
{
    AlsaDevice() { setenv("ALSA_CONFIG_PATH", (folder / "alsa.conf").c_str(), 1); }
    ~AlsaDevice() override { unsetenv("ALSA_CONFIG_PATH"); }

    std::string listWith(const std::string& cards)
    {
        test::writeFile(folder / "alsa.conf", cards);
        driver->scanForDevices();
        return driver->getDeviceNames(false).joinIntoString(", ").toStdString();
    }

    const test::TempDir folder;
    const juce::ScopedJuceInitialiser_GUI juce;
    const std::unique_ptr<juce::AudioIODeviceType> driver{juce::AudioIODeviceType::createAudioIODeviceType_ALSA()};
};

} // namespace

// These functions replace those of the ALSA library, so that the test decides whether the device has room for more
// audio.

extern "C" int snd_pcm_wait(snd_pcm_t*, int)
{
    ++waits;
    // In ALSA, 1 means that the device is ready and 0 that the wait timed out.
    return hasRoom;
}

extern "C" snd_pcm_sframes_t snd_pcm_writei(snd_pcm_t*, const void*, snd_pcm_uframes_t frames)
{
    ++writes;
    // Claims that all frames were written, so the caller has no remainder to send again.
    return static_cast<snd_pcm_sframes_t>(frames);
}

TEST_F(AlsaDevice, WritesOnlyIfTheBufferHasSpaceAndCanBeClosedWhileItIsFull)
{
    waits = writes = 0;
    ASSERT_EQ(listWith("pcm.default { type null }"), "Default ALSA Output");
    const std::unique_ptr<juce::AudioIODevice> device(driver->createDevice("Default ALSA Output", {}));
    ASSERT_NE(device, nullptr);
    EXPECT_EQ(device->open({}, 0b11, 48000, 512), "");

    EXPECT_TRUE(test::waitUntil([] { return waits > 2; }));
    EXPECT_EQ(writes, 0);
    hasRoom = true;
    EXPECT_TRUE(test::waitUntil([] { return writes > 0; }));
    // Fills the buffer again, so that `close` has to stop a thread that can't write.
    hasRoom = false;
    device->close();
}

TEST_F(AlsaDevice, IsListedOnlyWhileItIsConnected)
{
    EXPECT_EQ(listWith("pcm.a { type null hint.show on }"), "a");
    EXPECT_EQ(listWith("pcm.b { type null hint.show on }"), "b");
    const std::unique_ptr<juce::AudioIODevice> device(driver->createDevice("b", {}));
    ASSERT_NE(device, nullptr);
    EXPECT_FALSE(device->getOutputChannelNames().isEmpty());
}

TEST_F(AlsaDevice, TheDefaultDeviceStaysListedAfterItWasFoundOnce)
{
    EXPECT_EQ(listWith(""), "");
    EXPECT_EQ(listWith("pcm { a { type null hint.show on } default a }"), "Default ALSA Output, a");
    EXPECT_EQ(listWith("pcm.b { type null hint.show on }"), "Default ALSA Output, b");
}
