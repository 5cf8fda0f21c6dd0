// Lets a model write its values into all of its patches.

#pragma once

#include "QvBackend/Patch/QvPatchSet.h"

namespace Sampler
{

/// Refers to all patches of a QvPatchSet, or to one element in each of these patches, such as their second dynamic
/// layer. The comments below call these patches or elements "objects".
template <typename Entry>
class QvPatchEntries
{
public:
    /// Returns the object in this patch, or null if the patch doesn't have it.
    using Locate = std::function<std::shared_ptr<Entry>(const std::shared_ptr<QvPatch>&)>;

    QvPatchEntries(const QvPatchSet& patchSet, Locate locateEntry = std::identity())
        : patches(patchSet), locate(std::move(locateEntry))
    {
    }

    /// `list` is a member that each object has, such as its list of dynamic layers. Returns the elements that have this
    /// index in the lists of all objects.
    template <typename Child>
    QvPatchEntries<Child> at(ElementList<Child> Entry::*list, std::size_t index) const
    {
        return QvPatchEntries<Child>(patches,
                                     [locateOwner = locate, list, index](const std::shared_ptr<QvPatch>& patch)
                                     {
                                         const auto owner = locateOwner(patch);
                                         return owner ? ((*owner).*list).at(index) : nullptr;
                                     });
    }

    /// Calls `action` for each object. If a call throws an exception, continues with the others, and then throws the
    /// first exception.
    template <typename Action>
    void forEach(Action action) const
    {
        runForAll(patches.snapshot(),
                  [&](const auto& patch)
                  {
                      if (const auto entry = locate(patch))
                          std::invoke(action, *entry);
                  });
    }

    /// Both functions set the value in all objects that have a different value, and notify the listeners of these
    /// objects. The second function calls `setter` to store the value. Use it if the value also has to be applied to
    /// the engine.
    template <typename T>
    void push(Property<T> Entry::*property, const T& value) const
    {
        forEach([&](Entry& entry) { (entry.*property).set(value); });
    }

    template <typename T>
    void push(Property<T> Entry::*property, void (Entry::*setter)(T), const T& value) const
    {
        forEach([&](Entry& entry) { (entry.*property).setThrough(value, std::bind_front(setter, &entry)); });
    }

private:
    const QvPatchSet& patches;
    const Locate locate;
};

} // namespace Sampler
