#include "Standalone/MidiInputQueue.h"

namespace Sampler
{

namespace
{

/// For a device that asks for no more blocks. Releases have twice the room, so that every note that is queued can end.
constexpr int roomInBytes = 16 * 1024;
constexpr double longestWaitInFrames = 1 << 30;

bool isRelease(const juce::MidiMessage& message)
{
    return message.isNoteOff() || message.isAllNotesOff() || message.isSustainPedalOff() ||
           message.isSostenutoPedalOff();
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
    const int room = isRelease(message) ? 2 * roomInBytes : framesPerMillisecond > 0 ? roomInBytes : 0;
    if (events.data.size() + message.getRawDataSize() <= room)
        events.addEvent(message, std::max(getFramesSinceLastBlock(), events.getLastEventTime()));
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
