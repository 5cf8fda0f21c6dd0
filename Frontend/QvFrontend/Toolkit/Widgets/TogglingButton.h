// What the rounded and the view-selector button share.

#pragma once

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

/// A text button that every click switches over. Until it is given a text, it shows its name.
template <typename Self, typename Look>
class TogglingButton : public SelfStyled<juce::TextButton, Look>
{
public:
    /// Runs when a click has left the button on. It may delete the button.
    using ClickCallback = std::function<void(Self*)>;

protected:
    explicit TogglingButton(const juce::String& name, ClickCallback callback = {})
        : SelfStyled<juce::TextButton, Look>(name), clickCallback(std::move(callback))
    {
        this->setClickingTogglesState(true);
    }

    using juce::TextButton::clicked;
    void clicked() override
    {
        if (clickCallback && this->getToggleState())
            runAndReport([callback = clickCallback, self = static_cast<Self*>(this)] { callback(self); });
    }

private:
    ClickCallback clickCallback;
};

} // namespace Sampler
