#include "Standalone/MidiInputQueue.h"

#include <algorithm>

namespace Sampler
{

namespace
{

/// If the device stops requesting blocks, the queue fills up. When it contains more bytes than this, new notes are
/// ignored. Other events are added until the queue is twice as large, so that all queued notes can still end.
constexpr int roomInBytes = 16 * 1024;
constexpr double longestWaitInFrames = 1 << 30;

bool isRelease(const juce::MidiMessage& message)
{
    return message.isNoteOff() || message.isAllNotesOff() || message.isSustainPedalOff() ||
           message.isSostenutoPedalOff();
}

/// Returns true if the older event is no longer needed once the newer event is in the queue. If a pedal is released and
/// pressed again, the release is still needed, because it ends notes.
bool replaces(const juce::MidiMessage& newer, const juce::MidiMessageMetadata& older)
{
    const auto* bytes = newer.getRawData();
    const bool isAlone = older.numBytes < 3 || newer.isPitchWheel();
    return older.data[0] == bytes[0] && (isAlone || older.data[1] == bytes[1]) &&
           (isRelease(newer) || !isRelease(older.getMessage()));
}

} // namespace

void MidiInputQueue::start(double sampleRate)
{
    ReservedMidiBuffer waiting;
    const juce::ScopedLock held(lock);
    carryOver(events, waiting);
    events.swapWith(waiting);
    framesPerMillisecond = sampleRate / 1000;
    lastBlockTime = juce::Time::getMillisecondCounterHiRes();
}

void MidiInputQueue::stop()
{
    const juce::ScopedLock held(lock);
    framesPerMillisecond = 0;
}

void MidiInputQueue::add(const juce::MidiMessage& message)
{
    const juce::ScopedLock held(lock);
    const auto fits = [&](int room) { return events.data.size() + message.getRawDataSize() <= room; };
    if (framesPerMillisecond == 0 || !fits(roomInBytes))
    {
        if (message.isNoteOn())
            return;
        removeReplaced(message);
    }
    if (fits(2 * roomInBytes))
        events.addEvent(message, std::max(getFramesSinceLastBlock(), events.getLastEventTime()));
}

void MidiInputQueue::removeReplaced(const juce::MidiMessage& newer)
{
    const auto replaced =
        std::find_if(events.begin(), events.end(), [&](const auto& older) { return replaces(newer, older); });
    if (replaced == events.end())
        return;
    ReservedMidiBuffer others;
    copyEvents(events.begin(), replaced, others, 0);
    copyEvents(std::next(replaced), events.end(), others, 0);
    events.swapWith(others);
}

void MidiInputQueue::drainInto(juce::MidiBuffer& block, int frameCount)
{
    const juce::ScopedLock held(lock);
    copyEvents(events.begin(), events.end(), block, frameCount - 1 - getFramesSinceLastBlock());
    events.clear();
    lastBlockTime = juce::Time::getMillisecondCounterHiRes();
}

int MidiInputQueue::getFramesSinceLastBlock() const
{
    const double frames = (juce::Time::getMillisecondCounterHiRes() - lastBlockTime) * framesPerMillisecond;
    return static_cast<int>(std::min(frames, longestWaitInFrames));
}

} // namespace Sampler
