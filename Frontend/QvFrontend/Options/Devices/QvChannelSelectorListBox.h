// The list in which the channels of the current audio device are switched on and off, singly or in pairs.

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

    /// Gets the device's reason.
    std::function<void(const juce::String&)> onRefused;

    /// Reads the manager again.
    void refresh();
    /// False without a device, and when the limits leave nothing to choose.
    bool offersChoice() const;

    /// Keeps at least `minimum` bits set. At `maximum`, the lowest makes room for one above it, else the highest.
    static void flipBit(juce::BigInteger& bits, int index, int minimum, int maximum);
    /// "Output 11 + 12": whole words that both begin with are said once.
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
