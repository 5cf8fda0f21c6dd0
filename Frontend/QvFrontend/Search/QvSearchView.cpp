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
}

void QvSearchView::paint(juce::Graphics& g)
{
    drawTextLine(g, "Instruments", QvFont::heading, QvColours::light, {25, 10, 200, 30});
}

void QvSearchView::resized()
{
    resultTree.setBounds(getLocalBounds().withTrimmedTop(50).withTrimmedBottom(115));
}

} // namespace Sampler
