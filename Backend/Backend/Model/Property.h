// A value of a model that notifies listeners when it changes.

#pragma once

#include "Backend/Model/ListenerCollectionTrigger.h"
#include "Backend/Model/SharedValue.h"

namespace Sampler
{

/// A model declares its properties as public members. The first argument is the initial value. The second one is
/// optional: a function that set() calls when the value has changed, before it notifies the listeners:
///
///     Property<float> gain{1.0f};
///     Property<bool> muted{false, [this](bool value) { pushMuted(value); }};
///
/// Any thread may read a property. The audio thread may also set it if these conditions are met:
/// - The value is a number, a flag or an enumeration. Then setting it neither locks nor allocates.
/// - `useAsyncTriggering` is true on the audio thread.
/// - The function in the second argument is suitable for the audio thread too.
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

    /// Faster than comparing the result of get(), because the value isn't copied. NaN doesn't equal anything, not even
    /// NaN.
    template <typename Other>
    bool equals(const Other& other) const
    {
        return value.equals(other);
    }

    /// If the new value is different, stores it, runs `effect`, notifies the listeners, and returns true. If `effect`
    /// throws an exception, the new value remains stored, but the listeners aren't notified.
    bool set(const T& newValue)
    {
        if (!store(newValue))
            return false;
        if (effect)
            effect(newValue);
        notify();
        return true;
    }

    /// Like set(), but if the new value is different, calls `apply(newValue)` instead of storing it and running
    /// `effect`. So `apply` has to store the value. It can limit the value first.
    template <typename Apply>
    bool setThrough(const T& newValue, Apply&& apply)
    {
        if (equals(newValue))
            return false;
        apply(newValue);
        notify();
        return true;
    }

    /// Stores the value, but doesn't run `effect` or notify listeners. Returns true if the value was different.
    bool store(T newValue) { return value.store(std::move(newValue)); }

    bool reset() { return set(initial); }

private:
    SharedValue<T> value;
    const T initial;
    const Effect effect;
};

/// Resets the properties in the order of the arguments.
template <typename... T>
void resetAll(Property<T>&... properties)
{
    (properties.reset(), ...);
}

/// Copies properties from `source` to `target`, in the order of the arguments. Each argument is a pointer to a member,
/// such as `&Model::gain`.
template <typename Owner, typename... Members>
void copyProperties(const Owner& source, Owner& target, Members... members)
{
    ((target.*members).set((source.*members).get()), ...);
}

} // namespace Sampler
