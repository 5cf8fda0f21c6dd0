#include "QvFrontend/Keyboard/QvMidiKeyboardComponent.h"

namespace Sampler
{

QvMidiKeyboardComponent::QvMidiKeyboardComponent() : Component("MidiKeyboardComponent")
{
    keys.setScrollButtonsVisible(false);
    keys.setKeyPressBaseOctave(5);
    addAndMakeVisible(keys);
}

void QvMidiKeyboardComponent::resized()
{
    constexpr int whiteKeyCount = 75;
    keys.setBounds(getLocalBounds());
    keys.setKeyWidth(std::max(1.0f, static_cast<float>(getWidth()) / whiteKeyCount));
}

} // namespace Sampler
