// The notes and wheels of an instance as its views show them, and the way from the views into the audio stream.

#pragma once

#include "Backend/Model/Property.h"
#include "QvBackend/Processing/Midi/CustomMidiEvent.h"
#include "QvBackend/Processing/Midi/MidiBuffers.h"
#include "QvBackend/Processing/Midi/WheelsAtRest.h"

#include <array>
#include <atomic>
#include <initializer_list>

namespace Sampler
{

/// Called on the thread that changed the note, which may be the audio thread, with the state's lock held: don't wait
/// for anything.
class SamplerMidiKeyboardStateListener
{
public:
    virtual ~SamplerMidiKeyboardStateListener() = default;

    virtual void handleNoteOn(int /*channel*/, int /*note*/, float /*velocity*/) {}
    virtual void handleNoteOff(int /*channel*/, int /*note*/, float /*velocity*/) {}
};

/// Any thread may use it. Channels are 1 to 16, and others are taken to the nearest of these unless the operation says
/// what 0 means. Velocities are 0 to 1.
class SamplerMidiKeyboardState
{
public:
    using MillisecondClock = std::uint32_t (*)();

    explicit SamplerMidiKeyboardState(MillisecondClock eventClock = juce::Time::getMillisecondCounter)
        : clock(eventClock)
    {
    }

    /// The last values that reached a block, on any channel.
    Property<int> pitchBendValue{pitchWheelAtRest};
    Property<int> modWheelValue{modWheelAtRest};

    // These queue events for the next block.

    void noteOn(int channel, int note, float velocity);
    /// Only for a note that is held.
    void noteOff(int channel, int note, float velocity);
    /// Channel 0 is every channel.
    void allNotesOff(int channel);
    void pitchBend(int channel, int value);
    void modWheel(int channel, int value);
    /// Channel 0 is none.
    void variation(int channel, int controller, int value);
    /// Ignores a tempo that isn't positive and finite.
    void tempo(double beatsPerMinute);
    void timesig(int numerator, int denominator);
    void syncToHost(bool on);
    void learnCC(bool on);

    /// Follows one event without queueing it.
    void processNextMidiEvent(const juce::MidiMessage& message);

    /// Audio thread. Follows the block's events, then empties the queue: into the block, if `injectQueuedEvents`.
    void processNextMidiBuffer(juce::MidiBuffer& block, int start, int count, bool injectQueuedEvents);

    /// For an engine that has ended every note and reset its controllers: the keys come up, and the wheels go to rest.
    void followRestart();

    /// Forgets held notes and queued events, and tells nobody.
    void reset();

    bool isNoteOn(int channel, int note) const;
    /// Bit 0 of the mask is channel 1.
    bool isNoteOnForChannels(int channelMask, int note) const;

    /// The last one added is called first.
    void addListener(SamplerMidiKeyboardStateListener* listener);
    /// No call reaches the listener after this.
    void removeListener(SamplerMidiKeyboardStateListener* listener);

private:
    void queue(std::initializer_list<int> bytes, std::uint32_t time);
    void queueOnChannels(int channel, int status, int data1, int data2);
    void queueCustomEvent(CustomMidiEvent event);

    void followWheels(const juce::MidiMessage& message);
    void noteOnInternal(int channel, int note, float velocity);
    void noteOffInternal(int channel, int note, float velocity);

    const MillisecondClock clock;
    juce::CriticalSection lock;
    /// For each note, one bit for each channel.
    std::array<std::atomic<std::uint16_t>, 128> noteStates{};
    /// Stamped with the milliseconds since `firstEventTime`, so that the clock may wrap.
    ReservedMidiBuffer eventsToAdd;
    std::uint32_t firstEventTime = 0;
    juce::Array<SamplerMidiKeyboardStateListener*> listeners;
};

} // namespace Sampler
