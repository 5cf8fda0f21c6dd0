// Changes that are recorded with the instance's undo manager.

#pragma once

#include <functional>
#include <string>

namespace juce
{
class UndoManager;
}

namespace Sampler
{

/// Message thread only. The undo manager outlives every Undoable of its instance.
class Undoable
{
public:
    /// Answers whether it applied, or reverted, the change.
    using Action = std::function<bool()>;

    explicit Undoable(juce::UndoManager& instanceUndoManager) : undoManager(instanceUndoManager) {}

    juce::UndoManager& getUndoManager() const { return undoManager; }

    /// Runs `doAction` at once, and records the pair only when it answers true.
    bool perform(Action doAction, Action undoAction);

    /// The same in a new transaction.
    bool perform(Action doAction, Action undoAction, const std::string& transactionName);

protected:
    ~Undoable() = default;

    /// Sets a Property and records that; false when it has the value already. Once the property is gone, undo and redo
    /// fail and change nothing.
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
