/*
 * Sends drags, double clicks and menu choices to a widget whose ModelValue reads and writes the
 * fixture's own note, so the tests can check that note directly.
 */
#include "QvFrontend/Options/NoteEdit/QvDraggableNoteEdit.h"

#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

struct NoteEdit : testing::Test, test::Screen
{
    NoteEdit()
    {
        value.getter = [this] { return note; };
        value.setter = [this](unsigned int written) { note = written; };
        edit.setBounds(100, 100, 60, 20);
        page.addAndMakeVisible(edit);
        show(page, 300, 300);
    }

    unsigned int note = 60;
    ModelValue<unsigned int> value{ProcessorOwner(nullptr)};
    juce::Component page;
    QvDraggableNoteEdit edit;
};

TEST_F(NoteEdit, DraggingChangesTheNoteEveryTenPixelsWithinTheMidiRange)
{
    edit.setValue(&value);
    // Only whole steps of ten pixels count: 35 pixels raise 60 to 63, and 15 pixels lower 139 to
    // 138. A note above 127 can go down but not up.
    for (const auto& [before, upwards, after] :
         {std::tuple{126u, 35, 127u}, {139u, 35, 139u}, {139u, -15, 138u}, {1u, -35, 0u}, {60u, 35, 63u}})
    {
        note = before;
        dragBy(edit, 0, -upwards);
        EXPECT_EQ(note, after) << before << " by " << upwards;
    }
    // The last case leaves note 63, three semitones above C3, which is 60.
    EXPECT_THAT(test::getTextsIn(edit), testing::ElementsAre("D#3"));
}

TEST_F(NoteEdit, TheMenuContainsAllNamedNotesAndDisablesTheCurrentOne)
{
    edit.setValue(&value);
    doubleClick(edit);
    const auto items = getMenuItems();
    ASSERT_EQ(items.size(), 140u);
    EXPECT_EQ(items[60], (test::MenuItem{"C3", false}));
    chooseMenuItem("G9");
    EXPECT_EQ(note, 139u);
}

TEST_F(NoteEdit, WithoutAValueItIgnoresTheMouse)
{
    dragBy(edit, 0, -35);
    dragBy(edit, 0, 35);
    doubleClick(edit);
    EXPECT_FALSE(isMenuOpen());
}

} // namespace
} // namespace Sampler
