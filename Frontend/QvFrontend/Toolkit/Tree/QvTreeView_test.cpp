/*
 * Tests a tree view through simulated mouse and keyboard input on a small, fixed set of items.
 * Most tests act on a row, and then compare the selection, the bounds of components or the shared
 * log with expected values. The items write their clicks and drops to this log, so tests empty it
 * when earlier entries would disturb a check. The expected pixels follow from rows of 20 pixels,
 * an indent of 20 pixels and a view of 300 x 200 pixels.
 */
#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

#include "Backend/Console/testing/ReportRecorder.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using Area = juce::Rectangle<int>;
using Key = juce::KeyPress;
using Log = std::vector<std::string>;
using testing::ElementsAre;
using testing::IsEmpty;

/// A tree item that records clicks and drops in a log.
struct Item : QvTreeViewItem
{
    Item(std::string itemName, Log& sharedLog) : name(std::move(itemName)), log(sharedLog) {}

    // Returns the new item, so that calls can be chained to build deeper levels.
    Item& add(const std::string& subName)
    {
        addSubItem(std::make_unique<Item>(subName, log));
        return static_cast<Item&>(*getSubItem(getNumSubItems() - 1));
    }

    bool mightContainSubItems() override { return getNumSubItems() > 0; }
    juce::String getUniqueName() const override { return name; }
    bool canBeSelected() const override { return isSelectable; }
    juce::var getDragSourceDescription() override { return juce::String(name); }
    // Dragged rows are accepted just by items that have sub-items, but dragged files by every
    // item. So the same position can give different results for a row and a file.
    bool isInterestedInDragSource(const DragDetails&) override { return mightContainSubItems(); }
    bool isInterestedInFileDrag(const juce::StringArray&) override { return true; }
    bool isReplacedBy(const DragDetails&) const override { return isReplaced; }
    void paintItem(juce::Graphics&, int, int) override { ++paintCount; }

    void itemDropped(const DragDetails& details, int index) override
    {
        // Logs a dropped row in the same form as a file. The description of the drag, which is the
        // item's name, stands in for the file name.
        filesDropped({details.description.toString()}, index);
    }

    void filesDropped(const juce::StringArray& files, int index) override
    {
        log.push_back(files[0].toStdString() + " into " + name + " at " + std::to_string(index));
    }

    void itemClicked(const juce::MouseEvent& event) override
    {
        log.push_back(name + " clicked at " + event.getPosition().toString().toStdString());
    }

    void itemSelectionChanged(bool) override
    {
        // Call a copy of the function. The action may delete this item, and with it the member
        // `onSelectionChange`, while it is still running.
        if (const auto action = onSelectionChange)
            action();
    }

    std::unique_ptr<juce::Component> createItemComponent() override
    {
        return hasComponent ? std::make_unique<juce::Component>(name) : nullptr;
    }

    std::string name;
    Log& log;
    bool isSelectable = true, hasComponent = false, isReplaced = false;
    int paintCount = 0;
    std::function<void()> onSelectionChange;
};

// A drag of a JUCE component needs a DragAndDropContainer among its parents, so the tree is placed
// in this page.
struct Page : juce::Component, juce::DragAndDropContainer
{
};

/// Shows a tree with the items `a`, `b`, `c` and `d/e`. The slash is a part of the name. `a` is closed and contains
/// `a1`. `b` is open and contains `b1` and `b2`. Each row is 20 pixels high.
struct TreeTest : testing::Test, test::Screen
{
    TreeTest()
    {
        fill();
        get("b").setOpen(true);
        tree.setRootItemVisible(false);
        tree.setMultiSelectEnabled(true);
        tree.setRootItem(&root);
        tree.setSize(300, 200);
        page.addAndMakeVisible(tree);
        show(page, 300, 200);
    }

