// The base of the tree items of articulations and poly-map presets.

#pragma once

#include "QvFrontend/ArticulationMap/Items/ChildItemState.h"
#include "QvFrontend/ArticulationMap/Items/MapItemView.h"

namespace Sampler
{

/// While it isn't active it creates no component, and paints only its title.
class ChildItemView : public MapItemView
{
public:
    virtual ChildItemState& getState() const = 0;
    void setActive(bool isActive);

    bool mightContainSubItems() override { return false; }
    int getItemHeight() const override { return 22; }
    std::unique_ptr<juce::Component> createItemComponent() override;
    void paintItem(juce::Graphics& graphics, int width, int height) override;

protected:
    explicit ChildItemView(int inactiveTitleX);

    virtual std::unique_ptr<juce::Component> createActiveComponent() = 0;

private:
    const int titleX;
};

} // namespace Sampler
