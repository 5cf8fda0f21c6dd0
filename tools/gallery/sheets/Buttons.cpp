/*
 * Fills the sheet "buttons" with one row per kind of button, each showing the same five states.
 * addWidget() varies the class and its constructor arguments, while addLook() varies the
 * LookAndFeel of a standard button. Both only supply a function that creates a button, and
 * addStates() calls it and applies the state.
 */
#include "QvFrontend/Toolkit/Look/ButtonLooks.h"
#include "QvFrontend/Toolkit/Widgets/DialogButton.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"
#include "QvFrontend/Toolkit/Widgets/QvSingleLineButton.h"
#include "QvFrontend/Toolkit/Widgets/QvViewSelectorButton.h"
#include "QvFrontend/Toolkit/Widgets/SwitchButton.h"
#include "Sheet.h"

namespace Sampler::gallery
{
namespace
{

/// Adds a row with one button for each state. `add` creates a button with the given caption.
void addStates(Sheet& sheet, const juce::String& heading, const std::function<juce::Button&(const char*)>& add)
{
    struct State
    {
        const char* caption;
        bool isOn, isEnabled;
        juce::Button::ButtonState mouse = juce::Button::buttonNormal;
    };
    constexpr State states[] = {
        {"off", false, true},
        {"under the mouse", false, true, juce::Button::buttonOver},
        {"on", true, true},
        {"off, disabled", false, false},
        {"on, disabled", true, false},
    };

    sheet.section(heading);
    for (const auto& state : states)
    {
        auto& button = add(state.caption);
        button.setButtonText("Legato");
        button.setToggleState(state.isOn, juce::dontSendNotification);
        button.setEnabled(state.isEnabled);
        // Comes after setEnabled(), because a change there makes JUCE derive the state from the
        // real mouse again.
        button.setState(state.mouse);
    }
}

template <typename Widget, typename... Arguments>
void addWidget(Sheet& sheet, const juce::String& heading, Arguments... arguments)
{
    // The arguments are passed on without std::forward, because the function runs five times.
    // Moving them would leave the later buttons with emptied strings.
    addStates(
        sheet, heading, [&](const char* caption) -> auto& { return sheet.add<Widget>(caption, 90, 20, arguments...); });
}

template <typename Widget>
void addLook(Sheet& sheet, const juce::String& heading, juce::LookAndFeel& look, int height = 20)
{
    addStates(
        sheet, heading, [&](const char* caption) -> auto& {
            auto& button = sheet.add<Widget>(caption, 90, height);
            // The button stores only a pointer, so the look must outlive it. The callers get the
            // look from keep() before the buttons are added, and the sheet destroys it after them.
            button.setLookAndFeel(&look);
            return button;
        });
}

void fill(Sheet& sheet)
{
    addWidget<DialogButton>(sheet, "DialogButton", "");
    addWidget<SwitchButton>(sheet, "SwitchButton", "");
    addWidget<QvRoundedCornerButton>(sheet, "QvRoundedCornerButton, light", "", "", false, 12.0f, 3.0f, false);
    // No new section starts here, so these two buttons continue the row above.
    for (const int edge : {juce::Button::ConnectedOnLeft, juce::Button::ConnectedOnRight})
        sheet.add<QvRoundedCornerButton>("connected", 90, 24, "", "Italic", true, 0.0f, 0.0f, false)
            .setConnectedEdges(edge);
    addWidget<QvSingleLineButton>(sheet, "QvSingleLineButton", "", true);
    addWidget<QvViewSelectorButton>(sheet, "QvViewSelectorButton", "", "");
    addWidget<juce::TextButton>(sheet, "juce::TextButton");
    addWidget<juce::ToggleButton>(sheet, "juce::ToggleButton");
    addLook<juce::ToggleButton>(sheet, "QvRoundCheckBoxLF", sheet.keep<QvRoundCheckBoxLF>(), 15);
    addLook<juce::TextButton>(sheet, "QvSingleLineButtonLf", sheet.keep<QvSingleLineButtonLf>());

    auto& coloured = sheet.keep<QvSpecialingleLineButtonLf>();
    // This look is set up in a variable first, because its two text colours have to be assigned
    // before it is handed on.
    coloured.textColourOff = Sheet::getPaletteColour(35);
    coloured.textColourOn = coloured.textColourOff.brighter(0.3f);
    addLook<juce::TextButton>(sheet, "QvSpecialingleLineButtonLf", coloured);
}

// Constructing this constant registers the sheet before main() runs. The map keeps the first
// function for a name, so a second sheet called "buttons" would be ignored.
const SheetEntry entry("buttons", fill);

} // namespace
} // namespace Sampler::gallery