    // Deletes the old items, so references from get() become invalid. The new `b` has the default
    // openness, and the constructor opens it separately.
    void fill()
    {
        root.clearSubItems();
        root.add("a").add("a1");
        auto& b = root.add("b");
        b.add("b1");
        b.add("b2");
        root.add("c");
        root.add("d/e");
    }

    // The name must exist, because the result of the search isn't checked.
    Item& get(const std::string& name) { return *findBelow(root, name); }

    static Item* findBelow(Item& item, const std::string& name)
    {
        Item* found = item.name == name ? &item : nullptr;
        for (int index = 0; found == nullptr && index < item.getNumSubItems(); ++index)
            found = findBelow(static_cast<Item&>(*item.getSubItem(index)), name);
        return found;
    }

    test::Spot row(const std::string& name, int x = 100)
    {
        // The point is in the middle of the row's height, relative to the visible part of the
        // tree. It is calculated at the time of the call, so call this again after scrolling.
        return {tree, x, get(name).getItemPosition(true).getY() + 10};
    }

    std::string listSelected() const
    {
        juce::StringArray names;
        for (int index = 0; index < tree.getNumSelectedItems(); ++index)
            names.add(tree.getSelectedItem(index)->getUniqueName());
        return names.joinIntoString(" ").toStdString();
    }

    void addRows(int count, bool withComponents)
    {
        for (int number = 0; number < count; ++number)
            root.add(std::to_string(number)).hasComponent = withComponents;
        settle();
    }

    // The order matters for the destruction, which runs backwards: the items go first, then the
    // tree and the page, and last the log that the items refer to.
    Log log;
    Page page;
    QvTreeView tree;
    Item root{"root", log};
};

TEST_F(TreeTest, RowsAreCountedAndIndentedWithAndWithoutRootAndButtons)
{
    struct Case
    {
        bool rootVisible, buttonsVisible;
        int row;
        Area bounds;
    };
    // `b2` has two ancestors. With a hidden root item and buttons, its indent is (1 + 1) * 20 =
    // 40, which leaves 260 of 300 pixels. Without buttons the indent is one step smaller, and with
    // a visible root item one step larger and the row one lower.
    for (const auto& [rootVisible, buttonsVisible, number, bounds] : {Case{false, true, 3, {40, 60, 260, 20}},
                                                                      {false, false, 3, {20, 60, 280, 20}},
                                                                      {true, true, 4, {60, 80, 240, 20}}})
    {
        tree.setRootItemVisible(rootVisible);
        tree.setOpenCloseButtonsVisible(buttonsVisible);
        EXPECT_EQ(tree.getItemAt(bounds.getY()), &get("b2"));
        // The bottom edge is the first pixel below the row, so it belongs to the next row.
        EXPECT_EQ(tree.getItemAt(bounds.getBottom()), &get("c"));
        EXPECT_EQ(get("b2").getRowBounds(), bounds);
        EXPECT_EQ(get("b2").getRowNumberInTree(), number);
        EXPECT_EQ(tree.getItemOnRow(number), &get("b2"));
        // `c` and `d/e` follow `b2`, so the last row is `number + 2`.
        EXPECT_EQ(tree.getNumRowsInTree(), number + 3);
        EXPECT_EQ(tree.getItemOnRow(number + 3), nullptr);
    }
}

TEST_F(TreeTest, ClicksSelectAccordingToTheirModifiers)
{
    // Each step starts from the selection of the step before. The right button keeps the selection
    // if the row is already selected, Ctrl adds or removes one row, and Shift extends the
    // selection over the rows in between.
    const std::tuple<const char*, int, const char*> steps[] = {
        {"b", 0, "b"},          {"c", test::ctrl, "b c"},       {"c", test::rightButton, "b c"},
        {"b", test::ctrl, "c"}, {"b1", test::shift, "b1 b2 c"}, {"d/e", test::shift, "b1 b2 c d/e"},
        {"b2", 0, "b2"},
    };
    for (const auto& [name, held, selected] : steps)
    {
        click(row(name), held);
        EXPECT_EQ(listSelected(), selected);
    }

    tree.setMultiSelectEnabled(false);
    click(row("a"), test::ctrl);
    EXPECT_EQ(listSelected(), "a");
    tree.setEnabled(false);
    click(row("c"));
    EXPECT_EQ(listSelected(), "a");
}

