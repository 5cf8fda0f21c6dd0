#include "Backend/Model/Undoable.h"

#include <juce_data_structures/juce_data_structures.h>

namespace Sampler
{
namespace
{

class FunctionalUndoableAction : public juce::UndoableAction
{
public:
    FunctionalUndoableAction(Undoable::Action forwards, Undoable::Action backwards)
        : doAction(std::move(forwards)), undoAction(std::move(backwards))
    {
    }

    bool perform() override { return doAction(); }
    bool undo() override { return undoAction(); }

private:
    const Undoable::Action doAction;
    const Undoable::Action undoAction;
};

} // namespace

bool Undoable::perform(Action doAction, Action undoAction)
{
    return undoManager.perform(new FunctionalUndoableAction(std::move(doAction), std::move(undoAction)));
}

bool Undoable::perform(Action doAction, Action undoAction, const std::string& transactionName)
{
    undoManager.beginNewTransaction(juce::String::fromUTF8(transactionName.c_str()));
    return perform(std::move(doAction), std::move(undoAction));
}

} // namespace Sampler
