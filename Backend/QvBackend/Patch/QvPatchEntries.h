// The objects, one in each patch, that one model writes its values into.

#pragma once

#include "QvBackend/Patch/QvPatchSet.h"

namespace Sampler
{

/// One object of each patch in a set: the patch itself, or an entry of one of its lists.
template <typename Entry>
class QvPatchEntries
{
public:
    /// Answers null for a patch that lacks the entry.
    using Locate = std::function<std::shared_ptr<Entry>(const std::shared_ptr<QvPatch>&)>;

    QvPatchEntries(const QvPatchSet& patchSet, Locate locateEntry = std::identity())
        : patches(patchSet), locate(std::move(locateEntry))
    {
    }

    /// The entries one level down.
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

    /// As runForAll().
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

    /// As QvPatchSet::push.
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