TEST_F(TreeTest, ThePositionOfAClickDecidesWhetherItOpensOrSelectsARow)
{
    // The button of `a` covers x = 0 to 20. The content of `a1` starts at 40, so x = 19 is left
    // even of its button and selects nothing, while x = 43 is 3 pixels inside the row.
    click(row("a", 17));
    EXPECT_TRUE(get("a").isOpen());
    click(row("a1", 19));
    EXPECT_EQ(listSelected(), "");
    click(row("a1", 43));
    EXPECT_THAT(std::exchange(log, {}), ElementsAre("a1 clicked at 3, 10"));

    tree.setOpenCloseButtonsVisible(false);
    // Without buttons the content of `b1` starts at 20. A click in the margin at 17 selects the
    // row, but itemClicked() isn't called.
    click(row("b1", 17));
    EXPECT_EQ(listSelected(), "b1");
    EXPECT_THAT(log, IsEmpty());

    doubleClick(row("a"));
    EXPECT_FALSE(get("a").isOpen());
}

TEST_F(TreeTest, ADragStartsAfterFivePixelsAndKeepsTheSelection)
{
    click(row("b1"));
    click(row("c"), test::ctrl);
    tree.setDragSnapshotSize(250, 30);

    // `c` is one of two selected rows. Pressing it must not deselect `b1`, as the last check
    // shows.
    press(row("c"));
    moveBy(4, 0);
    EXPECT_FALSE(page.isDragAndDropActive());
    moveBy(1, 0);
    EXPECT_EQ(page.getCurrentDragDescription().toString(), "c");
    const auto& desktop = juce::Desktop::getInstance();
    // The image of the dragged row is the frontmost component on the desktop, which has the
    // highest index.
    EXPECT_EQ(desktop.getComponent(desktop.getNumComponents() - 1)->getLocalBounds(), Area(250, 30));
    release();
    EXPECT_EQ(listSelected(), "b1 c");
}

TEST_F(TreeTest, ADroppedRowIsInsertedAtTheHighlightedLine)
{
    struct Case
    {
        juce::Point<int> pointer, line;
        const char* drop;
    };
    // The upper and lower edges of the closed row `a` mean before and after it, and its middle
    // means into it. Below `b2`, the x position decides: from 41 on the right, the row goes to the
    // end of `b`, and at 40 it goes behind `b` in the root item. Below the last row, it is
    // appended to the root item.
    const Case cases[] = {
        {{100, 10}, {40, 20}, "c into a at 0"},      {{100, 5}, {20, 0}, "c into root at 0"},
        {{100, 15}, {20, 20}, "c into root at 1"},   {{100, 30}, {20, 20}, "c into root at 1"},
        {{100, 50}, {40, 40}, "c into b at 0"},      {{41, 78}, {40, 80}, "c into b at 2"},
        {{40, 78}, {20, 80}, "c into root at 2"},    {{100, 130}, {20, 120}, "c into root at 4"},
        {{100, 160}, {20, 120}, "c into root at 4"},
    };
    for (const auto& [pointer, line, drop] : cases)
    {
        SCOPED_TRACE(pointer.toString());
        press(row("c", 200));
        log.clear();
        // Starts the drag, which needs a movement of at least five pixels.
        moveBy(-10, 0);
        moveTo({tree, pointer});
        // The highlight begins 6 pixels to the left of and above the start of the line.
        EXPECT_EQ(find("InsertPointHighlight").getPosition().translated(6, 6).toString(), line.toString());
        release();
        EXPECT_THAT(log, ElementsAre(drop));
        EXPECT_FALSE(isShowing("InsertPointHighlight"));
    }
}

