#include "QvBackend/Processing/Midi/SamplerMidiKeyboardState.h"

#include "QvBackend/Processing/Midi/MidiStatus.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace Sampler
{
namespace
{

constexpr int modWheelController = 1;

bool isNote(int note)
{
    return note >= 0 && note < 128;
}

int channelIndex(int channel)
{
    return std::clamp(channel, 1, 16) - 1;
}

std::uint16_t channelBit(int channel)
{
    return static_cast<std::uint16_t>(1 << channelIndex(channel));
}

/// Check this before you create a juce::MidiMessage on the audio thread, because longer events may allocate memory.
bool isThreeByteMessage(const juce::MidiMessageMetadata& event)
{
    return event.numBytes == 3;
}

/// Calls the listeners in reverse order. A listener may remove itself during its call.
template <typename Call>
void callLastFirst(const juce::Array<SamplerMidiKeyboardStateListener*>& listeners, Call call)
{
    for (int index = listeners.size() - 1; index >= 0; index = std::min(index, listeners.size()) - 1)
        call(*listeners[index]);
}

} // namespace

void SamplerMidiKeyboardState::queue(std::initializer_list<int> bytes, std::uint32_t time)
{
    std::array<std::uint8_t, 8> data{};
    std::ranges::transform(bytes, data.begin(), [](int byte) { return static_cast<std::uint8_t>(byte); });

    const juce::ScopedLock held(lock);
    if (eventsToAdd.isEmpty())
        firstEventTime = time;
    eventsToAdd.addEvent(data.data(), static_cast<int>(bytes.size()), static_cast<int>(time - firstEventTime));
}

void SamplerMidiKeyboardState::queueOnChannels(int channel, int status, int data1, int data2)
{
    const juce::ScopedLock held(lock);
    const std::uint32_t now = clock();
    for (int index = 0; index < 16; ++index)
        if (channel == 0 || index == channelIndex(channel))
            queue({status | index, data1 & 0x7f, data2 & 0x7f}, now);
}

void SamplerMidiKeyboardState::queueCustomEvent(CustomMidiEvent event)
{
    queue({0xf0, event.getData()[0], event.getData()[1], 0xf7}, clock());
}

void SamplerMidiKeyboardState::noteOn(int channel, int note, float velocity)
{
    if (!isNote(note))
        return;
    const juce::ScopedLock held(lock);
    const int velocityByte = std::clamp(juce::roundToInt(127.0f * velocity), 0, 127);
    queue({noteOnStatus | channelIndex(channel), note, velocityByte}, clock());
    noteOnInternal(channel, note, velocity);
}

void SamplerMidiKeyboardState::noteOff(int channel, int note, float velocity)
{
    const juce::ScopedLock held(lock);
    if (!isNoteOn(channel, note))
        return;
    queue({noteOffStatus | channelIndex(channel), note, 0}, clock());
    noteOffInternal(channel, note, velocity);
}

void SamplerMidiKeyboardState::allNotesOff(int channel)
{
    const juce::ScopedLock held(lock);
    for (int index = 0; index < 16; ++index)
        if (channel <= 0 || index == channelIndex(channel))
            for (int note = 0; note < 128; ++note)
                noteOff(index + 1, note, 0.0f);
}

void SamplerMidiKeyboardState::pitchBend(int channel, int value)
{
    queueOnChannels(channel, pitchWheelStatus, value, value >> 7);
}

void SamplerMidiKeyboardState::modWheel(int channel, int value)
{
    queueOnChannels(channel, controllerStatus, modWheelController, value);
}

void SamplerMidiKeyboardState::variation(int channel, int controller, int value)
{
    if (channel != 0)
        queueOnChannels(channel, controllerStatus, controller, value);
}

void SamplerMidiKeyboardState::tempo(double beatsPerMinute)
{
    if (!std::isfinite(beatsPerMinute) || beatsPerMinute <= 0.0)
        return;
    const auto microseconds = static_cast<int>(std::min(60'000'000.0 / beatsPerMinute, double{0xffffff}));
    queue({0xff, 0x51, 3, microseconds >> 16, microseconds >> 8, microseconds}, clock());
}

void SamplerMidiKeyboardState::timesig(int numerator, int denominator)
{
    const int exponent = std::bit_width(static_cast<unsigned>(std::max(denominator, 1) - 1));
    queue({0xff, 0x58, 4, numerator, exponent, 1, 96}, clock());
}

void SamplerMidiKeyboardState::syncToHost(bool on)
{
    queueCustomEvent(CustomMidiEvent::createSyncToHostEvent(on));
}

void SamplerMidiKeyboardState::learnCC(bool on)
{
    queueCustomEvent(CustomMidiEvent::createLearnCCEvent(on));
}

void SamplerMidiKeyboardState::processNextMidiEvent(const juce::MidiMessage& message)
{
    const juce::ScopedLock held(lock);
    if (message.isNoteOn())
        noteOnInternal(message.getChannel(), message.getNoteNumber(), message.getFloatVelocity());
    else if (message.isNoteOff())
        noteOffInternal(message.getChannel(), message.getNoteNumber(), message.getFloatVelocity());
    else if (message.isResetAllControllers())
        resetAll(pitchBendValue, modWheelValue);
    else if (message.isAllNotesOff() || message.isAllSoundOff())
        for (int note = 0; note < 128; ++note)
            noteOffInternal(message.getChannel(), note, 0.0f);
    else
        updateWheels(message);
}

void SamplerMidiKeyboardState::processNextMidiBuffer(juce::MidiBuffer& block, int start, int count,
                                                     bool injectQueuedEvents)
{
    const juce::ScopedLock held(lock);
    for (const auto event : block)
        if (isThreeByteMessage(event))
            processNextMidiEvent(event.getMessage());

    if (injectQueuedEvents)
    {
        // Only update the wheels. The keys were already updated when the notes were queued.
        for (const auto event : eventsToAdd)
            if (isThreeByteMessage(event))
                updateWheels(event.getMessage());
        spreadOver(eventsToAdd, block, start, count);
    }
    eventsToAdd.clear();
}

void SamplerMidiKeyboardState::updateWheels(const juce::MidiMessage& message)
{
    if (message.isPitchWheel())
        pitchBendValue.set(message.getPitchWheelValue());
    else if (message.isControllerOfType(modWheelController))
        modWheelValue.set(message.getControllerValue());
}

void SamplerMidiKeyboardState::noteOnInternal(int channel, int note, float velocity)
{
    if (!isNote(note))
        return;
    noteStates[note] |= channelBit(channel);
    callLastFirst(listeners, [&](auto& listener) { listener.handleNoteOn(channel, note, velocity); });
}

void SamplerMidiKeyboardState::noteOffInternal(int channel, int note, float velocity)
{
    if (!isNoteOn(channel, note))
        return;
    noteStates[note] &= static_cast<std::uint16_t>(~channelBit(channel));
    callLastFirst(listeners, [&](auto& listener) { listener.handleNoteOff(channel, note, velocity); });
}

void SamplerMidiKeyboardState::handleEngineRestart()
{
    const juce::ScopedLock held(lock);
    for (int channel = 1; channel <= 16; ++channel)
        for (int note = 0; note < 128; ++note)
            noteOffInternal(channel, note, 0.0f);
    resetAll(pitchBendValue, modWheelValue);
}

void SamplerMidiKeyboardState::reset()
{
    const juce::ScopedLock held(lock);
    std::ranges::fill(noteStates, std::uint16_t{0});
    eventsToAdd.clear();
}

bool SamplerMidiKeyboardState::isNoteOn(int channel, int note) const
{
    return isNoteOnForChannels(channelBit(channel), note);
}

bool SamplerMidiKeyboardState::isNoteOnForChannels(int channelMask, int note) const
{
    return isNote(note) && (noteStates[note] & channelMask) != 0;
}

void SamplerMidiKeyboardState::addListener(SamplerMidiKeyboardStateListener* listener)
{
    const juce::ScopedLock held(lock);
    listeners.addIfNotAlreadyThere(listener);
}

void SamplerMidiKeyboardState::removeListener(SamplerMidiKeyboardStateListener* listener)
{
    const juce::ScopedLock held(lock);
    listeners.removeFirstMatchingValue(listener);
}

} // namespace Sampler
