// The "Dyn" page of the articulation options: four check boxes, two sliders, and a button for each dynamic layer.

#pragma once

#include "QvFrontend/ArticulationOptions/OptionPage.h"
#include "QvFrontend/Toolkit/Look/ButtonLooks.h"
#include "QvFrontend/Toolkit/Values/QvLinearSlider.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

class QvArticulationDynamicsOptionsComponent : public OptionPage
{
    QvRoundedCornerButtonLF layerButtonLook{true, 12, 0};
    QvRoundCheckBoxLF checkBoxLook;

public:
    QvArticulationDynamicsOptionsComponent();

    /// Replaces the layer buttons with new ones, which have no text yet.
    void setLayersCount(std::size_t count);
    // Both functions throw std::out_of_range if the layer doesn't exist.
    void setLayerName(std::size_t index, const juce::String& name) { getLayerButton(index).setButtonText(name); }
    juce::Button& getLayerButton(std::size_t index) { return *layerButtons.at(index); }

    void resized() override;

    juce::ToggleButton nienteBox{"Niente"}, softLowLayerBox{"Soft Low Layer"};
    juce::ToggleButton conSordinoBox{"Con Sordino"}, cutOffFilterBox{"Cut Off Filter"};
    QvLinearSlider filterRangeSlider{"Filter Range", 10.0f, 11.5f, 0.5f};
    QvLinearSlider volumeRangeSlider{"Volume Range", 10.0f, 11.5f, 0.15f};

private:
    void layOutLayers();

    std::vector<std::unique_ptr<juce::TextButton>> layerButtons;
    juce::Component layerArea;
    QvViewport viewport;
};

} // namespace Sampler
