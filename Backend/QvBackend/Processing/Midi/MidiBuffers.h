// Moving MIDI events between buffers on the audio thread. Nothing here allocates while the destination has room,
// and all takes linear time, which `addEvent` for each event does not.

#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <span>

namespace Sampler
{

/// An empty buffer with room for some thousand events. It keeps that room through `clear()`, and hands it on through
/// `swapWith()`; copying loses it, and so does `clear(start, count)`.
class ReservedMidiBuffer : public juce::MidiBuffer
{
public:
    ReservedMidiBuffer() { ensureSize(48 * 1024); }
    ReservedMidiBuffer(const ReservedMidiBuffer&) = delete;
    ReservedMidiBuffer& operator=(const ReservedMidiBuffer&) = delete;
};

/// Adds an event behind all that are there, with bytes of our own at its end. A host's event has none: JUCE leaves no
/// more than a channel event's own bytes when it is added to a buffer.
void appendEvent(juce::MidiBuffer& destination, const juce::MidiMessageMetadata& event, int position,
                 std::span<const std::uint8_t> ownBytes);

/// Copies a run of another buffer's events to `shift` samples later, behind those that are there. None lands before 0.
void copyEvents(juce::MidiBufferIterator first, juce::MidiBufferIterator last, juce::MidiBuffer& destination,
                int shift);

/// Copies such a run to the start of a later block, in order and behind those that are there.
void carryOver(juce::MidiBufferIterator first, juce::MidiBufferIterator last, juce::MidiBuffer& destination);

/// Moves all events to their own positions in another buffer, behind those that are there. None lands before 0.
void moveEvents(juce::MidiBuffer& source, juce::MidiBuffer& destination);

/// Moves events that missed their block to the start of a later one, in order and behind those that are there.
void carryOver(juce::MidiBuffer& late, juce::MidiBuffer& destination);

/// Moves all queued events into `count` samples of a block: the first to `start`, the others spread in proportion to
/// their time stamps.
void spreadOver(juce::MidiBuffer& queue, juce::MidiBuffer& block, int start, int count);

/// The first event of the run that doesn't lie before the position.
juce::MidiBufferIterator findEventFrom(juce::MidiBufferIterator first, juce::MidiBufferIterator last, int position);

} // namespace Sampler
