// Sends an instrument's events to the engine, and sees to it that every note it began can end.

#pragma once

#include "QvBackend/Instrument/Midi/ChannelEvent.h"
#include "QvBackend/ModelTree/KeySet.h"

#include <array>
#include <optional>

namespace Sampler
{

class QvInstrumentModel;
class SentTranspositions;

/// A note is sent once for all instruments of one transposition, by the first of them. Each remembers for itself what
/// the key sounds as, since its transposition, channel or key switches may have changed by the time the key comes up.
///
/// Audio thread, under the MIDI mutex: allocates nothing.
class EventSender
{
public:
    explicit EventSender(const QvInstrumentModel& sendingInstrument) : instrument(sendingInstrument) {}

    /// For a note-on that may sound in the instrument's patches, whoever sends it.
    void beginNote(const ChannelEvent& noteOn);
    /// The transposed note, or nothing when another instrument has sent it.
    std::optional<ChannelEvent> claimNote(const ChannelEvent& note, SentTranspositions& sent) const;
    void sendNoteOff(const ChannelEvent& noteOff, SentTranspositions& sent);
    /// Ends what the event's key has begun, if anything, in this instrument's patches alone.
    void endOwnNote(const ChannelEvent& note);

    /// To the note that the key sounds as.
    void sendKeyPressure(const ChannelEvent& pressure);
    /// As it is.
    void send(const ChannelEvent& event) const;

private:
    std::optional<std::uint8_t>& getSoundingNote(const ChannelEvent& event);
    std::uint8_t transpose(const ChannelEvent& event) const;
    bool wasTransposedMeanwhile(const ChannelEvent& event);

    const QvInstrumentModel& instrument;
    /// For each channel, the notes that its held keys sound as.
    std::array<std::array<std::optional<std::uint8_t>, numberOfKeys>, ChannelEvent::numberOfChannels> transposedNotes{};
};

} // namespace Sampler
