#include "QvFrontend/Search/QvSearchView.h"

#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{

QvSearchView::QvSearchView() : Component("QvSearchView")
{
    resultTree.setRootItemVisible(false);
    resultTree.setMultiSelectEnabled(true);
    resultTree.setIndentSize(25);
    resultTree.setRootItem(&results);
    addAndMakeVisible(resultTree);

    noResultsLabel.setQvFont(QvFont::normal);
    noResultsLabel.setColour(juce::Label::textColourId, QvLookAndFeel::getQvColour(QvColours::text));
    addChildComponent(noResultsLabel);
}

void QvSearchView::paint(juce::Graphics& g)
{
    drawTextLine(g, "Instruments", QvFont::heading, QvColours::light, {25, 10, 200, 30});
}

void QvSearchView::resized()
{
    resultTree.setBounds(getLocalBounds().withTrimmedTop(50).withTrimmedBottom(115));
    noResultsLabel.setBounds(25, 50, getWidth() - 50, 24);
}

} // namespace Sampler
