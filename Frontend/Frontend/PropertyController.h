// A controller whose widgets show properties.

#pragma once

#include "Backend/Model/Property.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class PropertyController : public Controller
{
public:
    using Controller::Controller;

protected:
    /// Calls `show(value)` now, and after each change. It sets its widget without notification.
    template <typename Value, typename Show>
    void follow(const Property<Value>& property, Show show)
    {
        addModelChangeHandler(
            property, [&property, show] { show(property.get()); }, true);
    }

    void followOnButton(const Property<bool>& property, juce::Button& button)
    {
        follow(property, [&button](bool isOn) { button.setToggleState(isOn, juce::dontSendNotification); });
    }

    /// In both directions.
    void bindSwitch(juce::Button& button, Property<bool>& property)
    {
        followOnButton(property, button);
        addComponentChangeListener(button, [&] { property.set(button.getToggleState()); });
    }
};

} // namespace Sampler
