// The stand-alone application's choice of audio and MIDI devices, kept in "Application.json".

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

    /// The device manager's state as XML. Every change is saved at once.
    Property<std::string> audioDeviceConfiguration{{}, [this](const std::string&) { saveToFile(); }};
    /// The user has just chosen, and the device manager has what could be opened. A driver may have no device yet.
    ListenerCollection<> driverChosen, deviceChosen;

    void setAudioDeviceConfiguration(const std::string& text) { audioDeviceConfiguration.set(text); }
    bool hasAudioDeviceConfiguration() const { return !audioDeviceConfiguration.equals(""); }

    /// A missing or damaged file leaves the text as it is. Notifies nobody.
    void loadFromFile();
    void saveToFile() const;
};

} // namespace Sampler
