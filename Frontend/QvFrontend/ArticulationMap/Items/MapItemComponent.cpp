#include "QvFrontend/ArticulationMap/Items/MapItemComponent.h"

#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

MapItemComponent::MapItemComponent(std::shared_ptr<MapItemState> rowState) : sharedState(std::move(rowState))
{
    setWantsKeyboardFocus(true);
    follow({&sharedState->available}, [this] { setAlpha(sharedState->available.get() ? 1 : 0.5f); });
}

juce::String MapItemComponent::getTooltip()
{
    return sharedState->available.get() ? ""
                                        : "This is silent, because its files were missing when the project was loaded.";
}

void MapItemComponent::addLabel(QvLabel& label)
{
    label.setInterceptsMouseClicks(false, false);
    addAndMakeVisible(label);
}

void MapItemComponent::addBox(juce::ComboBox& box)
{
    box.addMouseListener(&boxListener, true);
    box.setWantsKeyboardFocus(false);
    addAndMakeVisible(box);
}

void MapItemComponent::follow(std::initializer_list<const ListenerCollection<>*> values,
                              const std::function<void()>& show)
{
    for (const auto* value : values)
        subscriptions.emplace_back(*value, show);
    show();
}

void MapItemComponent::mouseDown(const juce::MouseEvent& event)
{
    hasDragged = false;
    if (!event.mods.isRightButtonDown())
        return;
    const auto pointer = event.getScreenPosition();
    menu = showMenu(createContextMenu(),
                    juce::PopupMenu::Options().withTargetComponent(this).withTargetScreenArea({pointer, pointer}),
                    [state = sharedState](int itemId)
                    {
                        if (itemId != 0)
                            state->contextMenuEvents.notify(itemId);
                    });
}

void MapItemComponent::mouseDrag(const juce::MouseEvent& event)
{
    if (hasDragged || !isDragGesture(event) || menu.isOpen())
        return;
    hasDragged = true;
    startDrag(*this, sharedState->getDragDescription(), createDragImage());
}

void MapItemComponent::mouseUp(const juce::MouseEvent& event)
{
    if (!hasDragged)
        sharedState->mouseUpEvents.notify(event);
}

bool MapItemComponent::keyPressed(const juce::KeyPress& key)
{
    if (!hasKeyboardFocus(false))
        return false;
    sharedState->keyPressEvents.notify(key);
    return true;
}

} // namespace Sampler
