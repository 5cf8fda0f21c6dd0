// Knows which keys are held and where the wheels are, so that the window can show them. Also sends the notes and
// controllers that the user plays in the window to the audio thread.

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

/// These functions are called on the thread that changed the note, which may be the audio thread. The keyboard state is
/// locked during the call. So return quickly, and don't wait for other threads or the disk.
class SamplerMidiKeyboardStateListener
{
public:
    virtual ~SamplerMidiKeyboardStateListener() = default;

    virtual void handleNoteOn(int /*channel*/, int /*note*/, float /*velocity*/) {}
    virtual void handleNoteOff(int /*channel*/, int /*note*/, float /*velocity*/) {}
};

/// Thread-safe. Channels are 1 to 16. Other numbers are replaced by the nearest channel, unless the comment of a
/// function says what channel 0 means there. Velocities are 0 to 1.
class SamplerMidiKeyboardState
{
public:
    using MillisecondClock = std::uint32_t (*)();

    explicit SamplerMidiKeyboardState(MillisecondClock eventClock = juce::Time::getMillisecondCounter)
        : clock(eventClock)
    {
    }

    /// The latest wheel positions that were received on any channel. They are updated when the block that contains the
    /// wheel's event is processed.
    Property<int> pitchBendValue{pitchWheelAtRest};
    Property<int> modWheelValue{modWheelAtRest};

    // These functions queue events for the next audio block.

    void noteOn(int channel, int note, float velocity);
    /// Does nothing if the note isn't held.
    void noteOff(int channel, int note, float velocity);
    /// For this function and the next two, channel 0 means all channels.
    void allNotesOff(int channel);
    void pitchBend(int channel, int value);
    void modWheel(int channel, int value);
    /// Does nothing if the channel is 0.
    void variation(int channel, int controller, int value);
    /// Ignores a tempo that isn't positive and finite.
    void tempo(double beatsPerMinute);
    void timesig(int numerator, int denominator);
    void syncToHost(bool on);
    void learnCC(bool on);

    /// Updates the keys and wheels, but doesn't queue the event.
    void processNextMidiEvent(const juce::MidiMessage& message);

    /// Called on the audio thread. Updates the keys and wheels from the events of the block, and empties the queue. If
    /// `injectQueuedEvents` is true, the queued events are added to the block. Otherwise they are lost.
    void processNextMidiBuffer(juce::MidiBuffer& block, int start, int count, bool injectQueuedEvents);

    /// Call this after the engine has ended all notes and reset its controllers. Releases all keys, and returns the
    /// wheels to their resting positions.
    void handleEngineRestart();

    /// Forgets held notes and queued events without calling the listeners.
    void reset();

    bool isNoteOn(int channel, int note) const;
    /// Bit 0 of the mask is channel 1.
    bool isNoteOnForChannels(int channelMask, int note) const;

    /// The listener that was added last is called first.
    void addListener(SamplerMidiKeyboardStateListener* listener);
    /// The listener isn't called any more after this function has returned.
    void removeListener(SamplerMidiKeyboardStateListener* listener);

private:
    void queue(std::initializer_list<int> bytes, std::uint32_t time);
    void queueOnChannels(int channel, int status, int data1, int data2);
    void queueCustomEvent(CustomMidiEvent event);

    void updateWheels(const juce::MidiMessage& message);
    void noteOnInternal(int channel, int note, float velocity);
    void noteOffInternal(int channel, int note, float velocity);

    const MillisecondClock clock;
    juce::CriticalSection lock;
    /// The channels on which each note is held. Bit 0 is channel 1.
    std::array<std::atomic<std::uint16_t>, 128> noteStates{};
    /// The time stamps are the milliseconds since `firstEventTime`. So they stay correct when the clock overflows.
    ReservedMidiBuffer eventsToAdd;
    std::uint32_t firstEventTime = 0;
    juce::Array<SamplerMidiKeyboardStateListener*> listeners;
};

} // namespace Sampler
