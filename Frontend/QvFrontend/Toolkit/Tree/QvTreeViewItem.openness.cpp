// Opens and closes the items of a tree. Saves their state (open or closed) as XML, and restores it.

#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{
namespace
{

// A slash in a name becomes a backslash, so that the slashes left in a path separate the items.
// The name `d/e` gives the step `/d\e`.
juce::String getPathStep(const QvTreeViewItem& item)
{
    return "/" + item.getUniqueName().replaceCharacter('/', '\\');
}

} // namespace

bool QvTreeViewItem::isTreeOpenByDefault() const
{
    const auto* tree = getOwnerView();
    return tree != nullptr && tree->areItemsOpenByDefault();
}

bool QvTreeViewItem::isOpen() const
{
    // An item in the default state follows its tree. Without a tree it counts as closed.
    return openness == opennessDefault ? isTreeOpenByDefault() : openness == opennessOpen;
}

void QvTreeViewItem::setOpen(bool shouldBeOpen)
{
    // Compares the effective states. An item that is already open by default keeps
    // `opennessDefault`, and so still follows the tree if its default changes.
    if (shouldBeOpen != isOpen())
        setOpenness(shouldBeOpen ? opennessOpen : opennessClosed);
}

void QvTreeViewItem::setOpenness(Openness newOpenness)
{
    const bool wasOpen = isOpen();
    openness = newOpenness;
    // A new value need not change what the user sees, for example `opennessOpen` in a tree that is
    // open by default. Then there is no new layout and no callback.
    if (isOpen() == wasOpen)
        return;
    treeHasChanged();
    itemOpennessChanged(!wasOpen);
}

void QvTreeViewItem::itemDoubleClicked(const juce::MouseEvent&)
{
    if (mightContainSubItems())
        setOpen(!isOpen());
}

bool QvTreeViewItem::isFullyOpen() const
{
    return isOpen() && std::ranges::all_of(subItems, &QvTreeViewItem::isFullyOpen);
}

bool QvTreeViewItem::areAllParentsOpen() const
{
    return parentItem == nullptr || (parentItem->isOpen() && parentItem->areAllParentsOpen());
}

QvTreeViewItem* QvTreeViewItem::getDeepestOpenParentItem()
{
    // If this is false, `parentItem` isn't null, because an item without a parent has all its
    // parents open.
    return areAllParentsOpen() ? this : parentItem->getDeepestOpenParentItem();
}

std::unique_ptr<juce::XmlElement> QvTreeViewItem::getOpennessState(bool canReturnNull) const
{
    const auto name = getUniqueName();
    // In a tree that is open by default, one closed item further down must be saved, so the whole
    // branch has to be open. In other trees a closed item is enough, because nothing below it is
    // saved.
    const bool isAsByDefault = ownerView != nullptr && (isTreeOpenByDefault() ? isFullyOpen() : !isOpen());
    if (name.isEmpty() || (canReturnNull && isAsByDefault))
        return nullptr;

    auto state = std::make_unique<juce::XmlElement>(isOpen() ? "OPEN" : "CLOSED");
    state->setAttribute("id", name);
    if (isOpen())
        for (const auto& item : subItems)
            if (auto itemState = item->getOpennessState())
                state->addChildElement(itemState.release());
    return state;
}

void QvTreeViewItem::restoreOpennessState(const juce::XmlElement& state)
{
    if (state.getTagName().equalsIgnoreCase("CLOSED"))
        setOpen(false);
    if (!state.getTagName().equalsIgnoreCase("OPEN"))
        return;
    // Open the item before reading its sub-items, because itemOpennessChanged() may create them.
    setOpen(true);

    // If several items have the same name, the first item gets the first XML element with this name, the second item
    // gets the second element, and so on.
    std::multimap<juce::String, const juce::XmlElement*> states;
    for (const auto* element : state.getChildIterator())
        states.emplace(element->getStringAttribute("id"), element);
    for (int index = 0; auto* item = getSubItem(index); ++index)
    {
        // extract() takes the element out of the map, so the next item with this name gets the
        // next element. An item without an element was left out as default.
        if (const auto [first, end] = states.equal_range(item->getUniqueName()); first != end)
            item->restoreOpennessState(*states.extract(first).mapped());
        else
            item->restoreToDefaultOpenness();
    }
}

juce::String QvTreeViewItem::getItemIdentifierString() const
{
    return (parentItem != nullptr ? parentItem->getItemIdentifierString() : juce::String()) + getPathStep(*this);
}

QvTreeViewItem* QvTreeViewItem::findItemFromIdentifierString(const juce::String& identifier)
{
    const auto step = getPathStep(*this);
    if (identifier == step)
        return this;
    // The added slash keeps the item `b` from matching the path `/b1`.
    if (!identifier.startsWith(step + "/"))
        return nullptr;

    // Open the item before the search, because some items create their sub-items only when they are opened.
    const bool wasOpen = isOpen();
    setOpen(true);
    // The rest keeps its leading slash: `/root/b/b1` becomes `/b/b1` for the sub-items.
    const auto rest = identifier.substring(step.length());
    for (const auto& item : subItems)
        if (auto* found = item->findItemFromIdentifierString(rest))
            return found;
    setOpen(wasOpen);
    return nullptr;
}

QvTreeViewItem::OpennessRestorer::~OpennessRestorer()
{
    // The state is null if the item had no name or was as by default. Then the new sub-items stay
    // as they were created.
    if (state != nullptr)
        item.restoreOpennessState(*state);
}

void addAllSelectedCustomItemIds(const QvTreeViewItem& item, juce::XmlElement& parent)
{
    if (item.isSelected())
        parent.createNewChildElement("SELECTED")->setAttribute("id", item.getItemIdentifierString());
    for (int index = 0; index < item.getNumSubItems(); ++index)
        addAllSelectedCustomItemIds(*item.getSubItem(index), parent);
}

} // namespace Sampler
