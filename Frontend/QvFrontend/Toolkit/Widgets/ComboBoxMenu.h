// Where the list of a drop-down box opens.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// One column against the box, at least as wide as it, scrolled to the selected item.
inline juce::PopupMenu::Options getComboBoxMenuOptions(juce::ComboBox& box)
{
    return juce::PopupMenu::Options()
        .withTargetComponent(&box)
        .withItemThatMustBeVisible(box.getSelectedId())
        .withMinimumWidth(box.getWidth())
        .withMaximumNumColumns(1)
        .withStandardItemHeight(box.getHeight() + 5);
}

} // namespace Sampler
