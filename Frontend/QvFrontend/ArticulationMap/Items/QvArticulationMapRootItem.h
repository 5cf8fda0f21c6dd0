// The hidden item above the instruments' rows, which receives what is dropped between and below them.

#pragma once

#include "QvFrontend/ArticulationMap/Items/MapItemView.h"

namespace Sampler
{

/// Fills the root's row, which is seen only in a tree that shows its root.
class BlueComponent : public juce::Component
{
public:
    void paint(juce::Graphics& graphics) override { graphics.fillAll(juce::Colours::blue); }
};

class QvArticulationMapRootItem : public MapItemView
{
    using enum DragAndDropDataType;

public:
    QvArticulationMapRootItem() : MapItemView({instrument, articulation, libraryInstrument, libraryArticulations}) {}

    bool mightContainSubItems() override { return true; }
    std::unique_ptr<juce::Component> createItemComponent() override { return std::make_unique<BlueComponent>(); }
    void paintItem(juce::Graphics& graphics, int, int) override { graphics.fillAll(juce::Colours::blue); }
};

} // namespace Sampler