TEST_F(TreeTest, AFileDroppedJustBelowTheLastRowIsAddedToTheGroupOfThatRow)
{
    // Remove the higher index first, so that the lower one stays valid. Then `b2` is the last row
    // and ends at y = 80.
    root.removeSubItem(3);
    root.removeSubItem(2);
    // Up to 29 pixels below the last row, a file still goes to the group `b`. At 30 pixels it goes
    // to the root item.
    for (const int below : {5, 29, 30})
        tree.filesDropped({"file"}, 100, 80 + below);
    EXPECT_THAT(std::exchange(log, {}), ElementsAre("file into b at 2", "file into b at 2", "file into root at 2"));

    get("a").setOpen(true);
    get("b").setOpen(false);
    // Now the last row is the closed `b`, which ends at y = 60. A closed group doesn't take a file
    // dropped below it.
    tree.filesDropped({"file"}, 100, 65);
    root.clearSubItems();
    tree.filesDropped({"file"}, 100, 15);
    EXPECT_THAT(log, ElementsAre("file into root at 2", "file into root at 0"));
}

TEST_F(TreeTest, ADroppedItemReplacesAGroupOrIsInsertedAfterTheLastGroup)
{
    get("b").isReplaced = true;
    press(row("c", 200));
    moveBy(-10, 0);
    // Both positions lie in the open group `b`. Instead of a line, the whole group with its three
    // rows is highlighted, from y = 20 to 80.
    for (const int y : {45, 78})
    {
        moveTo({tree, 100, y});
        EXPECT_FALSE(isShowing("InsertPointHighlight"));
        EXPECT_EQ(find("TargetGroupHighlight").getBounds(), Area(20, 20, 280, 60));
    }
    moveTo(row("a"));
    EXPECT_TRUE(isShowing("InsertPointHighlight"));
    release();

    log.clear();
    root.removeSubItem(3);
    root.removeSubItem(2);
    // Now `b` is the last group. The upper edge of `b2` still belongs to `b`, but its lower edge
    // and the space below lead to the root item. Without `isReplaced`, a file at 85 would go to
    // the end of `b`.
    for (const int y : {65, 78, 85})
        tree.filesDropped({"file"}, 100, y);
    EXPECT_THAT(log, ElementsAre("file into b at 1", "file into root at 2", "file into root at 2"));
}

TEST_F(TreeTest, AClosedGroupIsNotReplacedAndARowThatAcceptsADropIsHighlighted)
{
    get("a").isReplaced = true;
    // Around the middle of the row, a file would normally go into `a`. Here the upper half means
    // before `a` and the lower half after it.
    for (const int y : {9, 12})
        tree.filesDropped({"file"}, 100, y);
    EXPECT_THAT(std::exchange(log, {}), ElementsAre("file into root at 0", "file into root at 1"));

    // `c` has no sub-items, but accepts files. So the middle of its row is a target, and the row
    // itself is highlighted.
    tree.fileDragMove({"file"}, 100, 90);
    EXPECT_FALSE(isShowing("InsertPointHighlight"));
    EXPECT_EQ(find("TargetGroupHighlight").getBounds(), get("c").getItemPosition(true));
    tree.filesDropped({"file"}, 100, 90);
    EXPECT_THAT(log, ElementsAre("file into c at 0"));
}

TEST_F(TreeTest, ADragThatRestsAtTheEdgeKeepsScrolling)
{
    addRows(7, false);
    press(row("c"));
    moveBy(10, 0);
    moveTo({tree, 100, 198});
    // 13 rows are 260 pixels high, so a view of 200 pixels can scroll by at most 60. The pointer
    // rests near the lower edge meanwhile.
    EXPECT_TRUE(waitUntil([&] { return tree.getViewport()->getViewPositionY() == 60; }));
    release();
    // The root item has 4 + 7 = 11 sub-items, so index 11 is the end.
    EXPECT_EQ(log.back(), "c into root at 11");
}

