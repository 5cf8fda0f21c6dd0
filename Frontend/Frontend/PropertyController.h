// With this base class, a controller can connect a widget to a property of a model by calling a single function.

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
    /// Calls `show(value)` now, and after each change of the property. `show` must update the widget without notifying
    /// the widget's listeners.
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

    void bindSwitch(juce::Button& button, Property<bool>& property)
    {
        followOnButton(property, button);
        addComponentChangeListener(button, [&] { property.set(button.getToggleState()); });
    }
};

} // namespace Sampler
