// The base of the controllers of the option pages: it ties widgets to properties, in both directions.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/PropertyController.h"
#include "QvBackend/Patch/DeferredRedeploy.h"
#include "QvBackend/Patch/RedeployBatch.h"

#include <cmath>

namespace Sampler
{

/// What it is bound to must live until unbindBackend().
class OptionController : public PropertyController, public Undoable
{
public:
    OptionController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
        : PropertyController(masterController), Undoable(instanceUndoManager)
    {
    }

    /// The widgets keep what they show, and reach no model any more.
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

    /// Whatever an edit changes, it rebuilds each patch once.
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

    /// A patch that the value rebuilds follows between the events of the drag.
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

    /// For the controllers of a page's rows.
    template <typename Row>
    Row& addRow(std::vector<std::unique_ptr<Row>>& rows)
    {
        return *rows.emplace_back(std::make_unique<Row>(*getMasterController(), getUndoManager()));
    }
};

/// Switches one of a list's elements, but leaves the last enabled one on.
template <typename List, typename Element>
void setEnabledUnlessLast(const List& list, Element& element, bool enabled)
{
    if (enabled || list.find([&](const Element& other) { return &other != &element && other.enabled.get(); }))
        element.enabled.set(enabled);
}

} // namespace Sampler
