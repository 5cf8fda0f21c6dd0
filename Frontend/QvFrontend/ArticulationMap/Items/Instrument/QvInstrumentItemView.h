// The row of an instrument in the articulation map.

#pragma once

#include "Backend/Model/Subscription.h"
#include "QvFrontend/ArticulationMap/Items/Instrument/LoadingBar.h"
#include "QvFrontend/ArticulationMap/Items/Instrument/QvInstrumentItemState.h"
#include "QvFrontend/ArticulationMap/Items/MapItemView.h"

namespace Sampler
{

/// At first, the row is expanded, so that the articulations are visible. To collapse it, the user clicks a rectangle in
/// the instrument's colour. Other trees show a triangle there.
class QvInstrumentItemView : public MapItemView
{
public:
    QvInstrumentItemView();

    QvInstrumentItemState& getState() const { return *state; }
    void setLoadingBarVisible(bool visible, double progress = 0);

    bool mightContainSubItems() override { return true; }
    int getItemHeight() const override { return 25; }
    bool isReplacedBy(const DragDetails& details) const override;
    std::unique_ptr<juce::Component> createItemComponent() override;
    void paintItem(juce::Graphics& graphics, int width, int height) override;
    void paintOpenCloseButton(juce::Graphics& graphics, const juce::Rectangle<float>& area, juce::Colour,
                              bool) override;

private:
    const std::shared_ptr<QvInstrumentItemState> state = std::make_shared<QvInstrumentItemState>();
    std::optional<LoadingBar> loadingBar;
    const Subscription colourChanges{state->colour, [this] { repaintItem(); }};
};

} // namespace Sampler
