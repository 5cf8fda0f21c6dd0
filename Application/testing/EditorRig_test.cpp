/*
 * Tests the complete editor together with its rig: opening and closing during playback, several
 * instances at once, and scaling.
 */
#include "testing/EditorRig.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"
#include "testing/BackgroundNotes.h"

#include <gmock/gmock.h>
#include <juce_audio_processors/juce_audio_processors.h>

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
        // From the second round on, openEditor() also closes the previous editor while the notes
        // are playing.
        for (int time = 0; time < 3; ++time)
        {
            openEditor();
            tick();
        }
        resizeEditor(1000, 730);
        saveScreenshot("editor");
        closeEditor();
    }
    // The notes' thread has ended with the scope above, so play() can render with the same model.
    EXPECT_EQ(listHeard(play()[0]), "sus");
}

TEST_F(EditorTest, KeepsItsMenusAndFontsWhenAnotherCloses)
{
    // This second rig is a temporary, so its editor is opened, refreshed and destroyed within this
    // line, while the fixture's editor stays open.
    EditorRig({.standalone = true}).tick();

    juce::PopupMenu menu;
    menu.addItem(1, "Item");
    menu.showMenuAsync(juce::PopupMenu::Options().withTargetComponent(getEditor()));
    EXPECT_NE(dynamic_cast<Sampler::QvLookAndFeel*>(&getDialog().getLookAndFeel()), nullptr);
    EXPECT_EQ(juce::Font(12.0f).getTypefacePtr()->getName(), "Hind");
    chooseMenuItem("Item");
}

TEST_F(EditorTest, FitsTheScreenAtAnyScaleAndKeepsTheSizeThatTheUserGaveIt)
{
    auto& editor = dynamic_cast<juce::AudioProcessorEditor&>(getEditor());
    const auto screen = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay()->userArea.withZeroOrigin();
    for (const float scale : {1.0f, 1.5f, 4.0f})
    {
        editor.setScaleFactor(scale);
        // getBoundsInParent() includes the scale, but getWidth() and getHeight() don't. So the
        // size on the screen and the editor's own size are checked separately.
        EXPECT_TRUE(screen.contains(editor.getBoundsInParent().withZeroOrigin())) << scale;
        EXPECT_GE(editor.getWidth(), 1000);
        EXPECT_GE(editor.getHeight(), 730);
    }
    editor.setSize(1100, 800);
    editor.setScaleFactor(4.0f);
    EXPECT_EQ(editor.getWidth(), 1100);
}

} // namespace
} // namespace test
