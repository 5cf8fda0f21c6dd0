// The button that opens the menu of the articulation map.

#pragma once

#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler
{

/// Responds to the left and the right mouse button, but not to the middle button or the keyboard.
class QvArticulationMapGearButton : public juce::DrawableButton
{
public:
    QvArticulationMapGearButton() : DrawableButton("Options", ImageRaw)
    {
        setImages(Assets::createDrawable(Asset::settings_icon, juce::Colour(0xffb3b8ba)).get());
    }

    std::function<void()> onGearButtonClicked;

private:
    using DrawableButton::clicked;

    void clicked(const juce::ModifierKeys& modifiers) override
    {
        if (onGearButtonClicked && (modifiers.isLeftButtonDown() || modifiers.isRightButtonDown()))
            onGearButtonClicked();
    }
};

} // namespace Sampler
