// The top of the stand-alone player's options page: driver and audio device at the left, MIDI inputs at the right.

#pragma once

#include "QvBackend/Devices/MidiInputSwitch.h"
#include "QvFrontend/Options/Devices/QvAudioDeviceSetupDetails.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

namespace Sampler
{

class QvAudioDeviceSettingsPanel;

/// Always 200 high. While it is showing it follows the manager, and looks for MIDI devices every second.
class QvAudioDeviceSelectorComponent : public juce::Component, private juce::ChangeListener, private juce::Timer
{
public:
    class MidiInputSelectorComponentListBox;

    struct Options
    {
        bool showMidiInputs = false;
        /// Its box has no place: the player sends no MIDI.
        bool showMidiOutput = false;
        bool withConfigButton = false;
    };

    /// The manager outlives the selector.
    QvAudioDeviceSelectorComponent(const QvAudioDeviceSetupDetails& details, Options options);
    ~QvAudioDeviceSelectorComponent() override;

    /// Tests put their own here: most machines have no sequencer.
    std::function<std::vector<MidiInputSwitch>(juce::AudioDeviceManager&)> listMidiInputs = findMidiInputs;

    void updateAllControls();
    /// Null when no MIDI inputs are shown.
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
