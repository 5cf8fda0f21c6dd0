#include "Backend/Model/Undoable.h"

#include "Backend/Model/Property.h"

#include <gtest/gtest.h>
#include <juce_data_structures/juce_data_structures.h>

using namespace Sampler;

namespace
{

struct Tuning : Undoable
{
    using Undoable::Undoable;
    bool doSetHertz(double value) { return performSet(hertz, value); }

    Property<double> hertz{440};
};

} // namespace

TEST(Undoable, OnlyChangesAreRecordedAndUndoIsSafeAfterTheModelIsDestroyed)
{
    const juce::ScopedJuceInitialiser_GUI juce;
    juce::UndoManager undoManager;
    auto tuning = std::make_unique<Tuning>(undoManager);
    EXPECT_FALSE(tuning->doSetHertz(440));
    EXPECT_FALSE(undoManager.canUndo());

    EXPECT_TRUE(tuning->doSetHertz(442));
    undoManager.undo();
    EXPECT_EQ(tuning->hertz.get(), 440);
    undoManager.redo();
    EXPECT_EQ(tuning->hertz.get(), 442);

    tuning.reset();
    undoManager.undo();
    EXPECT_FALSE(undoManager.canRedo());
}
