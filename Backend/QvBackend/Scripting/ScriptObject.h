// The calling convention of the objects that scripts see.

#pragma once

#include <juce_core/juce_core.h>

#include <functional>
#include <span>

namespace Sampler
{

using ScriptArguments = std::span<const juce::var>;

/// One row of the table of functions of a script object, which is a juce::DynamicObject.
template <typename Object>
struct ScriptFunction
{
    const char* name;
    int argumentCount;
    std::function<juce::var(Object&, ScriptArguments)> body;
    /// Further arguments don't keep it from acting.
    bool takesMore = false;
};

/// A function acts only when it gets exactly its number of arguments and is called through an `Object`, which need not
/// be this one. Otherwise it answers undefined. The table lasts as long as the process.
template <typename Object>
void registerScriptFunctions(Object& object, std::span<const ScriptFunction<Object>> table)
{
    for (const auto& function : table)
        object.setMethod(function.name,
                         [&function](const juce::var::NativeFunctionArgs& call)
                         {
                             auto* self = dynamic_cast<Object*>(call.thisObject.getObject());
                             const int surplus = call.numArguments - function.argumentCount;
                             if (self == nullptr || surplus < 0 || (surplus > 0 && !function.takesMore))
                                 return juce::var::undefined();
                             return function.body(*self, {call.arguments, static_cast<std::size_t>(call.numArguments)});
                         });
}

} // namespace Sampler
