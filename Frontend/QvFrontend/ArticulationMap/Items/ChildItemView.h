// The base class of the rows of articulations and presets.

#pragma once

#include "QvFrontend/ArticulationMap/Items/ChildItemState.h"
#include "QvFrontend/ArticulationMap/Items/MapItemView.h"

namespace Sampler
{

/// To disable the row while samples are being preloaded, call setActive(false). A disabled row has no component, and
/// paints only the title.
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
