// In a poly map, the velocity or a controller selects the articulation. This class divides the values from 0 to 127
// among the active articulations, so that each of them gets its own zone.

#pragma once

#include "Backend/Model/ElementList.h"
#include "QvBackend/Patch/QvPolyMapZoneRange.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Sampler
{

/// The axis is the range of values from 0 to 127 that is divided into zones. Create a temporary object whenever the
/// zones of a list of articulations have to change. Can be used on the audio thread. Doesn't allocate memory.
template <typename Member>
class QvPolyMapAxis
{
public:
    QvPolyMapAxis(const ElementList<Member>& list, QvPolyMapPerformanceMode mode, QvPolyMapTrackingType tracking)
        : members(list.snapshot()), performanceMode(mode), trackingType(tracking)
    {
    }

    /// Adds a zone at the end for each articulation that has become active, and removes the zones of inactive ones. If
    /// there was such a change, or if `redistribute` is true, all zones get the same size.
    ///
    /// Then writes the zones into the patches, and notifies the listeners of each articulation's `active` property.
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

    /// Calculates the zones from their beginnings (`from`). If `redistribute` is true, first distributes the beginnings
    /// evenly. Doesn't update the patches or notify listeners.
    void updateZoneRanges(bool redistribute) const
    {
        if (redistribute)
            spreadEvenly();

        // The zone of an articulation depends on the beginnings of the next two zones. So while this function goes
        // through the list, it calculates each zone two steps later.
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

    /// Returns the last value before the zone that follows. If that zone begins at 0, the result is 255. This is
    /// intentional, because saved projects contain such values.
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

    /// A project contains the beginnings of the zones, but not their indexes. So after loading, the indexes are
    /// assigned in the order of the beginnings.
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

    /// Calls `action` for each articulation that has a zone, in the order of the zones. The indexes of the zones can
    /// have gaps: if an articulation is removed from the list while it has a zone, leave() isn't called, so the other
    /// indexes don't change.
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
