/*
 * Keeps the device configuration as one field of the application file, next to a format version.
 */
#include "QvBackend/Devices/QvDeviceOptionsModel.h"

#include "QvBackend/Files/QvApplicationFile.h"
#include "QvBackend/Files/QvBackendFileManager.h"

namespace Sampler
{

using namespace QvApplicationJSONPath;

void QvDeviceOptionsModel::loadFromFile()
{
    const auto file = QvBackendFileManager::getInstance().loadApplicationFile();
    // Uses store() because set() would save the file again through the property's callback. The
    // current value is the fallback if the field can't be read.
    audioDeviceConfiguration.store(
        file->getValue(ROOT_NODE__AUDIO_DEVICE_CONFIGURATION_FIELD, audioDeviceConfiguration.get()));
}

void QvDeviceOptionsModel::saveToFile() const
{
    const auto file = std::make_shared<QvApplicationFile>();
    file->setValue(ROOT_NODE__FILE_FORMAT_VERSION_FIELD, "1.0");
    file->setValue(ROOT_NODE__AUDIO_DEVICE_CONFIGURATION_FIELD, audioDeviceConfiguration.get());
    QvBackendFileManager::getInstance().saveApplicationFile(file);
}

} // namespace Sampler
