// The audio device of one driver: a box to choose it, and behind "Config" its channels, rate and buffer size.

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

/// It keeps no setting: every choice goes to the manager, and the widgets show what the manager then has. Those that
/// don't apply to the current device are hidden.
class QvAudioDeviceSettingsPanel : public juce::Component, private juce::ChangeListener, private juce::ComponentListener
{
public:
    class QvChannelSelectorListBox;

    /// The type and the manager outlive the panel.
    QvAudioDeviceSettingsPanel(juce::AudioIODeviceType& type, const QvAudioDeviceSetupDetails& details,
                               bool withConfigButton);
    ~QvAudioDeviceSettingsPanel() override;

    void updateAllControls();
    void showAdvanced();
    /// True when the device has to be restarted.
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
    /// Changes the manager's set-up, and tells the user if the device refuses.
    void updateConfig(const std::function<void(DeviceSetup&)>& change);
    void warn(const juce::String& error);
    void restartDevice();
    void hideAdvanced();

    void changeListenerCallback(juce::ChangeBroadcaster*) override;
    /// The advanced window has been hidden.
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
    /// Like the input device box it has no place: the player takes no audio in.
    std::unique_ptr<QvSimpleDeviceManagerInputLevelMeter> inputLevelMeter;
    std::unique_ptr<QvChannelSelectorListBox> inputChannelList, outputChannelList;
    std::unique_ptr<QvDialogWindow> advancedWindow;
    Asking warning;
};

} // namespace Sampler
