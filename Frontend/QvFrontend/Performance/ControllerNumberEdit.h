// The title bar of the variations panel on the performance page. The user can choose a MIDI controller in it.

#pragma once

#include "QvFrontend/Toolkit/Values/QvValueEdit.h"

namespace Sampler
{

class ControllerNumberEdit : public QvValueEdit
{
public:
    static constexpr int height = 30;
    static constexpr juce::uint32 background = 0xff232323;

    explicit ControllerNumberEdit(const juce::String& panelTitle)
        : QvValueEdit(panelTitle, ValueType::CC_NAME, 0, 127,
                      {.backgroundColour = juce::Colour(background),
                       .fontHeight = 24,
                       .valueTextBottomMargin = 5,
                       .drawBottomLine = true,
                       .centreDivider = true,
                       .arrowsRightMargin = 11,
                       .arrowsWidth = 6,
                       .arrowsHeight = 18})
    {
    }
};

} // namespace Sampler
