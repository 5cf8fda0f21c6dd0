// The button that opens the map's options.

#pragma once

#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler
{

/// The right mouse button clicks it as the left one does; nothing else does.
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
