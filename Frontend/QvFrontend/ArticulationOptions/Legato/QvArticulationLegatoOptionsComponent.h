// The "Leg" page: legato and its volume, and a grid with the kind of transition for each speed and velocity.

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
    /// The boxes are narrow: their text is small, and has all the room beside the arrow.
    struct ZoneBoxLook : QvComboBoxLF
    {
        void positionComboBoxText(juce::ComboBox& box, juce::Label& label) override;
    };

    QvLinearSliderLF sliderLook;
    ZoneBoxLook comboBoxLook;

public:
    QvArticulationLegatoOptionsComponent();

    /// Makes a row for each velocity zone and a column for each speed zone, with new, empty boxes.
    void setZonesCount(std::size_t velocityZones, std::size_t speedZones);
    // These three throw std::out_of_range. The boxes are counted column by column.
    void setVelZoneName(std::size_t index, const juce::String& name);
    void setSpeedZoneName(std::size_t index, const juce::String& name);
    juce::ComboBox& getLegZone(std::size_t index) { return *zoneBoxes.at(index); }

    /// Writes the slider's value beside it.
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
