// The top of the *Options* page in the stand-alone player. The audio driver and its device are on the left, and the
// MIDI inputs are on the right.

#pragma once

#include "QvBackend/Devices/MidiInputSwitch.h"
#include "QvFrontend/Options/Devices/QvAudioDeviceSetupDetails.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

namespace Sampler
{

class QvAudioDeviceSettingsPanel;

/// The component is always 200 pixels high. While it is visible, it shows every change of the AudioDeviceManager, and
/// searches for new MIDI devices every second.
class QvAudioDeviceSelectorComponent : public juce::Component, private juce::ChangeListener, private juce::Timer
{
public:
    class MidiInputSelectorComponentListBox;

    struct Options
    {
        bool showMidiInputs = false;
        /// If true, creates a box for the MIDI output. No page uses this option, because the player doesn't send MIDI
        /// events.
        bool showMidiOutput = false;
        bool withConfigButton = false;
    };

    /// The device manager in `details` must outlive this object.
    QvAudioDeviceSelectorComponent(const QvAudioDeviceSetupDetails& details, Options options);
    ~QvAudioDeviceSelectorComponent() override;

    /// Tests replace this function, because most machines that run tests have no MIDI inputs.
    std::function<std::vector<MidiInputSwitch>(juce::AudioDeviceManager&)> listMidiInputs = findMidiInputs;

    void updateAllControls();
    /// Returns null if the MIDI inputs aren't shown.
    juce::ListBox* getMidiInputSelectorListBox() const;

    void paint(juce::Graphics& g) override;
    void resized() override;

private:
    void addDeviceTypeBox();
    void addMidiInputs();
    void addMidiOutputBox();

    void refreshIfShowing();
    void showDeviceType(juce::AudioIODeviceType& type);
    void refillMidiOutputBox();
    void updateDeviceType();
    void updateMidiOutput();

    void changeListenerCallback(juce::ChangeBroadcaster*) override { refreshIfShowing(); }
    void timerCallback() override { refreshIfShowing(); }

    QvComboBoxLF comboLookAndFeel;
    const QvAudioDeviceSetupDetails setup;
    const bool withConfigButton;
    std::unique_ptr<QvComboBox> deviceTypeBox;
    std::unique_ptr<QvAudioDeviceSettingsPanel> settingsPanel;
    juce::String settingsPanelType;
    std::unique_ptr<MidiInputSelectorComponentListBox> midiInputList;
    juce::Array<juce::MidiDeviceInfo> midiOutputs;
    std::unique_ptr<QvComboBox> midiOutputBox;
    std::unique_ptr<juce::TextButton> bluetoothButton;
    VisibilityWatcher appearanceWatcher;
};

} // namespace Sampler
