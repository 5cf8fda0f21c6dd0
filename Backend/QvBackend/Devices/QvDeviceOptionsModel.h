// The audio and MIDI devices that the user has chosen for the stand-alone player. They are saved in "Application.json".

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"

#include <string>

namespace Sampler
{

/// Message thread only.
class QvDeviceOptionsModel : public Model
{
public:
    QvDeviceOptionsModel() { loadFromFile(); }

    /// The state of JUCE's device manager in XML format. Each change is saved immediately.
    Property<std::string> audioDeviceConfiguration{{}, [this](const std::string&) { saveToFile(); }};
    /// Notified after the user has chosen an audio driver or an audio device, and the device manager has tried to open
    /// the device. A newly chosen driver may have no device yet.
    ListenerCollection<> driverChosen, deviceChosen;

    void setAudioDeviceConfiguration(const std::string& text) { audioDeviceConfiguration.set(text); }
    bool hasAudioDeviceConfiguration() const { return !audioDeviceConfiguration.equals(""); }

    /// If the file is missing or damaged, the configuration doesn't change. Doesn't notify any listeners.
    void loadFromFile();
    void saveToFile() const;
};

} // namespace Sampler
