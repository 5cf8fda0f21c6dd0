// The base of the components in the map's rows: clicks, keys, the context menu and the start of a drag.

#pragma once

#include "Backend/Model/Subscription.h"
#include "QvFrontend/ArticulationMap/Items/MapItemState.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvLabel;

/// It knows only the row's state, and so may outlive the row.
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

    /// Clicks go through it to the row.
    void addLabel(QvLabel& label);
    /// A right click on it opens the row's menu too.
    void addBox(juce::ComboBox& box);
    /// Calls `show` now, and whenever one of the values changes.
    void follow(std::initializer_list<const ListenerCollection<>*> values, const std::function<void()>& show);

private:
    /// The row can't be the listener itself: it would also get the box's drags and wheel turns.
    struct BoxListener : juce::MouseListener
    {
        explicit BoxListener(MapItemComponent& owner) : row(owner) {}
        void mouseDown(const juce::MouseEvent& event) override { row.mouseDown(event); }

        MapItemComponent& row;
    };

    const std::shared_ptr<MapItemState> sharedState;
    BoxListener boxListener{*this};
    /// One press starts one drag, also when that is cancelled, and its release is no click.
    bool hasDragged = false;
    Asking menu;
    std::vector<Subscription> subscriptions;
};

} // namespace Sampler
