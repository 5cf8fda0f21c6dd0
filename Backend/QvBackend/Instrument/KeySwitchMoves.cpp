#include "QvBackend/Instrument/KeySwitchMoves.h"

#include <algorithm>
#include <numeric>

namespace Sampler::KeySwitchMoves
{

namespace
{

constexpr int highestDraggedKey = numberOfKeys - 2;

const Notes& keepIfKeys(const Notes& moved, const Notes& otherwise)
{
    return std::ranges::all_of(moved, isKey) ? moved : otherwise;
}

template <typename Condition>
Notes moveIf(Notes notes, int distance, Condition condition)
{
    for (int& note : notes)
        if (condition(note))
            note += distance;
    return notes;
}

Notes moveAll(const Notes& notes, int distance)
{
    return moveIf(notes, distance, [](int) { return true; });
}

/// Call this if all key switches of `block` are inside the playable range `keys`. Returns the first key of a free place
/// next to this range. This place is below the range if the user has moved the key switches down, or has moved the
/// lower end of the range up. Otherwise it is above the range. If there isn't enough room, it is on the other side.
int findStartBesideKeys(Span block, Span keys, const Layout& before)
{
    const int above = keys.end, below = keys.start - block.getLength();
    if (before.active.start >= keys.start && before.switches.start <= block.start)
        return above + block.getLength() < numberOfKeys ? above : below;
    return below >= 0 ? below : above;
}

Notes moveOffKeys(const Notes& notes, Span block, Span keys, const Layout& before)
{
    if (keys.start <= block.start && block.end <= keys.end)
        return moveAll(notes, findStartBesideKeys(block, keys, before) - block.start);
    if (keys.start <= block.start)
        return moveIf(notes, -keys.getLength(), [&](int note) { return note < keys.end; });
    if (block.end < keys.end)
        return moveIf(notes, keys.getLength(), [&](int note) { return note >= keys.start; });
    return notes;
}

} // namespace

Span getSpan(const KeySet& keys)
{
    Span span;
    for (int key = 0; key < numberOfKeys; ++key)
        if (keys[key])
            span = {std::min(span.start, key), key + 1};
    return span;
}

Layout getLayout(const KeySet& activeKeys, const KeySet& allKeys, const Notes& notes)
{
    return {getSpan(activeKeys), getSpan(allKeys), notes.empty() ? Span{} : Span{notes.front(), notes.back() + 1}};
}

Notes drag(const Notes& notes, int delta)
{
    if (notes.empty() || delta == 0)
        return notes;
    const int distance = std::min(std::max(delta, -notes.front()), highestDraggedKey - notes.back());
    return keepIfKeys(moveAll(notes, distance), notes);
}

Notes reset(const Notes& notes, std::int64_t shift, std::int64_t rangeLow, std::int64_t rangeHigh)
{
    Notes result;
    for (auto key = notes.empty() ? 0 : notes.front() - shift; result.size() < notes.size(); ++key)
    {
        if (key >= rangeLow && key <= rangeHigh)
            key = rangeHigh + 1;
        if (key < 0 || key >= numberOfKeys)
            return notes;
        result.push_back(static_cast<int>(key));
    }
    return result;
}

Notes fixOverlappingKS(const Notes& notes, const KeySet& activeKeys, const KeySet& allKeys, const Layout& before)
{
    const auto now = getLayout(activeKeys, allKeys, notes);
    if (activeKeys.none() || notes.empty() || now == before)
        return notes;

    auto block = now.switches;
    auto spaced = notes;
    // If there were key switches on both sides of the playable range before the user's last change, put all key
    // switches next to each other now.
    if (before.switches.start <= before.all.start && before.switches.end >= before.all.end)
    {
        std::iota(spaced.begin(), spaced.end(), block.start);
        block.end = block.start + static_cast<int>(notes.size()) + 1;
    }
    return keepIfKeys(moveOffKeys(spaced, block, now.all, before), notes);
}

} // namespace Sampler::KeySwitchMoves
