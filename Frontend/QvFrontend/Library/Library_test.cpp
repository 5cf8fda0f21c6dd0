// Tests which instruments the library page lists, and how the user selects, loads and drags them.

#include "QvFrontend/Keyboard/QvKeyboardScrollBar.h"
#include "QvFrontend/Library/QvLibraryView.h"
#include "QvFrontend/Library/Shared/ArticulationButtons.h"
#include "QvFrontend/Library/testing/LibraryPageRig.h"
#include "QvFrontend/Toolkit/testing/RepaintCounter.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using List = QvLibrarySelectedCollectionInstrumentsView;

/// Returns the names of the rows inside `parent`. The rows inside an open row are in brackets, for example "a b(c d)".
std::string describeRows(const juce::TreeViewItem& parent)
{
    std::string text;
    for (int index = 0; index < parent.getNumSubItems(); ++index)
    {
        // The brackets depend only on whether a row is open, so an open row without children gives
        // "name()". The recursion repeats this on each level, and `parent` itself is not named,
        // which keeps the hidden root of a tree out of the text.
        const auto& row = *parent.getSubItem(index);
        text += (index > 0 ? " " : "") + row.getUniqueName().toStdString();
        if (row.isOpen())
            text += "(" + describeRows(row) + ")";
    }
    return text;
}

struct LibraryPage : testing::Test, test::LibraryPageRig
{
    LibraryPage() : LibraryPageRig({.standalone = false}) {}

    std::string describeList(std::size_t index = 0)
    {
        // `index` counts the tree views in the order in which findAll() returns them. at() throws
        // if there are fewer lists than expected, so the test fails instead of reading past the
        // end.
        return describeRows(*findAll<juce::TreeView>().at(index)->getRootItem());
    }

    std::vector<std::string> listSelectedButtons() { return listSelected(find<ArticulationButtons>()); }
    QvViewport& getViewport() { return find<QvLibraryView>().viewport; }
};

TEST_F(LibraryPage, OnlyInstalledCollectionsAreShown)
{
    // This series has a single collection, and its only listed instrument isn't installed. So the
    // whole series must be missing, and one series view remains below.
    list("Not bought", "Harps", "Harp")->micPositions.at(0)->installed.set(false);
    for (const auto& [name, studio] : {std::pair{"Strings", "A"}, {"Brass", ""}, {"Winds", "A"}, {"Choir", "a"}})
    {
        list("Orchestra", name, name);
        library.tryGetCollectionWithId(name)->studio.set(studio);
    }
    // Without this microphone position Choir counts as not installed, so three of the four tiles
    // of the orchestra remain.
    const auto choir = library.tryGetMicPositionWithKey("Choir", "CLOSE");
    choir->installed.set(false);
    settle();
    EXPECT_EQ(findAll<QvLibrarySeriesView>().size(), 1u);
    EXPECT_EQ(findAll<Tile>().size(), 3u);
    // The studios are "A", "", "A" and "a". The empty one is skipped and the second "A" isn't
    // repeated, but "a" counts as a different name. It comes from Choir, so collections without a
    // tile contribute to the text too.
    EXPECT_EQ(find<QvLibrarySeriesView>().getDescriptionText(), "Recorded at A, a");

    // The flag changes on another thread, and join() makes sure that this has happened before
    // settle(). The page must therefore also follow changes that don't come from the message
    // thread.
    std::jthread([&] { choir->installed.set(true); }).join();
    settle();
    EXPECT_EQ(findAll<Tile>().size(), 4u);
}

