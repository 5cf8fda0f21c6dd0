// What the controls that would write say while another process owns the application data folder.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

inline constexpr auto readonlyTooltip =
    "You already opened a VESK Player instance\nTo use this feature please proceed to the first instance you opened";

inline void showReadonlyState(juce::Button& button, bool isReadonly)
{
    button.setEnabled(!isReadonly);
    button.setTooltip(isReadonly ? readonlyTooltip : "");
}

} // namespace Sampler
