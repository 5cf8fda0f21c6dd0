/*
 * Drives the search page as a user would, by typing, clicking and dragging, and then checks which
 * cards are shown, which articulations were loaded and which errors were reported. Tests that need
 * a special instrument change `tone` before they call install(). The cards of a search are read
 * from the result tree, while loads and reports come from the rig that the fixture inherits. The
 * last test needs no page and calls the picture decoder directly.
 */
#include "QvBackend/Library/DBConnection.h"
#include "QvFrontend/Library/testing/LibraryPageRig.h"
#include "QvFrontend/Search/QvSearchView.h"
#include "QvFrontend/Search/QvSearchViewArticulationSubItem.h"
#include "QvFrontend/Search/QvSearchViewInstrumentSubItem.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::ElementsAre;
using testing::IsEmpty;

struct SearchPage : testing::Test, test::LibraryPageRig
{
    /// Types the text into the search field, and returns the titles of the instruments that were found.
    std::vector<std::string> search(const juce::String& text)
    {
        click("Search");
        enterText(text);
        // Reads the direct children of the tree's root, so the articulation rows inside opened
        // cards aren't counted. The cast to a reference throws if a child isn't an instrument
        // card, which makes the test fail.
        const auto& results = find<QvSearchView>().results;
        std::vector<std::string> titles;
        for (int index = 0; index < results.getNumSubItems(); ++index)
            titles.push_back(
                dynamic_cast<QvSearchViewInstrumentSubItem&>(*results.getSubItem(index)).title.toStdString());
        return titles;
    }

    // The point lies 25 pixels below the top, which is the middle of the first card's 50 pixel
    // body, provided that the list is scrolled to the top.
    test::Spot getFirstCard() { return {find<QvSearchView>().resultTree, 150, 25}; }
};

TEST_F(SearchPage, EachSearchReplacesTheResultsAndAcceptsAnyText)
{
    install();
    for (const auto* text : {"", "\"", "(", "oboe"})
    {
        // Fill the list before each text. Otherwise, an empty result wouldn't prove that the new
        // search has removed the old cards.
        EXPECT_THAT(search("tes"), ElementsAre("Test Tone"));
        EXPECT_THAT(search(text), IsEmpty()) << text;
    }
    EXPECT_THAT(listReports(), IsEmpty());
}

TEST_F(SearchPage, ASearchWithoutResultsSaysSo)
{
    install();
    // The message depends on the text: without one, the page asks for a name, and with one, it
    // repeats the text in quotes.
    for (const auto& [text, message] :
         {std::pair{"", "Type a name into the search box."}, {"oboe", "Nothing was found for \"oboe\"."}})
    {
        search(text);
        EXPECT_TRUE(isShowing(message)) << message;
        saveScreenshot("search-empty");
        search("tes");
        EXPECT_FALSE(isShowing("NoResults"));
    }
}

TEST_F(SearchPage, ALongSearchTextDoesNotCoverTheMagnifierIcon)
{
    const auto readMagnifier = [this]
    {
        std::vector<juce::Colour> pixels;
        // Samples 14 neighbouring pixels in one line across the icon. Text drawn over it would
        // change at least some of them.
        for (int x = 5; x < 19; ++x)
            pixels.push_back(getPixel({find("Search"), x, 10}));
        return pixels;
    };
    const auto before = readMagnifier();
    search("contrabassoon, contrabass clarinet and contrabass trombone");
    EXPECT_EQ(readMagnifier(), before);
}

