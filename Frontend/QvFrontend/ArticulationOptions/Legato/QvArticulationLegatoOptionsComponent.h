// The "Leg" page of the articulation options: a legato switch, a volume slider, and a grid of combo boxes. In each box,
// the user chooses the transition for one speed and one velocity.

#pragma once

#include "QvFrontend/ArticulationOptions/OptionPage.h"
#include "QvFrontend/Toolkit/Look/SliderLooks.h"
#include "QvFrontend/Toolkit/Values/ResettableSlider.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"
#include "QvFrontend/Toolkit/Widgets/SwitchButton.h"

namespace Sampler
{

class QvArticulationLegatoOptionsComponent : public OptionPage
{
    /// The combo boxes on this page are narrow. So their text is small and uses all the space beside the arrow.
    struct ZoneBoxLook : QvComboBoxLF
    {
        void positionComboBoxText(juce::ComboBox& box, juce::Label& label) override;
    };

    QvLinearSliderLF sliderLook;
    ZoneBoxLook comboBoxLook;

public:
    QvArticulationLegatoOptionsComponent();

    /// Creates a grid of new, empty boxes, with a row for each velocity zone and a column for each speed zone.
    void setZonesCount(std::size_t velocityZones, std::size_t speedZones);
    // These three functions throw std::out_of_range if the index is too large. getLegZone() returns a box of the grid.
    // The boxes are numbered column by column.
    void setVelZoneName(std::size_t index, const juce::String& name);
    void setSpeedZoneName(std::size_t index, const juce::String& name);
    juce::ComboBox& getLegZone(std::size_t index) { return *zoneBoxes.at(index); }

    /// Shows the slider's value as a text beside the slider.
    void showVolume();

    void resized() override;

    SwitchButton legatoButton{"LegatoButtonLegatoOptions", "Legato"};
    ResettableSlider volumeSlider{juce::Slider::LinearHorizontal, 0.0};

private:
    using Labels = std::vector<std::unique_ptr<QvLabel>>;

    void makeLabels(Labels& labels, std::size_t count, const juce::String& name, juce::Justification justification);
    void layOutZones(juce::Rectangle<int> area);

    QvLabel volumeCaption{"VolLabel", "Vol."}, volumeReadout{"Volume", "0dB"};
    Labels velocityLabels, speedLabels;
    std::vector<std::unique_ptr<QvComboBox>> zoneBoxes;
};

} // namespace Sampler
