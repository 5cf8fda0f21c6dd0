#include "QvFrontend/Options/QvOptionsView.h"

#include <juce_audio_utils/juce_audio_utils.h>

namespace Sampler
{

QvOptionsView::QvOptionsView() = default;

QvOptionsView::~QvOptionsView() = default;

void QvOptionsView::showDevices(juce::AudioDeviceManager& deviceManager)
{
    devices =
        std::make_unique<juce::AudioDeviceSelectorComponent>(deviceManager, 0, 0, 2, 32, true, false, true, false);
    devices->setName("Devices");
    addAndMakeVisible(*devices);
    resized();
}

void QvOptionsView::resized()
{
    if (devices != nullptr)
        devices->setBounds(getLocalBounds().withWidth(520));
}

} // namespace Sampler
