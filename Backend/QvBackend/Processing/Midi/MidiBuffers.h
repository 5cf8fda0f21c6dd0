// Copies and moves MIDI events between buffers on the audio thread. These functions don't allocate memory as long as
// the destination has room. They are also faster than juce::MidiBuffer::addEvent(), which searches the whole buffer for
// each event.

#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <span>

namespace Sampler
{

/// A buffer with reserved memory for several thousand events. clear() keeps the memory, and swapWith() passes it to the
/// other buffer. Don't copy the buffer or call clear(start, count), because both lose the reserved memory.
class ReservedMidiBuffer : public juce::MidiBuffer
{
public:
    ReservedMidiBuffer() { ensureSize(48 * 1024); }
    ReservedMidiBuffer(const ReservedMidiBuffer&) = delete;
    ReservedMidiBuffer& operator=(const ReservedMidiBuffer&) = delete;
};

/// Adds an event at the end of the buffer, and appends `ownBytes` to its MIDI message. If the event is a note that a
/// script has generated, these additional bytes say which scripts have caused the note (see NoteSenders.h). Notes from
/// the host never have additional bytes, because they are added with juce::MidiBuffer::addEvent(), which removes such
/// bytes.
void appendEvent(juce::MidiBuffer& destination, const juce::MidiMessageMetadata& event, int position,
                 std::span<const std::uint8_t> ownBytes);

/// Copies events to another buffer, and adds `shift` to their positions. Negative results become 0. At equal positions,
/// the events that are already in the buffer stay first.
void copyEvents(juce::MidiBufferIterator first, juce::MidiBufferIterator last, juce::MidiBuffer& destination,
                int shift);

/// Copies events to the start of a block, because they came too late for their own block. The copies keep their order,
/// and follow the events that are already at the start.
void carryOver(juce::MidiBufferIterator first, juce::MidiBufferIterator last, juce::MidiBuffer& destination);

/// Moves all events to another buffer. Negative positions become 0, and all other positions stay the same. At equal
/// positions, the events that are already in the buffer stay first.
void moveEvents(juce::MidiBuffer& source, juce::MidiBuffer& destination);

/// Like the other carryOver(), but copies all events of the buffer `late`, and then empties this buffer.
void carryOver(juce::MidiBuffer& late, juce::MidiBuffer& destination);

/// Moves all queued events into a block, and spreads them over `count` samples. The first event is placed at `start`,
/// and the others in proportion to their time stamps.
void spreadOver(juce::MidiBuffer& queue, juce::MidiBuffer& block, int start, int count);

/// Returns the first event at or after the position, or `last` if there is none.
juce::MidiBufferIterator findEventFrom(juce::MidiBufferIterator first, juce::MidiBufferIterator last, int position);

} // namespace Sampler
