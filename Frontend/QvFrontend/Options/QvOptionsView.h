// The *Options* page, with the settings for preloading, the controller map and the key switches. In the stand-alone
// player, the audio and MIDI devices are above them.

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

    /// Called only in the stand-alone player. Both objects must outlive the view.
    void addAudioDeviceSelector(juce::AudioDeviceManager& deviceManager, QvDeviceOptionsModel& deviceOptions);

    void paint(juce::Graphics& g) override;
    void resized() override;

    QvValueEdit ksAreaStartLowInstrEdit, ksAreaStartHighInstrEdit, ksAltReleaseEdit, ksAutoSustainMuteEdit;
    QvValueEdit dfdPreloadBufferEdit;
    QvOptionsControllerMap controllerMap;
    SwitchButton reloadAllPatchesButton{"Reload All Patches"};
    /// If the user holds Ctrl, Shift and Alt while clicking this button, the panel shows the addresses of the web shop,
    /// too.
    SwitchButton advancedSettingsButton{"Advanced Settings"};
    QvAdvancedSettingsComponent advancedSettingsPanel;

private:
    int getTop() const { return audioDeviceSelector ? 143 : 39; }
    void openAdvancedSettings();
    void closeAdvancedSettings();
    /// Called when the window with the advanced settings has been closed.
    void componentVisibilityChanged(juce::Component&) override;

    std::unique_ptr<juce::Component> audioDeviceSelector;
    std::unique_ptr<QvDialogWindow> advancedSettingsWindow;
};

} // namespace Sampler