TEST_F(LibraryPage, TilesUpdateTheirTextsAndIgnoreInvalidPictures)
{
    install();
    const auto collection = library.getAllCollections().front();
    collection->subtitle.set("Sines");
    // There is no settle() between the change and the check, so the tile must take over a new
    // subtitle at once. The text "null" below stands for no subtitle.
    EXPECT_EQ(find<Tile>().subtitle, "Sines");
    collection->subtitle.set("null");
    EXPECT_EQ(find<Tile>().subtitle, "");

    juce::MemoryOutputStream png;
    juce::Image picture(juce::Image::RGB, 216, 366, false);
    // The picture is plain red, so a red value above 200 at a point of the tile tells that the
    // picture is shown there.
    picture.clear(picture.getBounds(), juce::Colours::red);
    juce::PNGImageFormat().writeImageToStream(picture, png);
    test::writeFile(folder / "good.png", {static_cast<const char*>(png.getData()), png.getDataSize()});
    test::cutFile(folder / "good.png", folder / "cut.png", 60);
    // This is a file and not a folder. A path that leads through it and back with ".." only works
    // if the path is simplified as text first, because some file systems refuse to resolve it.
    test::writeFile(folder / "beside.qvmeta", "");
    // The order matters: each invalid picture follows a valid one. If a tile kept its old picture
    // after a failure, the pixel would still be red and the check would fail.
    for (const std::string name : {"good.png", "cut.png", "beside.qvmeta/../good.png", "missing.png"})
    {
        collection->bigThumbnailFilename.set(folder / name);
        settle();
        EXPECT_EQ(getPixel({find<Tile>(), 50, 90}).getRed() > 200, name.ends_with("good.png")) << name;
    }
    EXPECT_THAT(listReports(), IsEmpty());
}

TEST_F(LibraryPage, InstrumentsAreGroupedByFolderAndSortedBySortIndex)
{
    // Both kinds of slashes separate folders, and empty or blank parts are dropped, so "A/ //B" is
    // the same folder as "A/B". "AB" only begins like "A" and must become a folder of its own.
    for (const auto& [name, folderText, sortIndex] : {std::tuple{"own", "A", 5},
                                                      {"one", "A/B", 1},
                                                      {"two", "A\\C", 2},
                                                      {"three", "A/ //B", 3},
                                                      {"other", "AB", 3},
                                                      {"loose", "", 9}})
    {
        const auto instrument = list("S", "C", name);
        instrument->folder.set(folderText);
        instrument->sortIndex.set(sortIndex);
    }
    click("browseButton");
    EXPECT_EQ(describeList(), "A AB loose");
    // A click with ctrl opens a row together with its siblings. The first click opens A, AB and
    // loose. The second one hits B, which is now below A, and opens B, C and own. The instruments
    // one, three, two and other stay closed.
    click({find<juce::TreeView>(), 100, 14}, test::ctrl);
    click({find<juce::TreeView>(), 100, 43}, test::ctrl);
    EXPECT_EQ(describeList(), "A(B(one three) C(two) own(Articulations)) AB(other) loose(Articulations)");
    std::map<juce::String, int> numbers;
    // A number is the position among the siblings, and folders count as well: own has number 3
    // because B and C come before it. The folders themselves don't appear in this map.
    for (const auto* row : findAll<Row>())
        numbers[row->contents.title] = row->contents.number;
    EXPECT_EQ(numbers,
              (decltype(numbers){{"one", 1}, {"three", 2}, {"two", 1}, {"own", 3}, {"other", 1}, {"loose", 3}}));
    saveScreenshot("library-folders");

    // This single change makes the list flat. The indexes are then 0, 1, 2, 3, 3 and 5, and three
    // stays before other, in the order in which they were added.
    library.tryGetInstrumentWithId("loose")->sortIndex.set(0);
    click("browseButton");
    click("browseButton");
    // The list was closed and opened again before this check. Of the two instruments that were
    // open, only loose is open now.
    EXPECT_EQ(describeList(), "loose(Articulations) one two three other own");
}

TEST_F(LibraryPage, ARowLoadsAllArticulationsAndAButtonLoadsOnlyOne)
{
    install(content::Packaging::packed);
    openFirstRow();
    saveScreenshot("library-open");
    doubleClick("Legato + LEG");
    doubleClick("Soft to Loud");
    doubleClick("Staccato");
    doubleClick(getTitleOf(find<Row>()));

    // Each double click adds one instrument. The first three contain just the articulation of
    // their button, and the last one contains all five.
    EXPECT_THAT(listLoaded(), ElementsAre("legL__E__G", "pm", "stac", "sus stac pm legL__E__G leg"));
    // The results show which instrument answers: 3 reaches the third one, loaded with "Staccato",
    // and 4 reaches the one loaded from the row, which begins with "sus".
    EXPECT_EQ(listHeard(play(60, 3)[0]), "stac");
    EXPECT_EQ(listHeard(play(60, 4)[0]), "sus");
    EXPECT_THAT(listReports(), IsEmpty());
}

