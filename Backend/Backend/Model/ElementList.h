// An observable list of a model's children.

#pragma once

#include "Backend/Model/ListenerCollectionTrigger.h"
#include "Backend/Model/MidiMutex.h"
#include "SpinningMutex.h"

#include <algorithm>
#include <optional>

namespace Sampler
{

/// Readers walk a snapshot, which costs no allocation and which no later change disturbs:
///
///     for (const auto& child : children.snapshot())
///
/// Any thread may read. A change replaces the whole vector; changes of one list come from one thread at a time.
template <typename T>
class ElementList
{
public:
    using Element = std::shared_ptr<T>;
    using Elements = std::vector<Element>;

    /// The list as it was at one moment. It keeps its elements alive.
    class Snapshot
    {
    public:
        explicit Snapshot(std::shared_ptr<const Elements> shared) : elements(std::move(shared)) {}

        const Element* begin() const { return elements ? elements->data() : nullptr; }
        const Element* end() const { return begin() + size(); }
        std::size_t size() const { return elements ? elements->size() : 0; }
        bool empty() const { return size() == 0; }
        const Element& operator[](std::size_t index) const { return (*elements)[index]; }

    private:
        std::shared_ptr<const Elements> elements;
    };

    /// A list that the audio thread walks under the MIDI mutex is given that mutex. It is taken for the swap alone, so
    /// listeners run and removed elements die outside it, and never on the audio thread.
    explicit ElementList(MidiMutex* readersMutex = nullptr) : midiMutex(readersMutex) {}

    ListenerCollectionTrigger<std::size_t> added;
    ListenerCollectionTrigger<std::size_t> beforeRemoved;
    ListenerCollectionTrigger<std::size_t> removed;
    ListenerCollectionTrigger<> wasReset;

    Snapshot snapshot() const
    {
        const std::lock_guard lock(pointerMutex);
        return Snapshot(current);
    }

    std::size_t size() const { return snapshot().size(); }
    bool empty() const { return size() == 0; }

    /// Null past the end.
    Element at(std::size_t index) const
    {
        const auto all = snapshot();
        return index < all.size() ? all[index] : nullptr;
    }

    /// The first element for which `matches(const T&)` holds, or null.
    template <typename Predicate>
    Element find(Predicate matches) const
    {
        for (const auto& element : snapshot())
            if (matches(*element))
                return element;
        return nullptr;
    }

    std::optional<std::size_t> indexOf(const T* element) const
    {
        const auto all = snapshot();
        const auto found = std::ranges::find(all, element, &Element::get);
        return found != all.end() ? std::optional<std::size_t>(found - all.begin()) : std::nullopt;
    }

    /// Inserts (past the end: appends), runs `beforeNotifying(index)`, notifies `added`.
    template <typename Step = void (*)(std::size_t)>
    Element insert(std::size_t index, Element element, Step beforeNotifying = doNothing)
    {
        index = std::min(index, size());
        change([&](Elements& all) { all.insert(all.begin() + index, element); });
        beforeNotifying(index);
        added.notify(index);
        return element;
    }

    template <typename Step = void (*)(std::size_t)>
    Element add(Element element, Step beforeNotifying = doNothing)
    {
        return insert(size(), std::move(element), beforeNotifying);
    }

    /// Notifies `beforeRemoved`, runs `beforeErasing(index)`, erases, runs `afterErasing(index)`, notifies `removed`.
    /// False, and nothing happens, when the element isn't in the list.
    template <typename Before = void (*)(std::size_t), typename After = void (*)(std::size_t)>
    bool remove(const Element element, Before beforeErasing = doNothing, After afterErasing = doNothing)
    {
        const auto index = indexOf(element.get());
        if (!index)
            return false;
        beforeRemoved.notify(*index);
        beforeErasing(*index);
        change([&](Elements& all) { std::erase(all, element); });
        afterErasing(*index);
        removed.notify(*index);
        return true;
    }

    /// Removes the elements from the last to the first, then notifies `wasReset`.
    void reset()
    {
        while (!empty())
            remove(at(size() - 1));
        wasReset.notify();
    }

    /// Sorts stably by `key(const T&)` and notifies nobody. False when the list was in order already.
    template <typename Key>
    bool sortBy(Key key)
    {
        const auto less = [&](const Element& a, const Element& b) { return key(*a) < key(*b); };
        if (std::ranges::is_sorted(snapshot(), less))
            return false;
        change([&](Elements& all) { std::ranges::stable_sort(all, less); });
        return true;
    }

    /// Lets `edit(Elements&)` change a copy of the list, publishes that and notifies nobody.
    template <typename Edit>
    void change(Edit edit)
    {
        const auto before = snapshot();
        auto next = std::make_shared<Elements>();
        next->reserve(before.size() + 1);
        next->assign(before.begin(), before.end());
        edit(*next);

        const auto midiLock = midiMutex ? midiMutex->lockUnlessHeld() : std::unique_lock<MidiMutex>();
        const std::lock_guard lock(pointerMutex);
        current = std::move(next);
    }

private:
    static void doNothing(std::size_t) {}

    MidiMutex* const midiMutex;
    mutable threading::SpinningMutex pointerMutex;
    std::shared_ptr<const Elements> current;
};

} // namespace Sampler
