// Makes C++ functions available to scripts.

#pragma once

#include <juce_core/juce_core.h>

#include <functional>
#include <span>

namespace Sampler
{

using ScriptArguments = std::span<const juce::var>;

/// A function that scripts can call on an object of the type `Object`, which is derived from `juce::DynamicObject`.
template <typename Object>
struct ScriptFunction
{
    const char* name;
    int argumentCount;
    std::function<juce::var(Object&, ScriptArguments)> body;
    bool acceptsMoreArguments = false;
};

/// Adds the functions in the table to the object. If a script calls one of them with the wrong number of arguments, or
/// on an object of another type, the call does nothing and returns `undefined`. The table must never be destroyed.
template <typename Object>
void registerScriptFunctions(Object& object, std::span<const ScriptFunction<Object>> table)
{
    for (const auto& function : table)
        object.setMethod(function.name,
                         [&function](const juce::var::NativeFunctionArgs& call)
                         {
                             auto* self = dynamic_cast<Object*>(call.thisObject.getObject());
                             const int surplus = call.numArguments - function.argumentCount;
                             if (self == nullptr || surplus < 0 || (surplus > 0 && !function.acceptsMoreArguments))
                                 return juce::var::undefined();
                             return function.body(*self, {call.arguments, static_cast<std::size_t>(call.numArguments)});
                         });
}

} // namespace Sampler
