#include "QvFrontend/Toolkit/Tree/QvTreeView.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"
#include "Sheet.h"

namespace Sampler::gallery
{
namespace
{

class Row : public QvTreeViewItem
{
public:
    explicit Row(juce::String rowTitle) : title(std::move(rowTitle)) {}

    bool mightContainSubItems() override { return getNumSubItems() > 0; }
    juce::var getDragSourceDescription() override { return title; }
    bool isInterestedInFileDrag(const juce::StringArray&) override { return mightContainSubItems(); }

    void paintItem(juce::Graphics& g, int width, int height) override
    {
        g.setColour(Sheet::getQvColour(isSelected() ? QvColours::light : QvColours::text));
        g.setFont(Sheet::getQvFont(QvFont::normal));
        g.drawText(title, 4, 0, width, height, juce::Justification::centredLeft);
    }

private:
    const juce::String title;
};

QvTreeView& addTree(Sheet& sheet, const juce::String& caption, bool drawsLines = false)
{
    auto& root = sheet.keep<Row>("Strings");
    root.setLinesDrawnForSubItems(drawsLines);
    for (const auto* instrument : {"Violins", "Violas", "Celli"})
    {
        auto group = std::make_unique<Row>(instrument);
        group->setLinesDrawnForSubItems(drawsLines);
        group->setOpen(root.getNumSubItems() != 1);
        for (const auto* articulation : {"Sustain", "Staccato"})
            group->addSubItem(std::make_unique<Row>(articulation));
        root.addSubItem(std::move(group));
    }

    auto& tree = sheet.add<QvTreeView>(caption, 200, 170);
    tree.setColour(juce::TreeView::backgroundColourId, Sheet::getQvColour(QvColours::widget));
    tree.setColour(juce::TreeView::linesColourId, Sheet::getQvColour(QvColours::outline));
    tree.setRootItem(&root);
    tree.setRootItemVisible(false);
    tree.recalculateIfNeeded();
    return tree;
}

QvViewport& addViewport(Sheet& sheet, const juce::String& caption, bool showsBars)
{
    auto& content = sheet.keep<QvLabel>("", "A content that is larger than its view");
    content.setColour(juce::Label::backgroundColourId, Sheet::getQvColour(QvColours::widget));
    content.setSize(300, 260);

    auto& viewport = sheet.add<QvViewport>(caption, 200, 170);
    viewport.setViewedComponent(&content, false);
    viewport.getVerticalScrollBar().setVisible(showsBars);
    viewport.getHorizontalScrollBar().setVisible(showsBars);
    return viewport;
}

void fill(Sheet& sheet)
{
    sheet.section("QvViewport");
    addViewport(sheet, "at rest", false);
    addViewport(sheet, "with its bars", true).setViewPosition(30, 50);
    auto& inset = addViewport(sheet, "margins of 50, bars at left and top", true);
    inset.setVerticalScrollbarMargin(50, 50);
    inset.setScrollBarPosition(false, false);

    sheet.section("QvTreeView");
    addTree(sheet, "a row selected").getItemOnRow(1)->setSelected(true, true);
    auto& lined = addTree(sheet, "with root and lines", true);
    lined.setRootItemVisible(true);
    lined.recalculateIfNeeded();
    addTree(sheet, "without buttons").setOpenCloseButtonsVisible(false);
    addTree(sheet, "a drag between two rows").fileDragMove({"file"}, 100, 42);
    addTree(sheet, "a drag onto a closed row").fileDragMove({"file"}, 100, 70);
}

const SheetEntry entry("scrolling", fill);

} // namespace
} // namespace Sampler::gallery
