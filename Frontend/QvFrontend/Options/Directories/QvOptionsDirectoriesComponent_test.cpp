/*
 * Drives the directory list through clicks, typing and file choices on a test screen, and checks
 * the stored paths, the height and the notifications. The fixture puts the list on a page and
 * counts its changes. The heights in the tests follow from 30 pixels for the empty list plus 30
 * for each directory, so two directories give 90.
 */
#include "QvFrontend/Options/Directories/QvOptionsDirectoriesComponent.h"

#include "QvFrontend/Toolkit/testing/ChangeCounter.h"
#include "QvFrontend/Toolkit/testing/Screen.h"
#include "support/Files.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::ElementsAre;

struct Directories : testing::Test, test::Screen
{
    Directories()
    {
        list->setSize(295, 200);
        list->addListener(&changes);
        page.addAndMakeVisible(*list);
        show(page, 600, 400);
    }

    void add(std::initializer_list<const char*> paths)
    {
        for (const auto* path : paths)
            list->addDirectory(path, false);
    }

    std::size_t countDeleteButtons() const { return findAll<juce::Button>("Delete").size(); }

    juce::Component page;
    test::ChangeCounter changes;
    // Held in an optional so that a test can destroy the widget while its dialog is still open.
    std::optional<QvOptionsDirectoriesComponent> list{std::in_place};
};

TEST_F(Directories, TypedAndChosenFoldersAreAddedOnlyWhenOkIsClicked)
{
    click(" + Add new Directory");
    answer("Cancel");
    EXPECT_EQ(list->getHeight(), 30);

    click(" + Add new Directory");
    click("Directory To Add Label");
    type("/typed");
    click("OK");
    // A single directory gets no Delete button, because the last one has to stay.
    EXPECT_EQ(countDeleteButtons(), 0u);

    const test::TempDir folder;
    const juce::File chosen(folder / "chosen");
    chosen.createDirectory();
    click(" + Add new Directory");
    answer("...");
    chooseFile(chosen);
    answer("OK");
    EXPECT_EQ(list->getAllDirectories(), juce::StringArray("/typed", chosen.getFullPathName()));
    EXPECT_EQ(list->getHeight(), 90);
    EXPECT_EQ(countDeleteButtons(), 2u);
    EXPECT_EQ(changes.count, 2);
    EXPECT_FALSE(isShowing("OK"));
}

TEST_F(Directories, TheLastRemainingDirectoryCannotBeDeleted)
{
    // The second /a is dropped as a duplicate, but /A stays because the comparison is
    // case-sensitive. The list is then /a, /A, /c.
    add({"/a", "/A", "/a", "/c"});
    click("Delete/A");
    answer("Cancel");
    click("Delete/a");
    EXPECT_THAT(test::getTextsIn(find("moveToDirectoryComboBox")), ElementsAre("/A"));
    click(find<juce::ToggleButton>());
    EXPECT_FALSE(find("moveToDirectoryComboBox").isEnabled());
    answer("OK");
    click("Delete/c");
    answer("OK");

    EXPECT_EQ(list->getAllDirectories(), juce::StringArray("/A"));
    EXPECT_EQ(list->getHeight(), 60);
    EXPECT_EQ(countDeleteButtons(), 0u);
    // The two confirmed deletions count. The cancelled one doesn't, and add() passes false for
    // notify.
    EXPECT_EQ(changes.count, 2);
}

TEST_F(Directories, TheDialogClosesWhenARowOrTheWidgetIsRemoved)
{
    add({"/a", "/b", "/c"});
    click("Delete/b");
    // Removing /a moves /b from index 1 to 0, so a dialog that still held the old index would
    // point at /c.
    list->removeDirectory("/a");
    settle();
    EXPECT_FALSE(isShowing("OK"));

    click("Delete/b");
    list.reset();
    settle();
    EXPECT_EQ(juce::Component::getCurrentlyModalComponent(), nullptr);
}

TEST_F(Directories, ALongPathShowsItsBeginningAndItsLastFolder)
{
    add({"/media/composer/second disk/sample libraries/orchestra/Strings",
         R"(D:\composer\second disk\sample libraries\orchestra\Brass)"});
    const auto labels = findAll<juce::Label>();
    EXPECT_TRUE(labels.at(0)->getText().matchesWildcard("/media/* ... /Strings", false));
    EXPECT_TRUE(labels.at(1)->getText().matchesWildcard(R"(D:\comp* ... \Brass)", false));
    EXPECT_FALSE(labels.at(0)->getText().contains("second"));
}

} // namespace
} // namespace Sampler
