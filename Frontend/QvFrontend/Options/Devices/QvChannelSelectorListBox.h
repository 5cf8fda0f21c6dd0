// The list in which the user switches the channels of the current audio device on and off, one by one or in pairs.

#pragma once

#include "QvFrontend/Options/Devices/QvAudioDeviceSettingsPanel.h"
#include "QvFrontend/Options/Devices/SwitchListBox.h"

namespace Sampler
{

class QvAudioDeviceSettingsPanel::QvChannelSelectorListBox : public SwitchListBox
{
public:
    enum class BoxType
    {
        input,
        output
    };

    QvChannelSelectorListBox(const QvAudioDeviceSetupDetails& details, BoxType type, const juce::String& noItemsText);

    /// Called with the error message if the device refuses a change.
    std::function<void(const juce::String&)> onRefused;

    /// Shows the current state of the device manager.
    void refresh();
    /// Returns false if the user can't switch any channel on or off. Either there is no device, or the limits in
    /// QvAudioDeviceSetupDetails leave no choice.
    bool offersChoice() const;

    /// Switches the bit at `index` on or off. Each bit stands for a channel or a pair of channels.
    ///
    /// If only `minimum` bits are on, none of them can be switched off. If `maximum` bits are on, switching on another
    /// bit switches off one of them: the lowest one if it is below `index`, otherwise the highest one.
    static void flipBit(juce::BigInteger& bits, int index, int minimum, int maximum);
    /// Returns a name such as "Output 11 + 12". If both names begin with the same words, these words appear only once.
    static juce::String getNameForChannelPair(const juce::String& name1, const juce::String& name2);

private:
    void flipEnablement(int row) override;

    juce::StringArray getChannelNames() const;
    bool isInput() const { return boxType == BoxType::input; }
    int getMinimum() const { return isInput() ? setup.minInputChannels : setup.minOutputChannels; }
    int getMaximum() const { return isInput() ? setup.maxInputChannels : setup.maxOutputChannels; }

    const QvAudioDeviceSetupDetails setup;
    const BoxType boxType;
};

} // namespace Sampler
