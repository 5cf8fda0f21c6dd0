/*
 * Stacks the header, a dividing line and the keyboard over a page that fills the whole view. The
 * constructor fixes the order from back to front, and resized() places everything.
 */
#include "QvFrontend/Performance/QvPerformanceView.h"

#include "QvFrontend/Keyboard/KeyboardPlacement.h"
#include "QvFrontend/Keyboard/QvMidiKeyboardComponent.h"
#include "QvFrontend/Performance/Page/QvPerformancePageView.h"
#include "QvFrontend/Toolkit/Widgets/Backgrounds.h"

namespace Sampler
{

QvPerformanceView::QvPerformanceView()
    : page(std::make_unique<QvPerformancePageView>()),
      keyboard(std::make_unique<QvMidiKeyboardComponent>()),
      header(std::make_unique<QvLabel>("ChannelAndTitle")),
      gradientLine(std::make_unique<QvLinearGradientComponent>(juce::Colour(0xff161616), juce::Colour(0xff484848),
                                                               juce::Colour(0xff3b3b3b)))
{
    header->setQvFont(QvFont::heading);
    header->setTextLeftMargin(4);
    // A default colour is transparent, so the page shows through behind the text.
    header->setColour(juce::Label::backgroundColourId, {});
    header->setColour(juce::Label::textColourId, QvLookAndFeel::getQvColour(QvColours::light));
    // The header covers a part of the page, so it must let mouse clicks through.
    header->setInterceptsMouseClicks(false, false);

    // Children added later lie in front, so the page has to come first.
    addAndMakeVisible(*page);
    addAndMakeVisible(*gradientLine);
    addAndMakeVisible(*keyboard);
    addAndMakeVisible(*header);
}

QvPerformanceView::~QvPerformanceView() = default;

void QvPerformanceView::resized()
{
    page->setBounds(getLocalBounds());
    header->setBounds(30, 15, getWidth(), 26);
    keyboard->setBounds(getKeyboardBounds(getWidth(), getHeight()));
    // Uses the new position of the keyboard, so it must come after the line that sets it.
    gradientLine->setBounds(0, keyboard->getY() - 5, getWidth(), 1);
}

} // namespace Sampler
