// What the tables of "Model" are written with. A row names the kind of model that its first arguments lead to, and what
// is read from it or done to it.

#pragma once

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Sampler/ModelObject/SamplerModelJAVASCRIPTObject.h"

namespace Sampler::ModelFunctionRows
{

using Object = SamplerModelJAVASCRIPTObject;
using Instrument = QvInstrumentModel;
using Articulation = QvArticulationModel;
using Preset = QvPolyMapPresetModel;

// Where the arguments lead. find() answers null for an index outside its list.

struct OfInstance
{
    static constexpr int indexCount = 0;
    static QvSamplerModel* find(const Object& object, ScriptArguments) { return &object.sampler; }
};

/// The element of a list of `Parent`'s model that the next argument names.
template <typename Parent, auto list>
struct OfElement
{
    static constexpr int indexCount = Parent::indexCount + 1;
    static auto find(const Object& object, ScriptArguments arguments)
    {
        const auto parent = Parent::find(object, arguments);
        // A negative index wraps around, and so lies past the end.
        const auto index = static_cast<std::size_t>(static_cast<int>(arguments[Parent::indexCount]));
        return parent ? ((*parent).*list).at(index) : nullptr;
    }
};

/// A member of `Parent`'s model.
template <typename Parent, auto member>
struct OfMember
{
    static constexpr int indexCount = Parent::indexCount;
    static auto find(const Object& object, ScriptArguments arguments)
    {
        const auto parent = Parent::find(object, arguments);
        using Member = std::remove_reference_t<decltype((*parent).*member)>;
        return parent ? std::shared_ptr<Member>(parent, &((*parent).*member)) : nullptr;
    }
};

using OfInstrument = OfElement<OfInstance, &QvSamplerModel::instruments>;

// What a script gets for a value. A list without elements is void, not an empty array.

inline juce::var toVar(const std::string& text)
{
    return juce::String(text);
}

inline juce::var toVar(const KeySet& keys)
{
    juce::var list;
    for (int key = 0; key < numberOfKeys; ++key)
        if (containsKey(keys, key))
            list.append(key);
    return list;
}

/// A plain value, or a property's.
template <typename T>
juce::var toVar(const T& value)
{
    if constexpr (requires { value.get(); })
        return toVar(value.get());
    else
        return value;
}

/// `read` is a member of the model, or a function of it.
template <typename Of, typename Read>
Object::Function getter(const char* name, Read read)
{
    return {name, Of::indexCount,
            [read](Object& object, ScriptArguments arguments)
            {
                const auto model = Of::find(object, arguments);
                return model ? toVar(std::invoke(read, *model)) : juce::var::undefined();
            }};
}

template <typename Of, typename List>
Object::Function counter(const char* name, List list)
{
    return getter<Of>(name, [list](const auto& model) { return static_cast<int>((model.*list).size()); });
}

/// `act(model, values)` gets the `valueCount` arguments that follow the indices.
template <typename Of, typename Act>
Object::Function action(const char* name, int valueCount, Act act)
{
    return {name, Of::indexCount + valueCount,
            [act](Object& object, ScriptArguments arguments)
            {
                if (const auto model = Of::find(object, arguments))
                    act(*model, arguments.subspan(Of::indexCount));
                return juce::var::undefined();
            }};
}

/// The indices of the elements for which `matches(const T&)` holds.
template <typename T, typename Predicate>
juce::var listIndices(const ElementList<T>& elements, Predicate matches)
{
    juce::var list;
    for (int index = 0; const auto& element : elements.snapshot())
    {
        if (matches(*element))
            list.append(index);
        ++index;
    }
    return list;
}

} // namespace Sampler::ModelFunctionRows
