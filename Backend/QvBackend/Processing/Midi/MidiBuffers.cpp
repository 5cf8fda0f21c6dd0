#include "QvBackend/Processing/Midi/MidiBuffers.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace Sampler
{
namespace
{

/// A juce::MidiBuffer stores each event in `data` as a header and the event's bytes. The header consists of the event's
/// position and the number of bytes.
constexpr int headerSize = sizeof(std::int32_t) + sizeof(std::uint16_t);

/// Writes the header of an event, and returns the address for the event's bytes.
std::uint8_t* writeHeader(std::uint8_t* target, int position, int byteCount)
{
    juce::writeUnaligned<std::int32_t>(target, position);
    juce::writeUnaligned<std::uint16_t>(target + sizeof(std::int32_t), static_cast<std::uint16_t>(byteCount));
    return target + headerSize;
}

/// Copies an event to `target`, and returns the address for the next event. The original event may be in the same
/// buffer, but not before `target`.
std::uint8_t* writeEvent(std::uint8_t* target, const juce::MidiMessageMetadata& event, int position)
{
    std::uint8_t* bytes = writeHeader(target, position, event.numBytes);
    std::memmove(bytes, event.data, static_cast<std::size_t>(event.numBytes));
    return bytes + event.numBytes;
}

/// Copies events into `destination`, which is sorted by position. `place` converts the old position of each event into
/// its new position, and must keep the events in order.
template <typename Place>
void merge(juce::MidiBufferIterator first, juce::MidiBufferIterator last, juce::MidiBuffer& destination, Place place)
{
    int addedSize = 0;
    for (auto event = first; event != last; ++event)
        addedSize += headerSize + (*event).numBytes;

    // Make room for the new events at the beginning of the buffer, which moves the existing events to the end. Then
    // write all events in the right order, starting at the beginning.
    destination.data.insertMultiple(0, 0, addedSize);
    std::uint8_t* target = destination.data.begin();
    juce::MidiBufferIterator old(target + addedSize);
    for (; first != last; ++first)
    {
        const int position = place((*first).samplePosition);
        while (old != destination.end() && (*old).samplePosition <= position)
        {
            const auto event = *old++;
            target = writeEvent(target, event, event.samplePosition);
        }
        target = writeEvent(target, *first, position);
    }
}

} // namespace

void appendEvent(juce::MidiBuffer& destination, const juce::MidiMessageMetadata& event, int position,
                 std::span<const std::uint8_t> ownBytes)
{
    const int start = destination.data.size(), byteCount = event.numBytes + static_cast<int>(ownBytes.size());
    destination.data.insertMultiple(start, 0, headerSize + byteCount);
    std::uint8_t* bytes = writeHeader(destination.data.begin() + start, position, byteCount);
    std::ranges::copy(ownBytes, std::copy_n(event.data, event.numBytes, bytes));
}

void copyEvents(juce::MidiBufferIterator first, juce::MidiBufferIterator last, juce::MidiBuffer& destination, int shift)
{
    merge(first, last, destination, [shift](int position) { return std::max(position, -shift) + shift; });
}

void carryOver(juce::MidiBufferIterator first, juce::MidiBufferIterator last, juce::MidiBuffer& destination)
{
    merge(first, last, destination, [](int) { return 0; });
}

void moveEvents(juce::MidiBuffer& source, juce::MidiBuffer& destination)
{
    copyEvents(source.begin(), source.end(), destination, 0);
    source.clear();
}

void carryOver(juce::MidiBuffer& late, juce::MidiBuffer& destination)
{
    carryOver(late.begin(), late.end(), destination);
    late.clear();
}

void spreadOver(juce::MidiBuffer& queue, juce::MidiBuffer& block, int start, int count)
{
    const double first = queue.getFirstEventTime();
    const double scale = count / (queue.getLastEventTime() - first + 1.0);
    const auto place = [&](int time)
    {
        // Rounds halves to the nearest even number, as juce::roundToInt() does.
        const auto offset = static_cast<int>(std::nearbyint(scale * (time - first)));
        return start + std::max(0, std::min(offset, count - 1));
    };
    merge(queue.begin(), queue.end(), block, place);
    queue.clear();
}

juce::MidiBufferIterator findEventFrom(juce::MidiBufferIterator first, juce::MidiBufferIterator last, int position)
{
    return std::find_if(first, last, [position](const auto& event) { return event.samplePosition >= position; });
}

} // namespace Sampler
