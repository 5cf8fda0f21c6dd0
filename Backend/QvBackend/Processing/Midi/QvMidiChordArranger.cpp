#include "QvBackend/Processing/Midi/QvMidiChordArranger.h"

#include "QvBackend/Processing/Midi/MidiStatus.h"
#include "QvBackend/Processing/Midi/QvMidiChords.h"

#include <algorithm>

namespace Sampler
{
namespace
{

using Voice = QvMidiChordArranger::Voice;

constexpr int middleRange = 1;
constexpr int highRange = 2;
/// Moves the lead voices up, so that they are often an octave higher than the other voices. placeInRange() adds this
/// number of semitones to the middle key of a lead voice before it selects the octave.
constexpr int leadLift = 7;

int highestKey(const Voice& voice)
{
    return std::max(voice.keyRangeLow, voice.keyRangeHigh);
}

int middleKey(const Voice& voice)
{
    return voice.keyRangeLow + (highestKey(voice) - voice.keyRangeLow) / 2;
}

int octaveOf(int note)
{
    return note / 12 * 12;
}

/// Returns the note with this pitch class in the octave that `range` selects. This is the octave of the voice's lowest
/// key, of its highest key, or of the key that is `middleLift` semitones above its middle key. If the note is outside
/// the voice's keys, it is moved by one octave.
HeldNote placeInRange(const Voice& voice, int pitchClass, int range, int middleLift)
{
    const int pivot = range == highRange     ? highestKey(voice)
                      : range == middleRange ? middleKey(voice) + middleLift
                                             : voice.keyRangeLow;
    const int note = octaveOf(pivot) + pitchClass;
    return {note > highestKey(voice) ? note - 12 : note < voice.keyRangeLow ? note + 12 : note, voice.midiChannel};
}

void addEvents(juce::MidiBuffer& midi, int status, const HeldNotes& notes, const HeldNotes& except = {})
{
    for (const HeldNote& held : notes)
        if (std::ranges::find(except, held) == except.end())
            midi.addEvent({status | (std::clamp(held.midiChannel, 1, 16) - 1), held.noteNumber & 0x7f, 127},
                          midi.getNumEvents());
}

} // namespace

juce::MidiBuffer QvMidiChordArranger::getChord(std::string_view name, int root, int leadReference, int bassReference,
                                               const Source& source, std::span<const Voice> chordVoices,
                                               std::span<const Voice> leadVoices, std::span<const Voice> bassVoices)
{
    const QvMidiChord* const chord = QvMidiChords::find(name);
    HeldNotes notes;
    for (const Voice& voice : chordVoices)
    {
        const int interval = chord != nullptr ? chord->intervals[notes.size() % chord->intervals.size()] : 0;
        notes.push_back({octaveOf(middleKey(voice)) + root % 12 + interval, voice.midiChannel});
    }
    for (const Voice& voice : leadVoices)
        notes.push_back(placeInRange(voice, leadReference, source.leadVoiceRange, leadLift));
    for (const Voice& voice : bassVoices)
        notes.push_back(placeInRange(voice, bassReference, source.bassVoiceRange, 0));

    juce::MidiBuffer midi;
    addEvents(midi, noteOffStatus, currentlyGeneratedNotes, source.retrigger ? HeldNotes() : notes);
    addEvents(midi, noteOnStatus, notes, source.retrigger ? HeldNotes() : currentlyGeneratedNotes);
    currentlyGeneratedNotes = std::move(notes);
    return midi;
}

juce::MidiBuffer QvMidiChordArranger::getReleaseAllChordsBuffer(bool forget)
{
    juce::MidiBuffer midi;
    addEvents(midi, noteOffStatus, currentlyGeneratedNotes);
    if (forget)
        currentlyGeneratedNotes.clear();
    return midi;
}

} // namespace Sampler