TEST_F(TreeTest, ATreeMayBeDeletedDuringADrag)
{
    tree.setVisible(false);
    auto other = std::make_unique<QvTreeView>();
    other->setRootItem(&root);
    other->setBounds(page.getLocalBounds());
    page.addAndMakeVisible(*other);
    root.setOpen(true);
    press({*other, 100, 30});
    moveBy(0, 35);
    ASSERT_TRUE(isShowing("InsertPointHighlight"));

    log.clear();
    // Deletes the tree while the button is still down. The root item survives, because the tree
    // doesn't own it, and the release must not lead to a drop.
    other.reset();
    moveBy(0, 5);
    release();
    EXPECT_THAT(log, IsEmpty());
}

TEST_F(TreeTest, OpenRowsSelectionAndScrollPositionCanBeSavedAndRestored)
{
    addRows(20, false);
    click(row("b2"));
    click(row("d/e"), test::ctrl);
    tree.getViewport()->setViewPosition(0, 30);
    const auto text =
        tree.getOpennessState(true)->toString(juce::XmlElement::TextFormat().singleLine().withoutHeader());
    // `a` is missing because it is closed, as by default. The selected items are listed directly
    // below the root element with their full paths, and the slash in `d/e` is saved as a
    // backslash.
    EXPECT_EQ(text, R"(<OPEN id="root" scrollPos="30"><OPEN id="b"/><SELECTED id="/root/b/b2"/>)"
                    R"(<SELECTED id="/root/d\e"/></OPEN>)");

    // The new items have lost the selection, and `b` is closed. `a` is then opened, to check that
    // restoring also closes an item that the XML doesn't mention.
    fill();
    settle();
    addRows(20, false);
    get("a").setOpen(true);
    tree.restoreOpennessState(*juce::parseXML(text), true);
    EXPECT_FALSE(get("a").isOpen());
    EXPECT_TRUE(get("b").isOpen());
    EXPECT_EQ(listSelected(), "b2 d/e");
    EXPECT_EQ(tree.getViewport()->getViewPositionY(), 30);
}

TEST_F(TreeTest, TheOpennessRestorerKeepsClosedItemsClosedAfterARebuild)
{
    tree.setDefaultOpenness(true);
    get("b").setOpen(false);
    {
        // The restorer is destroyed at the end of this block, so the new items get their state
        // before the checks below.
        const QvTreeViewItem::OpennessRestorer restorer(root);
        fill();
    }
    EXPECT_TRUE(get("a").isOpen());
    EXPECT_FALSE(get("b").isOpen());

    // The search opens `b` to look inside, and must close it again if it finds nothing. After a
    // successful search, `b` stays open.
    EXPECT_EQ(tree.findItemFromIdentifierString("/root/b/none"), nullptr);
    EXPECT_FALSE(get("b").isOpen());
    EXPECT_EQ(tree.findItemFromIdentifierString("/root/b/b1"), &get("b1"));
    EXPECT_TRUE(get("b").isOpen());
}

TEST_F(TreeTest, KeysSkipRowsThatCannotBeSelectedAndScrollTheTree)
{
    addRows(20, false);
    get("b1").isSelectable = false;
    click(row("a"));
    // The right key opens `a` and then enters it. The left key goes back to `a`, closes it, and
    // then has no effect. Return closes `b`, so the next row down is `c` and not `b2`. Page Down
    // moves nine rows, from row 2 to row 11, which is `7`.
    const std::pair<int, const char*> steps[] = {
        {Key::rightKey, "a"},  {Key::rightKey, "a1"}, {Key::leftKey, "a"},     {Key::leftKey, "a"},
        {Key::leftKey, "a"},   {Key::downKey, "b"},   {Key::downKey, "b2"},    {Key::upKey, "b"},
        {Key::returnKey, "b"}, {Key::downKey, "c"},   {Key::pageDownKey, "7"}, {Key::homeKey, "a"},
        {Key::pageUpKey, "a"}, {Key::endKey, "19"},
    };
    for (const auto& [key, selected] : steps)
    {
        pressKey(key);
        EXPECT_EQ(listSelected(), selected);
    }
    // The tree scrolled just far enough to show the last row at the lower edge.
    EXPECT_EQ(get("19").getItemPosition(true).getBottom(), 200);
}

