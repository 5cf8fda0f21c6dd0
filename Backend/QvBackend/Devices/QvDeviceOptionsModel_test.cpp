/*
 * Checks that a saved device configuration reaches the next model, and that constructing a model
 * neither creates a missing file nor overwrites a damaged one.
 */
#include "QvBackend/Devices/QvDeviceOptionsModel.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "support/ScopedHome.h"

#include <gtest/gtest.h>

using namespace Sampler;

TEST(QvDeviceOptionsModel, TheConfigurationSurvivesARestartAndLoadingWritesNothing)
{
    const test::ScopedHome home;
    QvDeviceOptionsModel first;
    EXPECT_FALSE(first.hasAudioDeviceConfiguration());
    EXPECT_FALSE(QvBackendFileManager::hasApplicationFile());

    const std::string xml = "<DEVICESETUP deviceType=\"JACK\"/>\n";
    first.setAudioDeviceConfiguration(xml);
    // The temporary model stands for the restarted player: its constructor loads what the setter
    // above has saved.
    EXPECT_EQ(QvDeviceOptionsModel().audioDeviceConfiguration.get(), xml);
}

TEST(QvDeviceOptionsModel, ADamagedFileIsLeftAlone)
{
    const test::ScopedHome home;
    // The JSON text breaks off inside a key, so it can't be parsed.
    test::writeFile(QvBackendFileManager::getApplicationFilePath(), "{\"audioDev");
    EXPECT_FALSE(QvDeviceOptionsModel().hasAudioDeviceConfiguration());
    EXPECT_EQ(test::readFile(QvBackendFileManager::getApplicationFilePath()), "{\"audioDev");
}
