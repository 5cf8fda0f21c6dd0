// The menu options of drop-down boxes.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// The menu opens next to the box, has one column, is at least as wide as the box, and shows the selected item.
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
