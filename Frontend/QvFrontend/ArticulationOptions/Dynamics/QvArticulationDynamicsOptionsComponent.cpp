/*
 * Builds the "Dyn" page and arranges it. The check boxes are stacked on the left, the layer
 * buttons form a centred grid in a viewport on the right, and the two sliders share the line
 * below. The grid depends on both the number of buttons and the width of the viewport, so
 * setLayersCount and resized both end with layOutLayers.
 */
#include "QvFrontend/ArticulationOptions/Dynamics/QvArticulationDynamicsOptionsComponent.h"

namespace Sampler
{

QvArticulationDynamicsOptionsComponent::QvArticulationDynamicsOptionsComponent()
    : OptionPage("DynamicsOptions", Halves::divided)
{
    const auto light = QvLookAndFeel::getQvColour(QvColours::light);
    layerButtonLook.setColour(juce::TextButton::buttonColourId, QvLookAndFeel::getQvColour(QvColours::text));
    layerButtonLook.setColour(juce::TextButton::buttonOnColourId, light);
    checkBoxLook.setColour(juce::ToggleButton::tickColourId, light);
    for (auto* box : {&nienteBox, &softLowLayerBox, &conSordinoBox, &cutOffFilterBox})
        box->setLookAndFeel(&checkBoxLook);

    // The viewport must not delete `layerArea`, because it is a member of this class.
    viewport.setViewedComponent(&layerArea, false);
    addAllVisible({&nienteBox, &softLowLayerBox, &conSordinoBox, &cutOffFilterBox, &filterRangeSlider,
                   &volumeRangeSlider, &viewport});
}

void QvArticulationDynamicsOptionsComponent::setLayersCount(std::size_t count)
{
    // This deletes the old buttons. References from getLayerButton are invalid afterwards.
    layerButtons.clear();
    while (layerButtons.size() < count)
    {
        auto& button = *layerButtons.emplace_back(std::make_unique<juce::TextButton>());
        button.setLookAndFeel(&layerButtonLook);
        button.setClickingTogglesState(true);
        layerArea.addAndMakeVisible(button);
    }
    layOutLayers();
}

void QvArticulationDynamicsOptionsComponent::resized()
{
    int y = 10;
    // The boxes get the y positions 10, 32, 54 and 76. Then `y` is 98, which is the top of the
    // sliders and the height of the viewport.
    for (auto* box : {&nienteBox, &softLowLayerBox, &cutOffFilterBox, &conSordinoBox})
        box->setBounds(5, std::exchange(y, y + 22), 117, 15);

    const int rightHalf = getWidth() / 2 + dividerWidth;
    filterRangeSlider.setBounds(0, y, proportionOfWidth(0.49f), 30);
    volumeRangeSlider.setBounds(filterRangeSlider.getBounds().withX(rightHalf));
    viewport.setBounds(rightHalf, 0, std::max(0, getWidth() / 2 - dividerWidth), y);
    layOutLayers();
}

void QvArticulationDynamicsOptionsComponent::layOutLayers()
{
    const juce::Rectangle cell(51, 29);
    const int count = static_cast<int>(layerButtons.size());
    // Use at least one column. Otherwise a viewport narrower than 51 pixels would cause a division
    // by zero below.
    const int columns = std::max(1, viewport.getWidth() / cell.getWidth());
    // Round the number of rows up. For example, 5 buttons in a viewport of 160 pixels need 3
    // columns and 2 rows, so 58 pixels.
    const int rowsHeight = (count + columns - 1) / columns * cell.getHeight();
    // The area is at least as high as the viewport, so that a few rows can be centred. More rows
    // make it higher, and the viewport scrolls.
    layerArea.setSize(viewport.getWidth(), std::max(viewport.getHeight(), rowsHeight));

    for (int index = 0; const auto& button : layerButtons)
    {
        const int row = index / columns, column = index++ % columns;
        // The last row can be shorter and is centred separately. In the example, its 2 buttons
        // take 102 pixels and begin at x = 29.
        const int rowWidth = std::min(columns, count - row * columns) * cell.getWidth();
        const juce::Point corner((layerArea.getWidth() - rowWidth) / 2 + column * cell.getWidth(),
                                 (layerArea.getHeight() - rowsHeight) / 2 + row * cell.getHeight());
        button->setBounds((cell + corner).reduced(7, 5));
    }
}

} // namespace Sampler