TEST_F(SearchPage, ACardListsItsArticulationsInTwoColumnsAndLoadsThemOnADoubleClick)
{
    describeArticulations(5);
    // Gives the last articulation the same title as the second one, so that the test can tell
    // whether buttons load by id or by title.
    tone.articulations[4].title = "Art 1";
    tone.values = {{"offlineFallback.instrument.collection.collectionCity", "City"},
                   {"offlineFallback.instrument.collection.collectionStudio", "Studio"}};
    install();
    search("tes");
    click(getFirstCard());

    auto& row = find<QvSearchViewArticulationSubItemComponent>();
    // Five titles give 5 / 2 * 20 + 50 = 90, because the integer division rounds down to 2.
    EXPECT_EQ(row.getHeight(), 90);
    std::vector<std::pair<bool, int>> places;
    // Records for each button whether it is in the left column, which starts at x = 145, and its
    // height in the row.
    for (const auto* button : row.getChildren())
        places.emplace_back(button->getX() == 145, button->getY());
    // The left column is filled first and takes the odd button: three on the left, two on the
    // right, 20 pixels apart.
    EXPECT_EQ(places, (decltype(places){{true, 10}, {true, 30}, {true, 50}, {false, 10}, {false, 30}}));

    click("Art 3");
    EXPECT_EQ(library.selectedArticulationId.get(), "art3");
    saveScreenshot("search");
    // Finds both buttons with this title. They must load "art1" and "art4", each its own
    // articulation.
    for (auto* button : findAll<juce::Button>("Art 1"))
        doubleClick(*button);
    // A double click on the card instead loads the whole instrument, which is the third entry in
    // the list below.
    doubleClick(getFirstCard());
    EXPECT_THAT(listLoaded(), ElementsAre("art1", "art4", "art0 art1 art2 art3 art4"));
    // The card was already open, and the first click of the double click closes it, so this checks
    // that it is opened again.
    EXPECT_TRUE(isShowing("Art 1"));
}

TEST_F(SearchPage, ADoubleClickLoadsTheCardOnWhichItBegan)
{
    for (int index = 0; index < 20; ++index)
    {
        tone.id = tone.title = "tone" + std::to_string(index);
        install();
    }
    search("tone");
    auto& tree = find<QvSearchView>().resultTree;
    // Takes a card from the end of the list, because closing it there makes the view scroll back
    // and shifts the cards.
    auto* card = tree.getItemOnRow(19);
    card->setOpen(true);
    settle();
    // The position is far beyond the end, and the viewport limits it to the last possible one.
    tree.getViewport()->setViewPosition(0, 10000);
    // The first click closes the card. This makes the list shorter, so that another card moves under the pointer.
    clickQuickly({tree, 150, card->getItemPosition(true).getY() + 25}, 3);
    // Three quick clicks must cause one load, not one for the second click and another for the
    // third.
    EXPECT_THAT(listLoaded(), testing::SizeIs(1));

    // Make sure that the list is still scrolled. Otherwise, the check after the next search would
    // prove nothing.
    EXPECT_GT(tree.getViewport()->getViewPositionY(), 0);
    search("tone");
    EXPECT_EQ(tree.getViewport()->getViewPositionY(), 0);
}

TEST_F(SearchPage, ACardAndItsButtonsCanBeDraggedOntoTheArticulationMap)
{
    install();
    search("tes");
    dragToMap(getFirstCard());
    click("Sustain");
    // Ctrl adds the second button to the selection, so dragging one of the two carries both: "sus
    // leg".
    click("Legato", test::ctrl);
    dragToMap("Sustain");
    EXPECT_THAT(listLoaded(), ElementsAre("sus stac pm legL__E__G leg", "sus leg"));
}

TEST_F(SearchPage, AResultDoesNothingIfItsInstrumentWasRemoved)
{
    install();
    search("tes");
    click(getFirstCard());
    {
        // Removes the instrument through a second editor, so the first one keeps showing its old
        // search result. The block closes the second editor before the test goes on.
        test::EditorRig other;
        other.click("optionsButton");
        other.answer("Remove From Library");
    }

    doubleClick(getFirstCard());
    doubleClick("Sustain");
    // Tries a drag from the card and from an articulation button. Moving the pressed mouse must
    // not start one.
    for (const auto& spot : {getFirstCard(), test::Spot("Sustain")})
    {
        press(spot);
        moveBy(20, 0);
        EXPECT_FALSE(find<juce::DragAndDropContainer>().isDragAndDropActive());
        release();
    }
    EXPECT_THAT(listLoaded(), IsEmpty());
    EXPECT_THAT(listReports(), IsEmpty());
}

