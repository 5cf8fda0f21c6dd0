// The base class of the components in the rows of articulations and presets. Shows the switch value, a vertical bar and
// the title.

#pragma once

#include "QvFrontend/ArticulationMap/Items/ChildItemState.h"
#include "QvFrontend/ArticulationMap/Items/MapItemComponent.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

/// Returns the text that the row shows for a switch value: the note name of a key switch, such as "C0", or a number.
/// The text for program 0 is "1".
juce::String getSwitchText(QvArticulationSwitchType type, int value);

class ChildItemComponent : public MapItemComponent
{
public:
    void paint(juce::Graphics& graphics) override;
    void resized() override;
    bool keyPressed(const juce::KeyPress& key) override;

protected:
    ChildItemComponent(const std::shared_ptr<ChildItemState>& rowState, const juce::String& titleName);

    juce::Colour getTextColour() const { return childState.active.get() ? brightText : dimText; }

    QvLabel switchLabel{"Switch Text"}, separatorLabel{{}, "|"}, titleLabel;

private:
    juce::PopupMenu createContextMenu() const override;
    juce::Image createDragImage() override;
    void showState();

    const ChildItemState& childState;
};

} // namespace Sampler
