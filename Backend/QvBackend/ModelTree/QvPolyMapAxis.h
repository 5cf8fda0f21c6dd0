// Lays the active articulations of an instrument or of a preset side by side on an axis from 0 to 127.

#pragma once

#include "Backend/Model/ElementList.h"
#include "QvBackend/Patch/QvPolyMapZoneRange.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Sampler
{

/// A short-lived view of a list of articulations. Audio thread: nothing allocates.
template <typename Member>
class QvPolyMapAxis
{
public:
    QvPolyMapAxis(const ElementList<Member>& list, QvPolyMapPerformanceMode mode, QvPolyMapTrackingType tracking)
        : members(list.snapshot()), performanceMode(mode), trackingType(tracking)
    {
    }

    /// Active members join at the end and inactive ones leave, closing the gap; either spreads the zones evenly again.
    /// Every member then pushes its place to its patches and notifies its `active` listeners.
    void update(bool redistribute) const
    {
        placeRestoredMembers();
        for (const auto& member : members)
            if (const bool active = member->active.get(); member->isInPolyMap.store(active))
            {
                active ? join(*member) : leave(*member);
                redistribute = true;
            }

        updateZoneRanges(redistribute);
        for (const auto& member : members)
        {
            member->pushPolyMapPlace();
            member->active.notify();
        }
    }

    /// Derives every zone from the members' `from` values, which `redistribute` first spreads evenly. Neither pushes
    /// nor notifies.
    void updateZoneRanges(bool redistribute) const
    {
        if (redistribute)
            spreadEvenly();

        // A zone depends on the starts of the two that follow it.
        Member* current = nullptr;
        Member* next = nullptr;
        const Member* previous = nullptr;
        const auto advance = [&](Member* afterNext)
        {
            if (current)
                deriveZone(previous, *current, next, afterNext);
            previous = std::exchange(current, std::exchange(next, afterNext));
        };
        forEachOnAxis([&](Member& member) { advance(&member); });
        advance(nullptr);
        advance(nullptr);
    }

private:
    static constexpr std::uint8_t axisEnd = 127;

    static QvPolyMapZoneRange zoneOf(const Member& member) { return member.polyMapZoneRange.get(); }

    static void setField(Member& member, int QvPolyMapZoneRange::*field, int value)
    {
        auto zone = zoneOf(member);
        zone.*field = value;
        member.polyMapZoneRange.store(zone);
    }

    /// Wraps in 8 bits, as saved zones expect.
    static std::uint8_t endBefore(const Member* following)
    {
        return following ? static_cast<std::uint8_t>(zoneOf(*following).from - 1LL) : axisEnd;
    }

    static std::uint8_t halfway(long long from, long long to)
    {
        return static_cast<std::uint8_t>(from + (to - from) / 2);
    }

    void join(Member& joining) const
    {
        int highest = -1;
        for (const auto& member : members)
            if (member.get() != &joining && member->isInPolyMap.get())
                highest = std::max(highest, zoneOf(*member).index);
        setField(joining, &QvPolyMapZoneRange::index, highest + 1);
    }

    /// A document says who is on the axis and where each zone starts, but holds no indices.
    void placeRestoredMembers() const
    {
        while (Member* const member = findFirstUnplaced())
            join(*member);
    }

    Member* findFirstUnplaced() const
    {
        Member* first = nullptr;
        for (const auto& member : members)
            if (member->isInPolyMap.get() && zoneOf(*member).index < 0)
                if (!first || zoneOf(*member).from < zoneOf(*first).from)
                    first = member.get();
        return first;
    }

    void leave(Member& leaving) const
    {
        const int gap = zoneOf(leaving).index;
        for (const auto& member : members)
            if (const int index = zoneOf(*member).index; index > gap)
                setField(*member, &QvPolyMapZoneRange::index, index - 1);
        setField(leaving, &QvPolyMapZoneRange::index, -1);
    }

    /// By index. An index may exceed the list's length after a member was removed from the list.
    template <typename Action>
    void forEachOnAxis(Action action) const
    {
        for (auto index = findIndexAbove(-1); index; index = findIndexAbove(*index))
            for (const auto& member : members)
                if (member->isInPolyMap.get() && zoneOf(*member).index == *index)
                    action(*member);
    }

    std::optional<int> findIndexAbove(int limit) const
    {
        std::optional<int> lowest;
        for (const auto& member : members)
            if (member->isInPolyMap.get())
                if (const int index = zoneOf(*member).index; index > limit)
                    lowest = std::min(index, lowest.value_or(index));
        return lowest;
    }

    void spreadEvenly() const
    {
        int count = 0;
        forEachOnAxis([&](Member&) { ++count; });

        float position = 0.0f;
        forEachOnAxis(
            [&](Member& member)
            {
                const float width = axisEnd / static_cast<float>(count);
                setField(member, &QvPolyMapZoneRange::from, static_cast<int>(position++ * width + 0.5f));
            });
    }

    void deriveZone(const Member* previous, Member& member, const Member* next, const Member* afterNext) const
    {
        auto zone = zoneOf(member);
        zone.performanceMode = performanceMode;
        zone.trackingType = trackingType;
        zone.isFirst = previous == nullptr;
        zone.isLast = next == nullptr;
        zone.to = endBefore(next);
        zone.mid = halfway(zone.from, zone.to);
        zone.previousMid = previous ? zoneOf(*previous).mid : 0;
        zone.nextMid = halfway(zone.to, endBefore(afterNext));
        member.polyMapZoneRange.store(zone);
    }

    const typename ElementList<Member>::Snapshot members;
    const QvPolyMapPerformanceMode performanceMode;
    const QvPolyMapTrackingType trackingType;
};

} // namespace Sampler
