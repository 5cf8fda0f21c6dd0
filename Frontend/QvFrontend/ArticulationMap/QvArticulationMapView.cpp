/*
 * Builds the column and places its parts. The constructor adds the labels, the gear button and the
 * list as visible children, but both option pages as hidden ones. The pages share one rectangle at
 * the bottom, and setArticulationOptionsVisible shows at most one of them.
 */
#include "QvFrontend/ArticulationMap/QvArticulationMapView.h"

#include "QvFrontend/ArticulationMap/QvArticulationMapItemsView.h"
#include "QvFrontend/ArticulationOptions/QvArticulationOptionsView.h"
#include "QvFrontend/ArticulationOptions/QvPolyMapPresetOptionsView.h"

namespace Sampler
{
namespace
{

// The labels end at y = 43, so the list begins 7 pixels below them.
constexpr int titleLineHeight = 50;

/// Returns the height of the option page. It increases if the view is higher than 820 pixels.
int getOptionsHeight(int viewHeight)
{
    // The result is 162 up to a view height of 820. A height of 1000 gives 197.6, rounded to 198.
    constexpr int least = 162;
    return std::max(least, juce::roundToInt(viewHeight * least / 820.0));
}

} // namespace

QvArticulationMapView::QvArticulationMapView()
    : Component("ArticulationList"),
      articulationOptionsView(std::make_unique<QvArticulationOptionsView>()),
      presetOptionsView(std::make_unique<QvPolyMapPresetOptionsView>()),
      itemsView(std::make_unique<QvArticulationMapItemsView>())
{
    mappingLabel.setQvFont(QvFont::normal);
    titleLabel.setQvFont(QvFont::heading);
    for (auto* label : {&mappingLabel, &titleLabel})
    {
        label->setTextLeftMargin(5);
        label->setColour(juce::Label::textColourId, QvLookAndFeel::getQvColour(QvColours::light));
        addAndMakeVisible(*label);
    }
    addAndMakeVisible(gearButton);
    addAndMakeVisible(*itemsView);
    addChildComponent(*articulationOptionsView);
    addChildComponent(*presetOptionsView);
    setArticulationOptionsVisible(false, false);
}

// The header only declares the page and list types. Their unique pointers need the complete types
// to delete them, so the destructor must stay in this file.
QvArticulationMapView::~QvArticulationMapView() = default;

void QvArticulationMapView::setArticulationOptionsVisible(bool visible, bool preset)
{
    // `preset` wins over `visible`, so the two pages can't cover each other.
    articulationOptionsView->setVisible(visible && !preset);
    presetOptionsView->setVisible(preset);
}

void QvArticulationMapView::setSelectedMapping(const juce::String& text)
{
    mappingLabel.setText(text, juce::dontSendNotification);
}

void QvArticulationMapView::resized()
{
    mappingLabel.setBounds(10, 17, 40, 26);
    titleLabel.setBounds(50, 17, 124, 26);
    // The title ends at x = 174 and its centre is at y = 30. The button is therefore centred on
    // (187, 29).
    gearButton.setBounds(
        juce::Rectangle(16, 16).withCentre({titleLabel.getRight() + 13, titleLabel.getBounds().getCentreY() - 1}));

    // Reserve the space for the option page even while it is hidden. Otherwise the rows of the list would jump when it
    // appears.
    auto area = getLocalBounds();
    const auto options = area.removeFromBottom(getOptionsHeight(getHeight()));
    articulationOptionsView->setBounds(options);
    presetOptionsView->setBounds(options);
    itemsView->setBounds(area.withTrimmedTop(titleLineHeight));
}

} // namespace Sampler
