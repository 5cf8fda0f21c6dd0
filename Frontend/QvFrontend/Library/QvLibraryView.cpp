#include "QvFrontend/Library/QvLibraryView.h"

#include "QvFrontend/Keyboard/KeyboardPlacement.h"
#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

QvLibraryView::QvLibraryView()
{
    viewport.setScrollBarThickness(8);
    viewport.setScrollBarsShown(true, false);
    viewport.setVerticalScrollbarMargin(50, 50);
    viewport.setSingleStepSizes(17, 17);
    viewport.setViewedComponent(&content, false);
    addAndMakeVisible(viewport);
    addAndMakeVisible(keyboard);
}

void QvLibraryView::paint(juce::Graphics& g)
{
    g.fillAll(QvLookAndFeel::getQvColour(QvColours::darkPanel));
}

void QvLibraryView::resized()
{
    viewport.setBounds(getLocalBounds().withTrimmedLeft(25).withTrimmedBottom(130));
    content.setNewWidth(viewport.getWidth());
    keyboard.setBounds(getKeyboardBounds(getWidth(), getHeight()));
}

} // namespace Sampler
