// Lets the user choose an audio device of one driver. The "Config" button shows the channels, the sample rate and the
// buffer size of this device.

#pragma once

#include "QvFrontend/Options/Devices/QvAdvancedAudioSettingsComponent.h"
#include "QvFrontend/Options/Devices/QvAudioDeviceSetupDetails.h"
#include "QvFrontend/Toolkit/Widgets/DialogButton.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"
#include "QvFrontend/Toolkit/Widgets/SwitchButton.h"

namespace Sampler
{

class QvDialogWindow;
class QvSimpleDeviceManagerInputLevelMeter;

/// The panel doesn't store any settings. It passes each choice to the AudioDeviceManager, and then shows the settings
/// that the manager really uses. Widgets that don't apply to the current device are hidden.
class QvAudioDeviceSettingsPanel : public juce::Component, private juce::ChangeListener, private juce::ComponentListener
{
public:
    class QvChannelSelectorListBox;

    /// The driver (`type`) and the device manager must outlive the panel.
    QvAudioDeviceSettingsPanel(juce::AudioIODeviceType& type, const QvAudioDeviceSetupDetails& details,
                               bool withConfigButton);
    ~QvAudioDeviceSettingsPanel() override;

    void updateAllControls();
    void showAdvanced();
    /// Shows the driver's own control panel. Returns true if the device has to be restarted afterwards.
    bool showDeviceControlPanel();

private:
    using DeviceSetup = juce::AudioDeviceManager::AudioDeviceSetup;

    bool offersOutputDevice() const { return setup.maxOutputChannels > 0 || !deviceType.hasSeparateInputsAndOutputs(); }
    bool offersInputDevice() const { return setup.maxInputChannels > 0 && deviceType.hasSeparateInputsAndOutputs(); }

    void setUpDeviceBoxes();
    void setUpFormatBoxes();
    void setUpChannelLists();
    void setUpButtons();

    void updateDeviceBox(juce::ComboBox& box, bool isInput);
    void updateChannelLists();
    void updateSampleRateComboBox(juce::AudioIODevice& device);
    void updateBufferSizeComboBox(juce::AudioIODevice& device);
    void updateLatencyLabel(juce::AudioIODevice& device);

    void chooseDevices(bool inputHasChanged);
    /// Changes the settings in the device manager. If the device refuses them, shows a warning.
    void updateConfig(const std::function<void(DeviceSetup&)>& change);
    void warn(const juce::String& error);
    void restartDevice();
    void hideAdvanced();

    void changeListenerCallback(juce::ChangeBroadcaster*) override;
    /// Called when the window with the advanced settings has been closed.
    void componentVisibilityChanged(juce::Component&) override;

    QvComboBoxLF rateBoxLookAndFeel, deviceBoxLookAndFeel;
    juce::AudioIODeviceType& deviceType;
    const QvAudioDeviceSetupDetails setup;
    QvAdvancedAudioSettingsComponent advancedSettings;

    QvComboBox outputDeviceBox{"Device"}, inputDeviceBox{"InputDevice"};
    QvComboBox sampleRateBox{"Sample Rate"}, bufferSizeBox{"Buffer Size"};
    QvLabel latencyLabel;
    SwitchButton configButton{"Config"};
    DialogButton testButton{"Test"};
    DialogButton controlPanelButton{"Control Panel"};
    DialogButton resetDeviceButton{"Reset Device"};
    /// This meter and the box for the input device aren't visible, because the player has no audio input.
    std::unique_ptr<QvSimpleDeviceManagerInputLevelMeter> inputLevelMeter;
    std::unique_ptr<QvChannelSelectorListBox> inputChannelList, outputChannelList;
    std::unique_ptr<QvDialogWindow> advancedWindow;
    Asking warning;
};

} // namespace Sampler