TEST_F(LibraryPage, OnlyADoubleClickThatStartedOnARowLoadsAnInstrument)
{
    resizeEditor(1000, 730);
    // Twenty rows are more than fit into this small editor, so opening and closing rows really
    // changes how far the page can scroll.
    for (int index = 0; index < 20; ++index)
    {
        tone.id = tone.title = "tone" + std::to_string(index);
        install();
    }
    click("browseButton");

    // Close the list again. The first click of the double click then opens it and scrolls the page, so the second click
    // hits a row. This must not load an instrument.
    click("browseButton");
    doubleClick("browseButton");
    EXPECT_THAT(listLoaded(), IsEmpty());

    // Open the last row of the page. The first click of the double click closes it again, and the page becomes shorter.
    // The instrument must be loaded nevertheless.
    getViewport().setViewPosition(0, 10000);
    click(getTitleOf(*findAll<Row>().back()));
    // The opened row made the page longer, so the previous position is no longer the end. The
    // value 10000 is larger than needed, and the viewport limits it to the last possible position.
    getViewport().setViewPosition(0, 10000);
    doubleClick(getTitleOf(*findAll<Row>().back()));
    ASSERT_EQ(model.instruments.size(), 1u);
    EXPECT_EQ(model.instruments.at(0)->id.get(), "tone19");

    // Four quick clicks count as one double click, not as two, so the number of instruments goes
    // from 1 to 2. Three quick clicks on a button also add just one.
    clickQuickly(getTitleOf(*findAll<Row>().back()), 4);
    EXPECT_EQ(model.instruments.size(), 2u);
    clickQuickly(*findAll<juce::Button>("Sustain").back(), 3);
    EXPECT_EQ(model.instruments.size(), 3u);
}

TEST_F(LibraryPage, ADoubleClickLoadsAnInstrumentEvenRightAfterTheClickThatOpenedTheList)
{
    resizeEditor(1000, 730);
    install();
    // The first click opens the list and scrolls the page, so that the first row is under the pointer. The other two
    // clicks are a double click on this row.
    clickQuickly("browseButton", 3);
    EXPECT_EQ(model.instruments.size(), 1u);
}

TEST_F(LibraryPage, ManyArticulationsLoadAsSeveralInstrumentsAndDoNotChangeOthers)
{
    const auto earlier = load().instrument;
    earlier->midiChannel.set(16);
    // The instrument gets one note for each of its five articulations. These notes are compared
    // again after the loading, to show that new instruments leave them alone.
    earlier->setKeySwitchNotes(std::array{50, 51, 52, 53, 54}, 0);
    const auto switchesBefore = listChildren(*earlier);
    // Deselect the instrument, because the on-screen keyboard can move the key switches of the selected instrument.
    model.deselectEntry();

    describeArticulations(30);
    // Two articulations now share a title. They must be told apart by their ids, so the expected
    // text below still contains art25.
    tone.articulations[25].title = "Art 3";
    install();
    click("browseButton");
    doubleClick(getTitleOf(find<Row>()));

    // The 30 articulations are split into 24 and 6. With the earlier instrument this makes 3. The
    // new ones are at the indexes 0 and 1, so the earlier one, on channel 16, has moved to the
    // end.
    ASSERT_EQ(model.instruments.size(), 3u);
    EXPECT_EQ(model.instruments.at(0)->articulations.size(), 24u);
    EXPECT_EQ(listLoaded()[1], "art24 art25 art26 art27 art28 art29");
    EXPECT_EQ(listChildren(*earlier), switchesBefore);

    describeArticulations(10);
    // Each legato variant is an entry of its own, directly before its articulation. So 10
    // articulations give 12 entries, which still fit into one instrument.
    tone.articulations[2].hasLegatoVariant = tone.articulations[9].hasLegatoVariant = true;
    tone.id = "second";
    install();
    doubleClick(getTitleOf(*findAll<Row>().back()));
    EXPECT_EQ(listLoaded().at(2), "art0 art1 art2L__E__G art2 art3 art4 art5 art6 art7 art8 art9L__E__G art9");
}