TEST_F(SearchPage, AClickReadsNoFilesAndADoubleClickContinuesWhenMissingFilesAreFound)
{
    install();
    // Moves the samples away before the first click, so that a click that needed them couldn't
    // pass unnoticed.
    std::filesystem::rename(drive, folder / "moved");
    search("tes");
    click(getFirstCard());
    click("Staccato");
    EXPECT_EQ(library.selectedArticulationId.get(), "stac");

    doubleClick("Staccato");
    answer("Abort Loading");
    // Aborting must leave nothing behind, and the next double click must ask again.
    EXPECT_THAT(listLoaded(), IsEmpty());
    doubleClick("Staccato");
    answer("Relocate...");
    chooseFile(juce::File(folder / "moved"));
    // Loading continues in the background after the folder has been chosen, so wait for the
    // instrument before checking the list.
    EXPECT_TRUE(waitUntil([&] { return !model.instruments.empty(); }));
    EXPECT_THAT(listLoaded(), ElementsAre("stac"));
    EXPECT_THAT(listReports(), IsEmpty());
}

TEST_F(SearchPage, AnInvalidInstrumentIsNotLoaded)
{
    install();
    // Damage the file only after install(). The search still finds the instrument, and the error
    // appears when it is loaded.
    test::writeFile(library.tryGetMicPositionWithKey("testtone", "room")->filePath.get(), R"({"samplesKey": "-"})");
    search("tes");
    doubleClick(getFirstCard());
    answer("Close");
    doubleClick("Sustain");
    answer("Close");

    // There is one report for the card and one for the articulation button.
    EXPECT_THAT(listReports(), ElementsAre("Load Error: Error while loading instrument.",
                                           "Load Error: Error while loading instrument."));
    EXPECT_THAT(listLoaded(), IsEmpty());
}

TEST_F(SearchPage, AnInvalidResultIsReportedAndEndsTheList)
{
    install();
    // The results are sorted by relevance. This entry contains many other words besides the search word, so it comes
    // last.
    QvIndexEntry broken{"test " + juce::String::repeatedString("word ", 100).toStdString(), "a", "b", "c"};
    // Sets just the title here. The card's constructor also reads values such as the city, and
    // throws if one is missing.
    broken.resultData.setValue("Title", "Broken");
    QvIndexDBConnection::instance().insertRow(broken, false);

    // The card that was added before the error stays in the list.
    EXPECT_THAT(search("test"), ElementsAre("Test Tone"));
    EXPECT_THAT(listReports(), ElementsAre("Search Error: Search failed"));
}

TEST(SearchOnlineResults, ACardTakesOnlyPngAndJpegPictures)
{
    const juce::ScopedJuceInitialiser_GUI initialiser;
    juce::MemoryOutputStream png;
    juce::PNGImageFormat().writeImageToStream(juce::Image(juce::Image::RGB, 3, 2, true), png);
    // Uses a real picture, 3 pixels wide, so that the width below proves that it was decoded.
    const auto data = ";base64," + juce::Base64::toBase64(png.getData(), png.getDataSize());

    EXPECT_EQ(QvSearchOnlineResultData::getImageFromBase64String("data:image/png" + data).getWidth(), 3);
    // The first text has valid data but the wrong type, and the second has the right type but a
    // character that isn't Base64.
    for (const auto& uri : {"data:image/gif" + data, "data:image/png" + data + "!", juce::String()})
        EXPECT_TRUE(QvSearchOnlineResultData::getImageFromBase64String(uri).isNull()) << uri;
}

} // namespace
} // namespace Sampler
