// Handles objects and files that are dragged over the tree or dropped on it.

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Tree/DragHighlights.h"
#include "QvFrontend/Toolkit/Tree/InsertPoint.h"

namespace Sampler
{
namespace
{

constexpr int autoScrollBorder = 20, autoScrollSpeed = 10;
constexpr int dragRepeatMs = 100;

} // namespace

void QvTreeView::handleDrag(const juce::StringArray& files, const SourceDetails& details)
{
    viewport->autoScroll(details.localPosition.x, details.localPosition.y, autoScrollBorder, autoScrollSpeed);
    runAndReport(
        [&]
        {
            const InsertPoint insertPoint(*this, files, details);
            if (insertPoint.item != nullptr && InsertPoint::isWantedBy(*insertPoint.item, files, details))
                showDragHighlight(insertPoint);
            else
                hideDragHighlight();
        });
}

void QvTreeView::handleDrop(const juce::StringArray& files, const SourceDetails& details)
{
    hideDragHighlight();
    runAndReport(
        [&]
        {
            const InsertPoint insertPoint(*this, files, details);
            auto* target = insertPoint.item != nullptr ? insertPoint.item : getRootItem();
            if (target == nullptr || !InsertPoint::isWantedBy(*target, files, details))
                return;
            if (files.isEmpty())
                target->itemDropped(details, insertPoint.insertIndex);
            else
                target->filesDropped(files, insertPoint.insertIndex);
        });
}

void QvTreeView::showDragHighlight(const InsertPoint& insertPoint)
{
    // Let JUCE repeat the drag events, so that the tree keeps scrolling while the pointer rests near an edge.
    beginDragAutoRepeat(dragRepeatMs);
    if (dragInsertPointHighlight == nullptr)
    {
        dragInsertPointHighlight = std::make_unique<InsertPointHighlight>(*this);
        dragTargetGroupHighlight = std::make_unique<TargetGroupHighlight>(*this);
    }
    dragInsertPointHighlight->setTargetPosition(insertPoint.pos, viewport->getViewWidth());
    dragInsertPointHighlight->setVisible(!insertPoint.replacesItem);
    dragTargetGroupHighlight->setTargetPosition(*insertPoint.item, insertPoint.replacesItem);
}

void QvTreeView::hideDragHighlight()
{
    dragInsertPointHighlight.reset();
    dragTargetGroupHighlight.reset();
}

} // namespace Sampler
