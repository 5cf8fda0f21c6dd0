// The functions of the script object "PerformancePage" for buttons, labels, sliders and menus.

#include "QvFrontend/Performance/Page/PerformancePageJAVASCRIPTObject.h"

#include "QvFrontend/Performance/Page/PageFunctionRows.h"
#include "QvFrontend/Performance/Page/PageSlider.h"
#include "QvFrontend/Toolkit/Values/QvKnobWidget.h"

namespace Sampler
{
namespace
{

using namespace PageFunctionRows;
using Button = juce::Button;
using Menu = juce::ComboBox;
using Justification = juce::Justification;

// Scripts refer to the entries of these tables by their indices, so don't change the order.

constexpr int buttonColours[] = {juce::TextButton::buttonColourId, juce::TextButton::buttonOnColourId,
                                 juce::TextButton::textColourOffId, juce::TextButton::textColourOnId};
constexpr int labelColours[] = {QvLabel::backgroundColourId, QvLabel::backgroundWhenEditingColourId,
                                QvLabel::outlineColourId,    QvLabel::outlineWhenEditingColourId,
                                QvLabel::textColourId,       QvLabel::textWhenEditingColourId};
constexpr int sliderColours[] = {PageSlider::backgroundColourId,
                                 PageSlider::rotarySliderFillColourId,
                                 PageSlider::rotarySliderOutlineColourId,
                                 PageSlider::textBoxBackgroundColourId,
                                 PageSlider::textBoxHighlightColourId,
                                 PageSlider::textBoxOutlineColourId,
                                 PageSlider::textBoxTextColourId,
                                 PageSlider::thumbColourId,
                                 PageSlider::trackColourId};
constexpr int menuColours[] = {Menu::arrowColourId,          Menu::backgroundColourId, Menu::buttonColourId,
                               Menu::focusedOutlineColourId, Menu::outlineColourId,    Menu::textColourId};

constexpr Justification::Flags justifications[] = {Justification::left,
                                                   Justification::right,
                                                   Justification::horizontallyCentred,
                                                   Justification::top,
                                                   Justification::bottom,
                                                   Justification::verticallyCentred,
                                                   Justification::horizontallyJustified,
                                                   Justification::topLeft,
                                                   Justification::topRight,
                                                   Justification::centredTop,
                                                   Justification::bottomLeft,
                                                   Justification::bottomRight,
                                                   Justification::centredBottom,
                                                   Justification::centredLeft,
                                                   Justification::centredRight,
                                                   Justification::centred};
constexpr QvFont fonts[] = {QvFont::heading, QvFont::title, QvFont::large, QvFont::normal, QvFont::small};

bool isIn(const auto& table, int place)
{
    return place >= 0 && place < std::ssize(table);
}

template <typename Element, const auto& colourIds>
void setColour(Element& element, int slot, juce::Colour colour)
{
    if (isIn(colourIds, slot))
        element.setColour(colourIds[slot], colour);
}

template <typename Element, const auto& colourIds>
juce::var getColour(Element& element, int slot)
{
    return isIn(colourIds, slot) ? toText(element.findColour(colourIds[slot])) : juce::var::undefined();
}

void setConnection(Button& button, bool left, bool right, bool top, bool bottom)
{
    button.setConnectedEdges(left * Button::ConnectedOnLeft + right * Button::ConnectedOnRight +
                             top * Button::ConnectedOnTop + bottom * Button::ConnectedOnBottom);
}

void setJustification(QvLabel& label, int code)
{
    if (isIn(justifications, code))
        label.setJustificationType(justifications[code]);
}

void setFont(QvLabel& label, int code)
{
    if (isIn(fonts, code))
        label.setQvFont(fonts[code]);
}

// The next two functions work with both classes of sliders: QvKnobWidget for knobs, and PageSlider for all other types.

void setSliderValue(juce::Component& element, double value)
{
    if (auto* slider = dynamic_cast<PageSlider*>(&element))
        slider->setValue(value, juce::dontSendNotification);
    else if (auto* knob = dynamic_cast<QvKnobWidget*>(&element))
        knob->setValue(value, juce::dontSendNotification);
}

juce::var getSliderValue(juce::Component& element)
{
    if (const auto* slider = dynamic_cast<PageSlider*>(&element))
        return slider->getValue();
    const auto* knob = dynamic_cast<QvKnobWidget*>(&element);
    return knob != nullptr ? juce::var(knob->getValue()) : juce::var::undefined();
}

juce::var getMarkedRange(PageSlider& slider)
{
    return juce::Array<juce::var>{slider.getMarkedRange().getStart(), slider.getMarkedRange().getEnd()};
}

void addItem(Menu& menu, Text text, int itemId, bool isEnabled)
{
    if (itemId != 0 && text.isNotEmpty())
        menu.getRootMenu()->addItem(itemId, text, isEnabled);
}

/// Clears the menu, and adds all items again except the one at this position. Afterwards, all items are enabled, even
/// those that were disabled before.
void removeItem(Menu& menu, int position)
{
    const auto before = *menu.getRootMenu();
    menu.clear(juce::dontSendNotification);
    juce::PopupMenu::MenuItemIterator items(before);
    for (int index = 0; items.next(); ++index)
        if (index != position)
            addItem(menu, items.getItem().text, items.getItem().itemID, true);
}

void setItemText(Menu& menu, int position, Text text)
{
    juce::PopupMenu::MenuItemIterator items(*menu.getRootMenu());
    for (int index = 0; items.next(); ++index)
        if (index == position)
            items.getItem().text = text;
}

/// Finds the selected item by its id. JUCE's own function, getSelectedItemIndex(), returns -1 if the text of the item
/// was changed.
int getSelectedPosition(Menu& menu)
{
    return menu.indexOfItemId(menu.getSelectedIdAsValue().getValue());
}

} // namespace

std::span<const Object::Function> PerformancePageJAVASCRIPTObject::getWidgetFunctions()
{
    static const Function functions[] = {
        row("addButton", [](Page& view, Text id, Text text, Page::ButtonType type, int look, bool visible, bool isOn)
            { view.addButton(id, text, type, look, visible, isOn); }),
        row("setButtonText", [](Button& button, Text text) { button.setButtonText(text); }),
        row("getButtonText", [](Button& button) { return button.getButtonText(); }),
        row("setButtonColor", &setColour<Button, buttonColours>),
        row("getButtonColor", &getColour<Button, buttonColours>),
        row("setButtonClickingToggleState", [](Button& button, bool on) { button.setClickingTogglesState(on); }),
        row("getButtonClickingToggleState", [](Button& button) { return button.getClickingTogglesState(); }),
        row("setButtonToggleState", [](Button& button, bool isOn, bool notify)
            { button.setToggleState(isOn, notify ? juce::sendNotification : juce::dontSendNotification); }),
        row("getButtonToggleState", [](Button& button) { return button.getToggleState(); }),
        row("setButtonConnection", setConnection),

        row("addLabel",
            [](Page& view, Text id, Text text, int /*look*/, bool visible) { view.addLabel(id, text, visible); }),
        row("setLabelText", [](QvLabel& label, Text text) { label.setText(text, juce::dontSendNotification); }),
        row("getLabelText", [](QvLabel& label) { return label.getText(); }),
        row("setLabelEditable",
            [](QvLabel& label, bool onClick, bool onDoubleClick) { label.setEditable(onClick, onDoubleClick); }),
        row("setLabelJustificationType", setJustification),
        row("setLabelFont", setFont),
        row("setLabelColor", &setColour<QvLabel, labelColours>),
        row("getLabelColor", &getColour<QvLabel, labelColours>),

        row("addSlider", [](Page& view, Text id, Text title, Text suffix, Page::SliderType type, double minimum,
                            double maximum, double interval, int /*look*/, bool visible)
            { view.addSlider(id, title, suffix, type, minimum, maximum, interval, visible); }),
        row("setSliderValue", setSliderValue),
        row("getSliderValue", getSliderValue),
        row("setSliderRange", [](PageSlider& slider, double low, double high) { slider.setMarkedRange(low, high); }),
        row("getSliderRange", getMarkedRange),
        row("setSliderColor", &setColour<PageSlider, sliderColours>),
        row("getSliderColor", &getColour<PageSlider, sliderColours>),

        row("addMenu", [](Page& view, Text id, int /*look*/, bool visible) { view.addMenu(id, visible); }),
        row("addMenuItem", addItem),
        row("removeMenuItem", removeItem),
        row("setMenuItemText", setItemText),
        row("getMenuItemText", [](Menu& menu, int position) { return menu.getItemText(position); }),
        row("setMenuItemActive", [](Page& view, Text id, int position) { view.selectMenuItem(id, position); }),
        row("getMenuItemActive", getSelectedPosition),
        row("setMenuColor", &setColour<Menu, menuColours>),
        row("getMenuColor", &getColour<Menu, menuColours>),
    };
    return functions;
}

} // namespace Sampler
