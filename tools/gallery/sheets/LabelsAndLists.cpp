/*
 * Fills the sheet "labels-and-lists" with labels, combo boxes and pictures of menus. Labels and
 * boxes are real widgets, set up once while the sheet is filled. An open menu would be a separate
 * window, so its parts are painted by calling the methods of a look directly.
 */
#include "QvFrontend/Toolkit/Images/Assets.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"
#include "QvFrontend/Toolkit/Widgets/QvLabelDropdownBox.h"
#include "Sheet.h"

namespace Sampler::gallery
{
namespace
{

void addLabels(Sheet& sheet)
{
    // Returns the label, so that a call can go on to change the one property that its caption
    // names.
    const auto add = [&](const char* caption, const char* text) -> QvLabel&
    {
        auto& label = sheet.add<QvLabel>(caption, 130, 24, "", text);
        label.setColour(juce::Label::backgroundColourId, Sheet::getQvColour(QvColours::widget));
        return label;
    };
    sheet.section("QvLabel");
    add("plain", "Sustains");
    add("too long", "Sustains, sul ponticello");
    add("with a margin", "Sustains").setTextLeftMargin(12);
    add("disabled", "Sustains").setEnabled(false);
    add("with a tag", "Sustains")
        .setBackgroundDrawable(*Assets::createDrawable(Asset::triangle_arrow_right),
                               Sheet::getQvColour(QvColours::divider));

    auto& edited = add("being edited", "Sustains");
    edited.showEditor();
    // showEditor() makes the label modal, which would block the other widgets. Leaving the modal
    // state lifts this, while the editor remains visible.
    edited.exitModalState(0);
}

void offerItems(juce::ComboBox& box)
{
    // The ids count from 1, because JUCE uses 0 for "nothing selected". "Omni" has id 1 and is the
    // selected item.
    box.addItemList({"Omni", "Close", "Surround"}, 1);
    box.setSelectedId(1, juce::dontSendNotification);
}

void addBoxes(Sheet& sheet)
{
    sheet.section("QvComboBox");
    // This box gets no look of its own, so it inherits that of the sheet. The following ones are
    // set to the look that getOwnLook() returns.
    offerItems(sheet.add<QvComboBox>("in its owner's look", 120, 24));
    for (const int height : {18, 24, 30})
    {
        auto& box = sheet.add<QvComboBox>("in its own", 120, height);
        box.setLookAndFeel(&box.getOwnLook());
        offerItems(box);
    }

    sheet.section("QvLabelDropdownBox");
    for (const int width : {10, 20, 30, 120})
        offerItems(sheet.add<QvLabelDropdownBox>(juce::String(width) + " wide", width, 20));
}

void addMenu(Sheet& sheet, const char* caption, QvLookAndFeel& look)
{
    struct Row
    {
        const char* text;
        bool isActive = true, isHighlighted = false, isTicked = false, hasSubMenu = false;
        const char* shortcut = "";
    };
    // Static, so that the lambda below can use the rows without capturing them. It runs long after
    // this function has returned.
    static constexpr Row rows[] = {
        {.text = "Plain"},
        {.text = "Ticked", .isTicked = true},
        {.text = "Highlighted", .isHighlighted = true},
        {.text = ""},
        {.text = "Disabled", .isActive = false},
        {.text = "More", .hasSubMenu = true},
        {.text = "Save", .shortcut = "Ctrl+S"},
    };

    int width = 0, rowHeight = 0;
    // Writes its results to the last two arguments. The long text stands for the widest row, so
    // that one width suits the whole menu.
    look.getIdealPopupMenuItemSize("The widest of all the rows", false, 0, width, rowHeight);
    // Seven rows and the heading make eight times the row height. If a row is 20 pixels high, the
    // menu has 160.
    const int height = static_cast<int>(std::size(rows) + 1) * rowHeight;
    // The look is captured by reference, so it must live as long as the sheet. The callers pass
    // the sheet itself or a look that it keeps.
    sheet.addPainting(caption, width, height,
                      [=, &look](juce::Graphics& graphics)
                      {
                          juce::Rectangle area(width, height);
                          look.drawPopupMenuBackground(graphics, width, height);
                          look.drawPopupMenuSectionHeader(graphics, area.removeFromTop(rowHeight), "Heading");
                          // Each call cuts one row off the top of `area`, so the order of the
                          // calls is the order on the sheet. An empty text marks a separator,
                          // which takes a full row here.
                          for (const auto& row : rows)
                              look.drawPopupMenuItem(graphics, area.removeFromTop(rowHeight), *row.text == 0,
                                                     row.isActive, row.isHighlighted, row.isTicked, row.hasSubMenu,
                                                     row.text, row.shortcut, nullptr, nullptr);
                      });
}

void fill(Sheet& sheet)
{
    addLabels(sheet);
    addBoxes(sheet);
    sheet.section("Menus");
    addMenu(sheet, "QvLookAndFeel", sheet);
    addMenu(sheet, "QvComboBoxLF", sheet.keep<QvComboBoxLF>());
}

const SheetEntry entry("labels-and-lists", fill);

} // namespace
} // namespace Sampler::gallery
