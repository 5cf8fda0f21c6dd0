// The base class of the components in the rows of the articulation map. Handles clicks, keys, the context menu and the
// start of a drag.

#pragma once

#include "Backend/Model/Subscription.h"
#include "QvFrontend/ArticulationMap/Items/MapItemState.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvLabel;

/// Shows the content of one row. The component can exist longer than the tree item and the controller of its row. So it
/// only uses the MapItemState of the row, and keeps this state alive.
class MapItemComponent : public juce::Component, public juce::TooltipClient
{
public:
    juce::String getTooltip() override;
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;
    bool keyPressed(const juce::KeyPress& key) override;

protected:
    static inline const juce::Colour brightText{0xfff0f0f0}, dimText{0xff929292};

    explicit MapItemComponent(std::shared_ptr<MapItemState> rowState);

    virtual juce::PopupMenu createContextMenu() const = 0;
    virtual juce::Image createDragImage() = 0;

    /// Adds a label. Clicks on the label reach the row.
    void addLabel(QvLabel& label);
    /// Adds a combo box. A right click on the box opens the context menu of the row.
    void addBox(juce::ComboBox& box);
    /// Calls `show` now, and whenever one of the values changes.
    void follow(std::initializer_list<const ListenerCollection<>*> values, const std::function<void()>& show);

private:
    /// Passes only mouse presses on a combo box to the row. If the row itself listened to the box, it would also
    /// receive drags and wheel movements.
    struct BoxListener : juce::MouseListener
    {
        explicit BoxListener(MapItemComponent& owner) : row(owner) {}
        void mouseDown(const juce::MouseEvent& event) override { row.mouseDown(event); }

        MapItemComponent& row;
    };

    const std::shared_ptr<MapItemState> sharedState;
    BoxListener boxListener{*this};
    /// True if the current mouse press has started a drag, even if the drag was cancelled. Then the press can't start
    /// another drag, and releasing the button doesn't count as a click.
    bool hasDragged = false;
    Asking menu;
    std::vector<Subscription> subscriptions;
};

} // namespace Sampler
