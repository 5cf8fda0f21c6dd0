// Lets a model write its values into all of its patches.

#pragma once

#include "QvBackend/Patch/QvPatchSet.h"

namespace Sampler
{

/// Refers to all patches of a QvPatchSet, or to one element in each of these patches, such as their second dynamic
/// layer. Each of these patches or elements is called an entry.
template <typename Entry>
class QvPatchEntries
{
public:
    /// Returns the entry for the given patch: the patch itself, or one of its elements. Returns null if the patch
    /// doesn't have this element.
    using Locate = std::function<std::shared_ptr<Entry>(const std::shared_ptr<QvPatch>&)>;

    QvPatchEntries(const QvPatchSet& patchSet, Locate locateEntry = std::identity())
        : patches(patchSet), locate(std::move(locateEntry))
    {
    }

    /// `list` is a list that each entry contains, such as its dynamic layers. Returns the elements that have this index
    /// in the lists of all entries.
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

    /// Calls `action` for each entry. If a call throws an exception, continues with the others, and then throws the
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

    /// Both functions set the value in all entries that have a different value, and notify the listeners of these
    /// entries. The second function calls `setter` to store the value. Use it if the value also has to be applied to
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
