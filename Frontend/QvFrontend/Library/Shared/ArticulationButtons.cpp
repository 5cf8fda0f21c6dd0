#include "QvFrontend/Library/Shared/ArticulationButtons.h"

#include "Frontend/RunAndReport.h"

namespace Sampler
{

void ArticulationButtons::addButton(juce::Button& button, Kind kind, int index)
{
    entries.push_back({&button, kind, index});
    button.setButtonText(button.getName());
    button.addMouseListener(this, false);
    addAndMakeVisible(button);
}

const ArticulationButtons::Entry* ArticulationButtons::findPressed(const juce::MouseEvent& event) const
{
    const auto found = std::ranges::find(entries, event.eventComponent, &Entry::button);
    return found != entries.end() && !instrument.expired() ? &*found : nullptr;
}

void ArticulationButtons::Entry::addTo(LibraryEntries& chosen) const
{
    const bool isPreset = kind == Kind::polyMapPreset;
    (isPreset ? chosen.presets : chosen.articulations).append(index, kind == Kind::legatoVariant);
}

void ArticulationButtons::mouseDown(const juce::MouseEvent& event)
{
    hasDragged = false;
    doubleClick.press(event);
    if (const auto* entry = findPressed(event); entry != nullptr && entry->hasTitle())
        runAndReport([&] { titleWasPressed(entry->button->getName().toStdString(), entry->kind); });
}

void ArticulationButtons::mouseDoubleClick(const juce::MouseEvent& event)
{
    const auto* entry = findPressed(event);
    if (entry == nullptr || !entry->hasTitle() || !doubleClick.isComplete())
        return;
    LibraryEntries clicked;
    entry->addTo(clicked);
    runAndReport([&] { entryWasDoubleClicked(listEntryIds(*instrument.lock(), clicked)); });
}

void ArticulationButtons::mouseDrag(const juce::MouseEvent& event)
{
    if (event.eventComponent == this && !instrument.expired())
    {
        const juce::Rectangle lasso(event.getMouseDownPosition(), event.getPosition());
        return selectWhere([&](const juce::Button& button) { return lasso.intersects(button.getBounds()); });
    }

    const auto* entry = findPressed(event);
    if (entry == nullptr || hasDragged || !isDragGesture(event))
        return;
    hasDragged = true;
    if (!entry->button->getToggleState())
        selectOnly(*entry->button);
    dragSelection(*entry->button);
}

void ArticulationButtons::mouseUp(const juce::MouseEvent& event)
{
    const auto* entry = findPressed(event);
    if (entry == nullptr || hasDragged)
        return;

    auto& button = *entry->button;
    if (event.mods.isShiftDown())
        extendSelectionTo(button);
    else if (event.mods.isCommandDown())
        button.setToggleState(!button.getToggleState(), juce::dontSendNotification);
    else
        selectOnly(button);
}

void ArticulationButtons::mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    // If the mouse is over a button, JUCE calls this function twice: once for the button, and once for this component,
    // because it contains the button. Ignore the call for the button. Otherwise, the page would scroll twice as far.
    if (event.eventComponent == this)
        Component::mouseWheelMove(event, wheel);
}

void ArticulationButtons::selectWhere(const std::function<bool(const juce::Button&)>& isSelected)
{
    for (const auto& entry : entries)
        entry.button->setToggleState(isSelected(*entry.button), juce::dontSendNotification);
}

void ArticulationButtons::selectOnly(const juce::Button& button)
{
    selectWhere([&](const juce::Button& other) { return &other == &button; });
}

void ArticulationButtons::extendSelectionTo(const juce::Button& last)
{
    bool isInRange = false;
    for (const auto& entry : entries)
    {
        isInRange = isInRange || entry.button->getToggleState();
        entry.button->setToggleState(isInRange, juce::dontSendNotification);
        if (entry.button == &last)
            return;
    }
}

void ArticulationButtons::dragSelection(const juce::Button& dragged)
{
    LibraryEntries selected;
    int articulationCount = 0;
    for (const auto& entry : entries)
    {
        if (!entry.button->getToggleState())
            continue;
        entry.addTo(selected);
        articulationCount += entry.kind == Kind::polyMapPreset ? 0 : 1;
    }
    startDrag(*this, describeDrag(instrument.lock().get(), selected),
              makeDragLabelImage(dragged.getName(), articulationCount - 1));
}

} // namespace Sampler
