#include "QvFrontend/Toolkit/Tree/DragHighlights.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{
namespace
{

constexpr int lineAreaHeight = 12;

void layOver(QvTreeView& tree, juce::Component& highlight)
{
    highlight.setAlwaysOnTop(true);
    highlight.setInterceptsMouseClicks(false, false);
    tree.addAndMakeVisible(highlight);
}

} // namespace

QvTreeView::InsertPointHighlight::InsertPointHighlight(QvTreeView& tree) : Component("InsertPointHighlight")
{
    layOver(tree, *this);
}

void QvTreeView::InsertPointHighlight::setTargetPosition(juce::Point<int> position, int viewWidth)
{
    const auto corner = position.translated(-lineAreaHeight / 2, -lineAreaHeight / 2);
    setBounds(corner.x, corner.y, viewWidth - corner.x, lineAreaHeight);
}

void QvTreeView::InsertPointHighlight::paint(juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat();
    g.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    g.drawLine(area.getHeight() - 2.0f, area.getCentreY(), area.getWidth(), area.getCentreY(), 0.5f);
}

QvTreeView::TargetGroupHighlight::TargetGroupHighlight(QvTreeView& tree) : Component("TargetGroupHighlight")
{
    layOver(tree, *this);
}

void QvTreeView::TargetGroupHighlight::setTargetPosition(const QvTreeViewItem& item, bool isReplaced)
{
    const auto area = item.getItemPosition(true);
    setBounds(isReplaced ? area : area.withHeight(item.getItemHeight()));
}

void QvTreeView::TargetGroupHighlight::paint(juce::Graphics& g)
{
    g.setColour(QvLookAndFeel::getQvColour(QvColours::light).withAlpha(juce::uint8{0x26}));
    g.fillRect(getLocalBounds().reduced(1));
}

} // namespace Sampler
