// A value of a model that notifies listeners when it changes.

#pragma once

#include "Backend/Model/ListenerCollectionTrigger.h"
#include "Backend/Model/SharedValue.h"

namespace Sampler
{

/// A model declares its properties as public members. If a change has an effect, the second argument is a function that
/// runs when the value changes:
///
///     Property<float> gain{1.0f};
///     Property<bool> muted{false, [this](bool value) { pushMuted(value); }};
///
/// Any thread may read a property. If the value is a number, a flag or an enumeration, the audio thread may also set
/// it, because this neither locks nor allocates. But the thread must have set `useAsyncTriggering`, and the effect of
/// the change must be suitable for the audio thread too.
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

    /// Faster than comparing the result of get(), because a text isn't copied. NaN doesn't equal anything, not even
    /// NaN.
    template <typename Other>
    bool equals(const Other& other) const
    {
        return value.equals(other);
    }

    /// If the new value is different, stores it, runs the effect, notifies the listeners, and returns true. If the
    /// effect throws an exception, the new value remains stored, but the listeners aren't notified.
    bool set(const T& newValue)
    {
        if (!store(newValue))
            return false;
        if (effect)
            effect(newValue);
        notify();
        return true;
    }

    /// Like set(), but calls `apply(newValue)`, which has to store the value. The effect doesn't run. Use this if the
    /// value may have to be limited first.
    template <typename Apply>
    bool setThrough(const T& newValue, Apply&& apply)
    {
        if (equals(newValue))
            return false;
        apply(newValue);
        notify();
        return true;
    }

    /// Stores the value, but doesn't run the effect or notify listeners. Returns true if the value was different.
    bool store(T newValue) { return value.store(std::move(newValue)); }

    /// Sets the initial value again.
    bool reset() { return set(initial); }

private:
    SharedValue<T> value;
    const T initial;
    const Effect effect;
};

/// Resets the properties in this order.
template <typename... T>
void resetAll(Property<T>&... properties)
{
    (properties.reset(), ...);
}

/// Copies these properties from one model to another, in this order.
template <typename Owner, typename... Members>
void copyProperties(const Owner& source, Owner& target, Members... members)
{
    ((target.*members).set((source.*members).get()), ...);
}

} // namespace Sampler
