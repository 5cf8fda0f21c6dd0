// Lists of models whose element i stands for entry i of the same list in every patch.

#pragma once

#include "QvBackend/Patch/QvPatchEntries.h"

namespace Sampler
{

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
