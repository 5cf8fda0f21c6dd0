#include "QvFrontend/Keyboard/QvMidiKeyboardComponent.h"

#include "QvFrontend/Keyboard/KeyGeometry.h"
#include "QvFrontend/Keyboard/KeyboardPlacement.h"
#include "QvFrontend/Keyboard/QvKeyboardComponent.h"
#include "QvFrontend/Keyboard/QvKeyboardScrollBar.h"
#include "QvFrontend/Toolkit/testing/Screen.h"
#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::ElementsAre;

TEST(KeyboardPlacement, TheKeyboardHasAFixedWidthUnlessThePageIsNarrower)
{
    for (const auto& [pageWidth, x, width] :
         {std::tuple{733, 9, 733}, {1190, 9, 1190}, {1191, 10, 1190}, {1400, 219, 1190}, {1900, 276, 1190}})
        EXPECT_EQ(getKeyboardBounds(pageWidth, 700), juce::Rectangle(x, 577, width, 117)) << pageWidth;
}

TEST(KeyGeometry, KeysLieOnWholePixelsEvenBelowNoteZero)
{
    for (const auto& [note, start, end] :
         {std::tuple(0, 0, 15), {1, 11, 20}, {12, 105, 120}, {127, 1110, 1125}, {-1, -15, 0}, {-11, -94, -85}})
    {
        const auto span = KeyGeometry::getSpan(note, 15.0f, 0.6f);
        EXPECT_EQ(span.getStart(), start) << note;
        EXPECT_EQ(span.getEnd(), end) << note;
    }
}

TEST(RangeBarLayout, ArrowsAreCentredAndMakeRoomForEachOther)
{
    const struct
    {
        juce::Range<float> keySwitches;
        int transposition, playableX, ksX;
    } cases[]{
        {{100, 160}, 0, 338, 118}, {{245, 305}, 0, 338, 263}, {{310, 370}, 0, 328, 348}, {{310, 370}, -1, 348, 328}};
    for (const auto& [keySwitches, transposition, playableX, ksX] : cases)
    {
        const RangeBarLayout layout({300, 600}, {300, 400}, keySwitches, transposition, 31);
        EXPECT_EQ(layout.playableArrows.getLeft().toString(), juce::String(playableX) + " 2 12 10");
        EXPECT_EQ(layout.ksArrows.getRight().toString(), juce::String(ksX + 12) + " 2 12 10");
    }
}

struct KeyboardPanel : testing::Test, test::Screen
{
    KeyboardPanel()
    {
        panel.initializeKeyboardComponent(state);
        show(panel, 1200, 117);
    }

    test::Spot onKey(int note, int y = 60)
    {
        return {*panel.keys, juce::roundToInt(panel.keys->getRectangleForKey(note).getCentreX()), y};
    }

    /// Returns the notes that were played since the last call, for example "1:60:127" for a note-on and "1:60 off" for
    /// a note-off. The numbers are the channel, the note and the velocity.
    std::vector<std::string> takeNotes()
    {
        juce::MidiBuffer block;
        state.processNextMidiBuffer(block, 0, 512, true);
        std::vector<std::string> notes;
        for (const auto event : block)
        {
            const auto message = event.getMessage();
            notes.push_back(std::to_string(message.getChannel()) + ":" + std::to_string(message.getNoteNumber()) +
                            (message.isNoteOn() ? ":" + std::to_string(message.getVelocity()) : " off"));
        }
        return notes;
    }

    SamplerMidiKeyboardState state;
    QvMidiKeyboardComponent panel;
};

TEST_F(KeyboardPanel, TheVelocityDependsOnWhereTheMouseHitsAKey)
{
    panel.keys->setMidiChannel(3);
    drag(onKey(60), onKey(62));
    EXPECT_THAT(takeNotes(), ElementsAre("3:60:89", "3:60 off", "3:62:89", "3:62 off"));

    click(onKey(61, 27));
    click(onKey(61, 60));
    click(onKey(61, 0));
    EXPECT_THAT(takeNotes(), ElementsAre("3:61:64", "3:61 off", "3:62:89", "3:62 off", "3:61:1", "3:61 off"));
}

