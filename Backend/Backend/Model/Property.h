// One observable value of a model.

#pragma once

#include "Backend/Model/ListenerCollectionTrigger.h"
#include "Backend/Model/SharedValue.h"

namespace Sampler
{

/// A value with its listeners. A model declares it as a public member, with what a change has to bring about:
///
///     Property<float> gain{1.0f};
///     Property<bool> muted{false, [this](bool value) { pushMuted(value); }};
///
/// Any thread may read it. For scalars nothing here locks, or allocates on a thread marked by `useAsyncTriggering`.
template <typename T>
class Property : public ListenerCollectionTrigger<>
{
public:
    using Value = T;
    using Effect = std::function<void(const T&)>;

    explicit Property(T initialValue = {}, Effect effectOfChange = {})
        : value(initialValue), initial(std::move(initialValue)), effect(std::move(effectOfChange))
    {
    }

    T get() const { return value.get(); }

    /// Compares without copying a text. A NaN equals nothing.
    template <typename Other>
    bool equals(const Other& other) const
    {
        return value.equals(other);
    }

    /// When the value differs: stores it, runs the effect, notifies, and answers true. An effect that throws leaves
    /// the value stored and the listeners untold.
    bool set(const T& newValue)
    {
        if (!store(newValue))
            return false;
        if (effect)
            effect(newValue);
        notify();
        return true;
    }

    /// As set(), but `apply(newValue)` stands in for storing and the effect: it may clamp what it stores.
    template <typename Apply>
    bool setThrough(const T& newValue, Apply&& apply)
    {
        if (equals(newValue))
            return false;
        apply(newValue);
        notify();
        return true;
    }

    /// Without effect and notification. True when the value differed.
    bool store(T newValue) { return value.store(std::move(newValue)); }

    /// Sets the value that the property began with.
    bool reset() { return set(initial); }

private:
    SharedValue<T> value;
    const T initial;
    const Effect effect;
};

/// Resets properties in the order given.
template <typename... T>
void resetAll(Property<T>&... properties)
{
    (properties.reset(), ...);
}

/// Sets the named properties of one model to the values that they have in another, in the order given.
template <typename Owner, typename... Members>
void copyProperties(const Owner& source, Owner& target, Members... members)
{
    ((target.*members).set((source.*members).get()), ...);
}

} // namespace Sampler
