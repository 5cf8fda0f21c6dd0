/*
 * Builds and places a fixed header row and a grid of combo boxes whose size is known only at
 * runtime. setZonesCount() discards all labels and boxes, makes new ones and then lays out the
 * page, so names and box contents have to be supplied after it. References to the old boxes become
 * invalid at that point. The labels also serve as the record of how many rows and columns the
 * layout has.
 */
#include "QvFrontend/ArticulationOptions/Legato/QvArticulationLegatoOptionsComponent.h"

namespace Sampler
{

void QvArticulationLegatoOptionsComponent::ZoneBoxLook::positionComboBoxText(juce::ComboBox& box, juce::Label& label)
{
    label.setBounds(box.getLocalBounds().withTrimmedRight(box.getHeight() + 1));
    label.setFont(getQvFont(QvFont::tiny));
}

QvArticulationLegatoOptionsComponent::QvArticulationLegatoOptionsComponent() : OptionPage("LegOptions", Halves::none)
{
    volumeCaption.setQvFont(QvFont::small);
    volumeReadout.setQvFont(QvFont::small);
    volumeReadout.setJustificationType(juce::Justification::centredRight);

    volumeSlider.setRange(-180.0, 12.0, 0.1);
    // The skew gives the loud end most of the travel: the middle of the slider is about -9 dB, and
    // 0 dB lies at about 68% of its length.
    volumeSlider.setSkewFactor(6.0);
    // The slider keeps only a pointer to its look. Both looks are declared before the widgets that
    // use them, so they are destroyed after them.
    volumeSlider.setLookAndFeel(&sliderLook);
    // Runs only for changes that send a notification. Code that sets the value silently has to
    // call showVolume() itself.
    volumeSlider.onValueChange = [this] { showVolume(); };
    addAllVisible({&legatoButton, &volumeCaption, &volumeReadout, &volumeSlider});
}

void QvArticulationLegatoOptionsComponent::setZonesCount(std::size_t velocityZones, std::size_t speedZones)
{
    makeLabels(velocityLabels, velocityZones, "Vel. zone", juce::Justification::centredLeft);
    makeLabels(speedLabels, speedZones, "Speed zone", juce::Justification::centred);
    zoneBoxes.clear();
    while (zoneBoxes.size() < velocityZones * speedZones)
    {
        auto& box = *zoneBoxes.emplace_back(std::make_unique<QvComboBox>("Style"));
        box.setLookAndFeel(&comboBoxLook);
        addAndMakeVisible(box);
    }
    // Adding children doesn't trigger a layout, so the new widgets would otherwise have no size.
    resized();
}

void QvArticulationLegatoOptionsComponent::makeLabels(Labels& labels, std::size_t count, const juce::String& name,
                                                      juce::Justification justification)
{
    labels.clear();
    while (labels.size() < count)
    {
        auto& label = *labels.emplace_back(std::make_unique<QvLabel>(name));
        label.setQvFont(QvFont::tiny);
        label.setColour(juce::Label::textColourId, juce::Colour(0xff9f9f9f));
        label.setJustificationType(justification);
        // A single zone needs no name. addChildComponent() keeps this flag, while
        // addAndMakeVisible() would show the label anyway.
        label.setVisible(count > 1);
        addChildComponent(label);
    }
}

void QvArticulationLegatoOptionsComponent::setVelZoneName(std::size_t index, const juce::String& name)
{
    velocityLabels.at(index)->setText(name, juce::dontSendNotification);
}

void QvArticulationLegatoOptionsComponent::setSpeedZoneName(std::size_t index, const juce::String& name)
{
    speedLabels.at(index)->setText(name, juce::dontSendNotification);
}

void QvArticulationLegatoOptionsComponent::showVolume()
{
    // Round to whole tenths first, because the slider's value can be slightly wrong. For example, it may be close to 0,
    // but not exactly 0.
    const int tenths = juce::roundToInt(volumeSlider.getValue() * 10.0);
    // Whole numbers are shown without a decimal: 60 tenths become "6dB", and -65 tenths become
    // "-6.5dB".
    const auto number = tenths % 10 == 0 ? juce::String(tenths / 10) : juce::String(tenths / 10.0, 1);
    volumeReadout.setText(number + "dB", juce::dontSendNotification);
}

void QvArticulationLegatoOptionsComponent::resized()
{
    legatoButton.setBounds(8, 9, 56, 20);
    volumeCaption.setBounds(74, 13, 25, 12);
    volumeReadout.setBounds(getWidth() - 60, 13, 55, 12);
    volumeSlider.setBounds(juce::Rectangle(volumeCaption.getRight(), 12, 0, 16).withRight(volumeReadout.getX()));
    layOutZones(getLocalBounds().withTrimmedTop(38).withTrimmedBottom(6));
}

// Dividing what is left by the parts still to come spreads the rounding, so that the parts fill
// the area exactly. For example, a width of 100 in three columns gives 33, 33 and 34.
void QvArticulationLegatoOptionsComponent::layOutZones(juce::Rectangle<int> area)
{
    // Returns the size of the next part if an area is divided into `count` equal parts. `taken` parts have already been
    // removed, and `length` is the size of the rest.
    const auto share = [](int length, std::size_t count, std::size_t taken)
    { return length / static_cast<int>(count - taken); };
    const auto rows = velocityLabels.size(), columns = speedLabels.size();
    // The wide margin holds the velocity labels, which are visible only if there are several rows.
    area.removeFromLeft(rows > 1 ? 41 : 8);

    auto header = area.removeFromTop(25).withHeight(20);
    for (std::size_t column = 0; column < columns; ++column)
        speedLabels[column]->setBounds(
            header.removeFromLeft(share(header.getWidth(), columns, column)).withTrimmedRight(2));

    for (std::size_t row = 0; row < rows; ++row)
    {
        auto cells = area.removeFromTop(share(area.getHeight(), rows, row)).removeFromTop(20);
        // Puts the label into the margin that was cut off above. `cells` itself stays unchanged
        // for the boxes.
        velocityLabels[row]->setBounds(cells.withX(8).withWidth(28));
        // The index must match the numbering in the controller: with 3 rows, column 1 and row 2
        // give box 5.
        for (std::size_t column = 0; column < columns; ++column)
            zoneBoxes[column * rows + row]->setBounds(
                cells.removeFromLeft(share(cells.getWidth(), columns, column)).withTrimmedRight(4));
    }
}

} // namespace Sampler
