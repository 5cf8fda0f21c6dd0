// The base of the components of articulations and poly-map presets: the switch, a bar and the title.

#pragma once

#include "QvFrontend/ArticulationMap/Items/ChildItemState.h"
#include "QvFrontend/ArticulationMap/Items/MapItemComponent.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

/// "C0" for a key, programs counted from 1, and otherwise the number.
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