TEST_F(KeyboardPanel, AHeldNoteEndsIfItsMidiChannelChanges)
{
    holdKey('a');
    panel.keys->setMidiChannel(0);
    EXPECT_THAT(takeNotes(), ElementsAre("1:72:127"));
    panel.keys->setMidiChannel(5);
    releaseKey('a');
    EXPECT_THAT(takeNotes(), ElementsAre("1:72 off"));
}

TEST_F(KeyboardPanel, ComputerKeysPlayTheSameNotesWithEveryKeyboardLayout)
{
    // The X11 codes of the keys that type "awsedftgyhujkolp;" on an American keyboard.
    const int places[]{38, 25, 39, 26, 40, 41, 28, 42, 29, 43, 30, 44, 45, 32, 46, 33, 47};
    for (const auto* layout : {"fr", "de", "ru", "gr(nodeadkeys)", "us"})
    {
        SCOPED_TRACE(layout);
        test::display::setKeyAt(places[0], true);
        test::display::setKeyboardLayout(layout);
        test::display::setKeyAt(places[0], false);
        settle();
        EXPECT_THAT(takeNotes(), ElementsAre("1:72:127", "1:72 off"));

        for (int note = 72; const int place : places)
        {
            test::display::setKeyAt(place, true);
            test::display::setKeyAt(place, false);
            settle();
            const auto name = "1:" + std::to_string(note++);
            EXPECT_THAT(takeNotes(), ElementsAre(name + ":127", name + " off"));
        }
    }
}

TEST_F(KeyboardPanel, ANarrowPanelScrollsTheKeysAndTheRangeBarByOctaves)
{
    panel.keys->setNotePlayable(60, true);
    EXPECT_FALSE(isShowing("ScrollKeyboardRight"));

    show(panel, 1000, 117);
    click("ScrollKeyboardRight");
    EXPECT_EQ(panel.keys->getKeyStartPosition(12), 0);
    EXPECT_EQ(panel.rangeBar->getLayout().playableArea.getX(), panel.keys->getKeyStartPosition(60));
    click("ScrollKeyboardRight");
    EXPECT_NEAR(panel.keys->getTotalKeyboardWidth(), panel.keys->getWidth(), 15);
    turnWheel(onKey(60), 3);
    EXPECT_NEAR(panel.keys->getTotalKeyboardWidth(), panel.keys->getWidth(), 15);

    show(panel, 1200, 117);
    EXPECT_EQ(panel.keys->getKeyStartPosition(0), 0);
    EXPECT_EQ(panel.rangeBar->getLayout().playableArea.getX(), panel.keys->getKeyStartPosition(60));
}

TEST_F(KeyboardPanel, AWheelReachesItsEndBeforeThePointerReachesTheWindowsEdge)
{
    panel.modWheel.setValue(127);
    for (auto* wheel : {&panel.modWheel, &panel.pitchWheel})
    {
        press(*wheel);
        moveTo({panel, wheel->getBounds().getCentreX(), panel.getHeight() - 1});
        EXPECT_EQ(wheel->getValue(), 0);
        release();
    }
}

TEST_F(KeyboardPanel, DraggingTheRangeBarHighlightsTheAffectedKeys)
{
    for (int note = 10; note <= 40; ++note)
        panel.keys->setNotePlayable(note, true);
    panel.rangeBar->setUnstretchedRange({10, 40});
    const auto layout = panel.rangeBar->getLayout();
    const auto area = layout.playableArea.toNearestInt();

    const std::tuple<juce::Point<int>, int, KeySet> cases[]{
        {{area.getX() + 20, 12}, -26, makeKeyRange(7, 9)},
        {{area.getX(), 12}, 26, makeKeyRange(10, 12)},
        {{area.getRight(), 12}, 20, makeKeyRange(41, 42)},
        {layout.playableArrows.both.getCentre(), -150, makeKeyRange(0, 30)},
        {{area.getX() + 40, 12}, 50, {}}};
    for (const auto& [from, distance, marked] : cases)
    {
        press({*panel.rangeBar, from});
        moveBy(distance, 0);
        EXPECT_EQ(panel.keys->getHighlightedKeys(), marked) << distance;
        release();
        EXPECT_TRUE(panel.keys->getHighlightedKeys().none());
    }
}

} // namespace
} // namespace Sampler
