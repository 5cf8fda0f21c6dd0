// "Application.json", which stores the audio device that the user has chosen for the stand-alone player, and the MIDI
// inputs that are switched off. Its content isn't validated, apart from the JSON syntax.

#pragma once

#include "Backend/JSON/JSONFile.h"

namespace Sampler
{

namespace QvApplicationJSONPath
{
inline constexpr auto ROOT_NODE__FILE_FORMAT_VERSION_FIELD = "apiVersion";
inline constexpr auto ROOT_NODE__AUDIO_DEVICE_CONFIGURATION_FIELD = "audioDevicesConfiguration";
} // namespace QvApplicationJSONPath

class QvApplicationFile : public JSONFile
{
};

} // namespace Sampler
