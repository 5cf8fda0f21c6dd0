// The layout of the menu of a drop-down box. All our drop-down boxes use this layout, so their menus look the same.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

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