TEST_F(LibraryPage, LoadingFailsForADamagedFileAndAsksForAMissingFile)
{
    install();
    openFirstRow();
    const auto path = library.tryGetMicPositionWithKey("testtone", "room")->filePath.get();
    const auto whole = test::readFile(path);
    // This text is valid JSON with the wrong content, while the text "damaged" below isn't JSON at
    // all. Both must end in the same report, and each message has to be closed before the next
    // step.
    test::writeFile(path, R"({"samplesKey": "none"})");
    doubleClick("Sustain");
    answer("Close");
    test::writeFile(path, "damaged");
    doubleClick(getTitleOf(find<Row>()));
    answer("Close");
    EXPECT_THAT(listReports(), ElementsAre("Load Error: Error while loading instrument.",
                                           "Load Error: Error while loading instrument."));

    // A missing file leads to a question instead of a report, because the user may be able to
    // bring the file back.
    std::filesystem::remove(path);
    doubleClick("Sustain");
    // Restore the file while the player is still asking for it, as if its drive had become available again.
    test::writeFile(path, whole);
    answer("Abort Loading");
    EXPECT_THAT(listLoaded(), IsEmpty());
}

TEST_F(LibraryPage, ButtonsAreSelectedByClickShiftCtrlAndLasso)
{
    install();
    openFirstRow();
    // No button was clicked before, so there is no start for a range and nothing gets selected.
    click("Legato", test::shift);
    EXPECT_THAT(listSelectedButtons(), IsEmpty());
    click("Staccato");
    EXPECT_EQ(library.selectedArticulationId.get(), "stac");
    // The range goes from the last clicked button to this one and includes both ends, so "Legato +
    // LEG" between them is selected too.
    click("Legato", test::shift);
    EXPECT_THAT(listSelectedButtons(), ElementsAre("Staccato", "Legato + LEG", "Legato"));
    // Ctrl toggles a single button: Staccato leaves the selection, and Soft to Loud joins it.
    click("Staccato", test::ctrl);
    click("Soft to Loud", test::ctrl);
    EXPECT_THAT(listSelectedButtons(), ElementsAre("Legato + LEG", "Legato", "Soft to Loud"));
    click("Legato + LEG");
    EXPECT_THAT(listSelectedButtons(), ElementsAre("Legato + LEG"));
    // The id is still the one from the click on "Soft to Loud". A click on the button of a legato
    // variant changes the selection of buttons, but not this id.
    EXPECT_EQ(library.selectedArticulationId.get(), "pm");

    auto& buttons = find<ArticulationButtons>();
    // The lasso is drawn from the lower right to the upper left, so its start may lie behind its
    // end. It replaces the previous selection.
    drag({buttons, 200, 30}, {buttons, 5, 5});
    EXPECT_THAT(listSelectedButtons(), ElementsAre("Sustain", "Staccato"));
}

TEST_F(LibraryPage, SelectedArticulationsOrAWholeRowCanBeDraggedToTheArticulationMap)
{
    describeArticulations(6);
    tone.articulations[1].hasLegatoVariant = true;
    install();
    openFirstRow();
    auto& buttons = find<ArticulationButtons>();
    // This lasso selects "Art 1" with its legato variant and "Art 2". Dragging one of the selected
    // buttons then takes all three along, and they become one instrument.
    drag({buttons, 200, 70}, {buttons, 5, 25});
    dragToMap("Art 2");
    EXPECT_THAT(listLoaded(), ElementsAre("art1L__E__G art1 art2"));

    // "Art 5" isn't part of the selection, so it is dragged alone.
    dragToMap("Art 5");
    dragToMap(getTitleOf(find<Row>()));
    EXPECT_THAT(listLoaded(),
                ElementsAre("art1L__E__G art1 art2", "art5", "art0 art1L__E__G art1 art2 art3 art4 art5"));
}

TEST_F(LibraryPage, InAWideEditorEveryArticulationCanBeClicked)
{
    resizeEditor(1920, 1000);
    describeArticulations(7);
    install();
    for (const auto* name : {"B", "C", "D"})
        list("testseries", name, name);
    openFirstRow();
    saveScreenshot("library-wide");
    for (const auto& articulation : tone.articulations)
    {
        // If a button were covered or outside the visible area, the click would miss it. The id
        // would then stay that of the previous button, and the check would fail.
        click(articulation.title.c_str());
        EXPECT_EQ(library.selectedArticulationId.get(), articulation.id);
    }
}

