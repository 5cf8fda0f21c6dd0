// The "Options" page: preloading, the controller map and the key switches, below the devices of the stand-alone player.

#pragma once

#include "QvFrontend/Options/ControllerMap/QvOptionsControllerMap.h"
#include "QvFrontend/Options/QvAdvancedSettingsComponent.h"
#include "QvFrontend/Toolkit/Widgets/SwitchButton.h"

namespace juce
{
class AudioDeviceManager;
}

namespace Sampler
{

class QvDeviceOptionsModel;

class QvOptionsView : public juce::Component, private juce::ComponentListener
{
public:
    QvOptionsView();
    ~QvOptionsView() override;

    /// Both outlive the view.
    void addAudioDeviceSelector(juce::AudioDeviceManager& deviceManager, QvDeviceOptionsModel& deviceOptions);

    void paint(juce::Graphics& g) override;
    void resized() override;

    QvValueEdit ksAreaStartLowInstrEdit, ksAreaStartHighInstrEdit, ksAltReleaseEdit, ksAutoSustainMuteEdit;
    QvValueEdit dfdPreloadBufferEdit;
    QvOptionsControllerMap controllerMap;
    SwitchButton reloadAllPatchesButton{"Reload All Patches"};
    /// With Ctrl, Shift and Alt held it also shows the shop's addresses.
    SwitchButton advancedSettingsButton{"Advanced Settings"};
    QvAdvancedSettingsComponent advancedSettingsPanel;

private:
    int getTop() const { return audioDeviceSelector ? 143 : 39; }
    void openAdvancedSettings();
    void closeAdvancedSettings();
    /// The advanced settings have been dismissed.
    void componentVisibilityChanged(juce::Component&) override;

    std::unique_ptr<juce::Component> audioDeviceSelector;
    std::unique_ptr<QvDialogWindow> advancedSettingsWindow;
};

} // namespace Sampler
