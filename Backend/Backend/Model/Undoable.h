// The base class for models whose changes the user can undo.

#pragma once

#include <functional>
#include <string>

namespace juce
{
class UndoManager;
}

namespace Sampler
{

/// Message thread only. The undo manager must outlive this object.
class Undoable
{
public:
    /// Makes or reverts a change. Returns true on success.
    using Action = std::function<bool()>;

    explicit Undoable(juce::UndoManager& instanceUndoManager) : undoManager(instanceUndoManager) {}

    juce::UndoManager& getUndoManager() const { return undoManager; }

    /// Runs `doAction` and returns its result. If the result is true, the user can undo the change, which runs
    /// `undoAction`.
    bool perform(Action doAction, Action undoAction);

    /// Like the function above, but begins a new transaction first. The user undoes all changes of a transaction in one
    /// step.
    bool perform(Action doAction, Action undoAction, const std::string& transactionName);

protected:
    ~Undoable() = default;

    /// Sets a property in a way that the user can undo. Returns false if the property already has this value. If the
    /// property no longer exists when the user clicks undo or redo, nothing changes.
    template <typename PropertyType>
    bool performSet(PropertyType& property, const typename PropertyType::Value& value)
    {
        const auto setTo = [&property](const typename PropertyType::Value& target)
        {
            return [&property, alive = property.getLivenessToken(), target]
            {
                if (alive.expired())
                    return false;
                property.set(target);
                return true;
            };
        };
        return !property.equals(value) && perform(setTo(value), setTo(property.get()));
    }

private:
    juce::UndoManager& undoManager;
};

} // namespace Sampler
