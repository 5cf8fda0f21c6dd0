// The base class of text buttons that are switched on or off by each click.

#pragma once

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

/// `Self` is the derived class. The button shows its name until a text is set.
template <typename Self, typename Look>
class TogglingButton : public SelfStyled<juce::TextButton, Look>
{
public:
    /// Called after a click has switched the button on. The callback may delete the button.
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
