#include "testing/EditorRig.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"
#include "testing/BackgroundNotes.h"

#include <gmock/gmock.h>

namespace test
{
namespace
{

struct EditorTest : testing::Test, EditorRig
{
};

TEST_F(EditorTest, OpensAndClosesWhileNotesPlay)
{
    load();
    {
        const BackgroundNotes notes(model);
        for (int time = 0; time < 3; ++time)
        {
            openEditor();
            tick();
        }
        resizeEditor(1000, 730);
        saveScreenshot("editor");
        closeEditor();
    }
    EXPECT_EQ(listHeard(play()[0]), "sus");
}

TEST_F(EditorTest, KeepsItsMenusAndFontsWhenAnotherCloses)
{
    EditorRig({.standalone = true}).tick();

    juce::PopupMenu menu;
    menu.addItem(1, "Item");
    menu.showMenuAsync(juce::PopupMenu::Options().withTargetComponent(getEditor()));
    EXPECT_NE(dynamic_cast<Sampler::QvLookAndFeel*>(&getDialog().getLookAndFeel()), nullptr);
    EXPECT_EQ(juce::Font(12.0f).getTypefacePtr()->getName(), "Hind");
    chooseMenuItem("Item");
}

} // namespace
} // namespace test
