// A list of settings that also exists in every patch, such as the list of round robins.

#pragma once

#include "QvBackend/Patch/QvPatchEntries.h"

namespace Sampler
{

/// Each patch of the articulation has its own copy of this list. If you change an element here, the new value is
/// written to the element with the same index in each patch. You can append elements, or remove all of them. If you
/// keep a pointer to an element, also keep its articulation. Message thread only.
///
/// `Element` needs the functions reset(), push() and copySettingsTo(), and a constructor for a
/// QvPatchEntries<Element::Entry>.
template <typename Element, typename Owner = QvPatch>
class QvMirroredList : public ElementList<Element>
{
public:
    using Entry = typename Element::Entry;

    /// Pointers to members of the patch: its copy of this list, and the functions that change the copy. `reset` is null
    /// if the list is never cleared.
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

    /// Appends an element to this list, and to the lists in all patches. Doesn't write any values into the patches yet.
    template <typename... Arguments>
    std::shared_ptr<Element> add(Arguments... arguments)
    {
        return ElementList<Element>::add(std::make_shared<Element>(owners.at(mirror.list, this->size()), arguments...),
                                         [this](std::size_t) { growPatchLists(); });
    }

    /// Writes the values of all elements into the patches. If the list of a patch is longer, the remaining elements
    /// stay as they are.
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

    /// Appends copies of all elements to `target`, and keeps the elements that it already has. The arguments are passed
    /// to add().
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
