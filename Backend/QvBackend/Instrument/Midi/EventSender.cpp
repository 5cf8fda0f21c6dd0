#include "QvBackend/Instrument/Midi/EventSender.h"

#include "ExtendedEngine.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Processing/Midi/SentTranspositions.h"

namespace Sampler
{

namespace
{

constexpr std::uint16_t port = 0;

ChannelEvent withNote(ChannelEvent event, std::uint8_t note)
{
    event.data1 = note;
    return event;
}

} // namespace

void EventSender::beginNote(const ChannelEvent& noteOn)
{
    // If a key is pressed twice without a note-off in between, the next note-off only ends the new note. So if the
    // transposition has changed since the first note-on, end the old note now.
    if (wasTransposedMeanwhile(noteOn))
        endOwnNote(noteOn);
    getSoundingNote(noteOn) = transpose(noteOn);
}

std::optional<ChannelEvent> EventSender::claimNote(const ChannelEvent& note, SentTranspositions& sent) const
{
    if (!sent.claim(instrument.getMidiInput().transposition))
        return std::nullopt;
    return withNote(note, transpose(note));
}

void EventSender::sendNoteOff(const ChannelEvent& noteOff, SentTranspositions& sent)
{
    // If the transposition has changed since the key was pressed, another instrument may be playing the same note for a
    // different key. So end the note only in this instrument.
    if (wasTransposedMeanwhile(noteOff))
        return endOwnNote(noteOff);

    getSoundingNote(noteOff).reset();
    if (const auto transposed = claimNote(noteOff, sent))
        send(*transposed);
}

void EventSender::endOwnNote(const ChannelEvent& note)
{
    const auto sounding = std::exchange(getSoundingNote(note), std::nullopt);
    if (!sounding)
        return;

    const auto patches = instrument.patchSet.snapshot();
    ExtendedEngine& engine = instrument.getEngine();
    // Lock the engine, so that the indices of the patches don't change.
    const std::lock_guard lock(engine);
    for (const auto& patch : patches)
        if (const int index = patch->getPatchIndex(); index >= 0)
            engine.sfzPlayerGeneratorSendMIDIChannelEventToPatch(Engine::sfzPlayerName, index, note.sampleOffset, port,
                                                                 note.channel, ChannelEvent::noteOff, *sounding,
                                                                 note.data2);
}

void EventSender::sendKeyPressure(const ChannelEvent& pressure)
{
    send(withNote(pressure, getSoundingNote(pressure).value_or(transpose(pressure))));
}

void EventSender::send(const ChannelEvent& event) const
{
    instrument.getEngine().sfzPlayerGeneratorSendMIDIChannelEvent(Engine::sfzPlayerName, event.sampleOffset, port,
                                                                  event.channel, event.type, event.data1, event.data2);
}

std::optional<std::uint8_t>& EventSender::getSoundingNote(const ChannelEvent& event)
{
    return transposedNotes[event.channel - 1][event.data1];
}

std::uint8_t EventSender::transpose(const ChannelEvent& event) const
{
    return static_cast<std::uint8_t>(instrument.getMidiInput().transpose(event.data1));
}

bool EventSender::wasTransposedMeanwhile(const ChannelEvent& event)
{
    const auto sounding = getSoundingNote(event);
    return sounding && *sounding != transpose(event);
}

} // namespace Sampler
