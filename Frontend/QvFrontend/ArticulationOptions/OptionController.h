// The base class of the controllers for the option pages. Connects widgets to properties: if the user changes a widget,
// its property changes, and the other way round.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/PropertyController.h"
#include "QvBackend/Patch/DeferredRedeploy.h"
#include "QvBackend/Patch/RedeployBatch.h"

#include <cmath>

namespace Sampler
{

/// The widgets are connected to properties of models. Don't delete these models before you have called unbindBackend().
class OptionController : public PropertyController, public Undoable
{
public:
    OptionController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
        : PropertyController(masterController), Undoable(instanceUndoManager)
    {
    }

    /// Disconnects the widgets from the models. The widgets keep showing their last values.
    virtual void unbindBackend()
    {
        removeModelListeners();
        removeComponentListeners();
    }

protected:
    template <typename Slider>
    static void showOnSlider(Slider& slider, float value)
    {
        slider.setValue(std::isnan(value) ? 0.0 : value, juce::dontSendNotification);
    }

    /// Calls `edit` when the user changes the widget. Each patch is rebuilt only once, even if `edit` changes several
    /// properties.
    template <typename Widget, typename Edit>
    void onEdit(Widget& widget, Edit edit)
    {
        addComponentChangeListener(widget,
                                   [edit]
                                   {
                                       const RedeployBatch batch;
                                       edit();
                                   });
    }

    void bindButton(juce::Button& button, Property<bool>& property)
    {
        followOnButton(property, button);
        onEdit(button, [&] { property.set(button.getToggleState()); });
    }

    /// Connects a slider to a property. If patches have to be rebuilt for a new value, this is done later, one patch at
    /// a time. Mouse events are handled in between, so that the slider follows the mouse.
    template <typename Slider>
    void bindSlider(Slider& slider, Property<float>& property, QvPatchContainer& patches)
    {
        follow(property, [&slider](float value) { showOnSlider(slider, value); });
        addComponentChangeListener(slider,
                                   [&]
                                   {
                                       const DeferredRedeploy scope(patches);
                                       property.set(static_cast<float>(slider.getValue()));
                                   });
    }

    /// Creates a controller for one of several similar widgets, such as the buttons of the dynamic layers.
    template <typename Row>
    Row& addRow(std::vector<std::unique_ptr<Row>>& rows)
    {
        return *rows.emplace_back(std::make_unique<Row>(*getMasterController(), getUndoManager()));
    }
};

/// Enables or disables an element of a list. Doesn't disable the element if all others are already disabled.
template <typename List, typename Element>
void setEnabledUnlessLast(const List& list, Element& element, bool enabled)
{
    if (enabled || list.find([&](const Element& other) { return &other != &element && other.enabled.get(); }))
        element.enabled.set(enabled);
}

} // namespace Sampler