TEST_F(TreeTest, OnlyVisibleRowsArePaintedAndHaveComponents)
{
    addRows(100, true);
    // The view has room for ten rows. Six belong to the fixed items, so `3` is the last visible
    // row and `4` starts just below the view.
    EXPECT_EQ(find("3").getBounds(), Area(20, 180, 280, 20));
    EXPECT_FALSE(isShowing("4"));
    EXPECT_GT(get("3").paintCount, 0);
    EXPECT_EQ(get("4").paintCount, 0);

    const juce::Component::SafePointer kept(&find("3"));
    turnWheel("0", -2);
    // `3` stays visible after scrolling, so it must keep its component rather than get a new one.
    EXPECT_EQ(&find("3"), kept);
    EXPECT_FALSE(isShowing("1"));
    EXPECT_TRUE(isShowing("12"));
}

TEST_F(TreeTest, APressedComponentOutlivesItsItemUntilTheRelease)
{
    addRows(2, true);
    // A SafePointer becomes null when its component is deleted, which shows here which of the two
    // still exists.
    const juce::Component::SafePointer pressed(&find("0")), other(&find("1"));
    press("0");
    root.clearSubItems();
    settle();
    EXPECT_TRUE(other == nullptr);
    ASSERT_TRUE(pressed != nullptr);
    // The pressed component is kept until the release, but with empty bounds, so it no longer
    // covers a row.
    EXPECT_TRUE(pressed->getBounds().isEmpty());
    release();
    // The component may be deleted some time after the release, so wait for it.
    EXPECT_TRUE(waitUntil([&] { return pressed == nullptr; }));
}

TEST_F(TreeTest, ASelectionHandlerMayDeleteEveryItem)
{
    const auto rebuild = [this] { fill(); };
    get("c").onSelectionChange = rebuild;
    click(row("c"));
    // `c` was deleted when it was selected, so its itemClicked() must not be called afterwards.
    EXPECT_THAT(log, IsEmpty());

    // Now delete every item when a row loses the selection.
    click(row("a"));
    get("a").onSelectionChange = rebuild;
    // The key moves the selection away from `a`, whose handler then deletes the next row as well.
    // So nothing is selected at the end.
    pressKey(Key::downKey);
    EXPECT_EQ(listSelected(), "");
}

TEST_F(TreeTest, AFailingHandlerIsReported)
{
    const test::ReportRecorder reports;
    get("c").onSelectionChange = [] { throw std::runtime_error("No"); };
    // The exception must not leave the click. It has to arrive as exactly one report.
    click(row("c"));
    EXPECT_EQ(reports.messages().size(), 1u);
}

TEST_F(TreeTest, ARootBelongsToOneTreeAndMayOutliveIt)
{
    // Declared outside the block, so that the removed item outlives the tree `other`.
    std::unique_ptr<QvTreeViewItem> removed;
    {
        QvTreeView other;
        other.setRootItem(&root);
        // Giving the root item to another tree takes it away from the first one.
        EXPECT_EQ(tree.getRootItem(), nullptr);
        EXPECT_EQ(get("b1").getOwnerView(), &other);
        removed = root.removeSubItem(0);
    }
    EXPECT_EQ(get("b1").getOwnerView(), nullptr);
    EXPECT_EQ(removed->getOwnerView(), nullptr);
}

} // namespace
} // namespace Sampler