TEST_F(LibraryPage, UpdatingThePageKeepsOpenRowsAndTheScrollPosition)
{
    // Both series contain a collection with the same id, so an open list can't be found again by
    // the collection's id alone. The 30 rows also make the page long enough to scroll.
    for (int index = 0; index < 30; ++index)
        list("Upper", "Same id", "upper" + std::to_string(index));
    tone.seriesId = "Lower";
    tone.collectionId = "Same id";
    install();
    openFirstRow();
    getViewport().setViewPosition(0, 10000);
    click(findAll<Tile>().back()->browseButton);
    click(getTitleOf(*findAll<Row>().back()));
    const auto position = getViewport().getViewPosition();
    const auto upperRows = describeList(0);
    // At position 0, the last check would prove nothing, because a page that was created again
    // starts there anyway.
    ASSERT_GT(position.y, 1000);

    tone.id = "second";
    install();
    EXPECT_EQ(describeList(0), upperRows);
    EXPECT_EQ(describeList(1), "testtone(Articulations) second");
    EXPECT_EQ(getViewport().getViewPosition(), position);
}

TEST_F(LibraryPage, ALongListOpensAtItsBeginningAndScrollsWithThePage)
{
    resizeEditor(1000, 730);
    for (int index = 0; index < 120; ++index)
        list("S", "C", "Instrument " + std::to_string(index));
    click("browseButton");
    auto& first = find<Row>();
    // Rows exist even where they aren't visible, because the page scrolls and not the list.
    EXPECT_EQ(findAll<Row>().size(), 120u);
    EXPECT_TRUE(getViewport().getScreenBounds().contains(first.getScreenBounds()));
    saveScreenshot("library-small");

    const int before = getViewport().getViewPositionY();
    turnWheel(getTitleOf(first), -1);
    EXPECT_GT(getViewport().getViewPositionY(), before);

    // Wait until nothing is repainted any more. At first, the scroll bar is still fading out.
    moveAway();
    const auto isAtRest = [&]
    {
        // Each attempt counts the repaints during 300 ms. A component that keeps repainting itself
        // would never give a count of 0, so waitUntil() would fail.
        const test::RepaintCounter repaints(find<QvLibraryView>().content);
        runFor(300ms);
        return repaints.count == 0;
    };
    EXPECT_TRUE(waitUntil(isAtRest));
}

TEST_F(LibraryPage, RowsDoNotMoveAfterAListHasOpened)
{
    install();
    // The synchronous notification opens the list within this call. So the position is read before
    // any pending message is handled, and a later layout that moves the rows would be noticed.
    find<juce::Button>("browseButton").setToggleState(true, juce::sendNotificationSync);
    const auto place = find<Row>().getScreenPosition();
    settle();
    EXPECT_EQ(find<Row>().getScreenPosition(), place);
}

TEST_F(LibraryPage, TheBrowseButtonOfAnotherTileMovesTheListAndTheFirstOneClosesIt)
{
    list("S", "A", "a");
    list("S", "B", "b");
    settle();
    const auto tiles = findAll<Tile>();
    click(tiles[0]->browseButton);
    click(tiles[1]->browseButton);
    EXPECT_EQ(describeList(), "b");
    // The list now belongs to the second tile. Even so, this click closes it and doesn't move it
    // back to the first tile.
    click(tiles[0]->browseButton);
    EXPECT_FALSE(isShowing<List>());
}

TEST_F(LibraryPage, TheKeyboardDoesNotShowARemovedInstrument)
{
    const auto only = load().instrument;
    settle();
    EXPECT_TRUE(isShowing<QvKeyboardScrollBar>());
    model.removeInstrument(only);
    // There is no settle() after the removal, so the keyboard must let go of the instrument
    // immediately.
    EXPECT_FALSE(isShowing<QvKeyboardScrollBar>());
}

TEST_F(LibraryPage, AReadOnlyProcessCanLoadInstrumentsButNotChangeTheLibrary)
{
    install();
    // The order matters: true comes last, so the library is still read-only in the steps after the
    // loop.
    for (const bool isReadonly : {false, true})
    {
        library.readonly.set(isReadonly);
        for (const auto* name : {"ImportButton", "optionsButton"})
        {
            EXPECT_EQ(find<juce::Button>(name).isEnabled(), !isReadonly) << name;
            EXPECT_EQ(find<juce::Button>(name).getTooltip().startsWith("You already opened"), isReadonly) << name;
        }
    }
    click("browseButton");
    click(getChipOf(find<Row>(), 0));
    EXPECT_FALSE(isMenuOpen());
    doubleClick("Sustain");
    EXPECT_THAT(listLoaded(), ElementsAre("sus"));
}

} // namespace
} // namespace Sampler
