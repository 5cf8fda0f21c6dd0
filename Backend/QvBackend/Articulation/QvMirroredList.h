// Lists of models whose element i stands for entry i of the same list in every patch.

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

    explicit QvPatchEntries(const QvPatchSet& patchSet, Locate locateEntry = std::identity())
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

    template <typename Action>
    void forEach(Action action) const
    {
        for (const auto& patch : patches.snapshot())
            if (const auto entry = locate(patch))
                std::invoke(action, *entry);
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

/// Only ever appended to, or emptied as a whole. An element is built from its QvPatchEntries<Element::Entry> and has
/// reset(), push() and copySettingsTo(). Whoever keeps an element also keeps its articulation. Message thread.
template <typename Element, typename Owner = QvPatch>
class QvMirroredList : public ElementList<Element>
{
public:
    using Entry = typename Element::Entry;

    /// The list on the patches' side. `reset` is null for one that is never emptied.
    struct Mirror
    {
        ElementList<Entry> Owner::*list;
        std::shared_ptr<Entry> (Owner::*add)();
        void (Owner::*reset)();
    };

    template <typename Owners>
    QvMirroredList(const Owners& listOwners, Mirror ownersList) : owners(listOwners), mirror(ownersList)
    {
    }

    /// Appends an element, and an entry to every patch. Pushes no value.
    template <typename... Arguments>
    std::shared_ptr<Element> add(Arguments... arguments)
    {
        return ElementList<Element>::add(std::make_shared<Element>(owners.at(mirror.list, this->size()), arguments...),
                                         [this](std::size_t) { growPatchLists(); });
    }

    /// A patch whose list is longer keeps its further entries.
    void push() const
    {
        const RedeployBatch batch;
        growPatchLists();
        for (const auto& element : this->snapshot())
            element->push();
    }

    void reset()
    {
        const RedeployBatch batch;
        for (const auto& element : this->snapshot())
            element->reset();
        if (mirror.reset)
            owners.forEach(mirror.reset);
        ElementList<Element>::reset();
    }

    /// The copies follow what the target has already. The arguments are those of add().
    template <typename... Arguments>
    void appendCopiesTo(QvMirroredList& target, Arguments... arguments) const
    {
        for (const auto& element : this->snapshot())
            element->copySettingsTo(*target.add(arguments...));
    }

private:
    void growPatchLists() const
    {
        owners.forEach(
            [this](Owner& owner)
            {
                while ((owner.*mirror.list).size() < this->size())
                    (owner.*mirror.add)();
            });
    }

    const QvPatchEntries<Owner> owners;
    const Mirror mirror;
};

} // namespace Sampler
