#include "Phrase.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <fstream>

namespace piano
{
namespace
{

constexpr int channel = 1;
constexpr int sustainPedal = 64;
constexpr int eighthsPerBar = 6;
constexpr double leadInSeconds = 0.2;
/// In seconds after the beginning of a chord. The pedal is released for the new chord, and pressed again as soon as the
/// dampers have stopped the old one.
constexpr double pedalUpSeconds = 0.02, pedalDownSeconds = 0.2;
constexpr int bassBelowTune = 14, chordBelowTune = 26;

struct TuneNote
{
    int key, eighths, velocity;
};

struct Bar
{
    /// The duration of an eighth note.
    double seconds;
    /// One key for each eighth note. The first one is the bass.
    std::array<int, eighthsPerBar> chord;
    std::vector<TuneNote> tune;
    /// If this is true, the melody and the bass are also played one octave lower.
    bool isInOctaves = false;
};

// These bars are in E flat major.
const std::array<Bar, 7> bars{{
    {0.36, {39, 46, 55, 58, 63, 58}, {{70, 2, 62}, {79, 3, 74}, {77, 1, 64}}},
    {0.34, {36, 43, 51, 58, 63, 55}, {{75, 3, 70}, {74, 1, 62}, {75, 1, 69}, {79, 1, 77}}},
    {0.33, {32, 44, 51, 56, 60, 63}, {{84, 3, 88}, {82, 1, 78}, {80, 1, 76}, {79, 1, 80}}},
    {0.33, {31, 43, 50, 55, 59, 65}, {{77, 2, 86}, {79, 1, 90}, {83, 1, 97}, {86, 2, 104}}, true},
    {0.35, {36, 43, 51, 55, 60, 63}, {{87, 3, 116}, {86, 1, 100}, {84, 1, 94}, {79, 1, 86}}, true},
    {0.37, {41, 48, 56, 60, 63, 60}, {{80, 3, 80}, {79, 1, 68}, {77, 1, 64}, {72, 1, 58}}},
    {0.43, {34, 46, 53, 56, 62, 56}, {{79, 2, 66}, {77, 3, 58}, {75, 1, 48}}},
}};

/// The last bar contains a single chord, whose notes begin one after the other.
constexpr std::array lastChord{27, 39, 46, 55, 63, 67, 70, 75, 82, 87, 91, 99};
constexpr double rollSeconds = 0.13, lastChordSeconds = 5.5;
constexpr int lastChordVelocity = 54;

void addNote(juce::MidiMessageSequence& track, int key, int velocity, double time, double seconds)
{
    track.addEvent(juce::MidiMessage::noteOn(channel, key, static_cast<juce::uint8>(velocity)), time);
    track.addEvent(juce::MidiMessage::noteOff(channel, key), time + 0.95 * seconds);
}

void addPedal(juce::MidiMessageSequence& track, double time, double seconds)
{
    track.addEvent(juce::MidiMessage::controllerEvent(channel, sustainPedal, 127), time + pedalDownSeconds);
    track.addEvent(juce::MidiMessage::controllerEvent(channel, sustainPedal, 0), time + seconds + pedalUpSeconds);
}

void addBar(juce::MidiMessageSequence& track, const Bar& bar, double time)
{
    addPedal(track, time, eighthsPerBar * bar.seconds);
    const int bassVelocity = bar.tune.front().velocity - bassBelowTune;
    addNote(track, bar.chord.front(), bassVelocity, time, bar.seconds);
    if (bar.isInOctaves && bar.chord.front() - 12 >= 21)
        addNote(track, bar.chord.front() - 12, bassVelocity, time, bar.seconds);

    for (int eighth = 0; const auto [key, eighths, velocity] : bar.tune)
    {
        addNote(track, key, velocity, time + eighth * bar.seconds, eighths * bar.seconds);
        if (bar.isInOctaves)
            addNote(track, key - 12, velocity - bassBelowTune, time + eighth * bar.seconds, eighths * bar.seconds);
        for (const int end = eighth + eighths; eighth < end; ++eighth)
            if (eighth > 0)
                addNote(track, bar.chord.at(eighth), velocity - chordBelowTune, time + eighth * bar.seconds,
                        bar.seconds);
    }
}

/// The time stamps of the result are in seconds.
juce::MidiMessageSequence compose()
{
    juce::MidiMessageSequence track;
    double time = leadInSeconds;
    for (const Bar& bar : bars)
    {
        addBar(track, bar, time);
        time += eighthsPerBar * bar.seconds;
    }
    addPedal(track, time, lastChordSeconds);
    for (int i = 0; const int key : lastChord)
    {
        addNote(track, key, lastChordVelocity - i, time + i * rollSeconds, 4 * rollSeconds);
        ++i;
    }
    return track;
}

} // namespace

void writePhrase(const std::filesystem::path& file)
{
    // The file doesn't contain a tempo, so the default of two quarter notes per second applies.
    constexpr int ticksPerQuarter = 480;
    const auto track = compose();
    for (auto* event : track)
        event->message.setTimeStamp(std::round(event->message.getTimeStamp() * 2 * ticksPerQuarter));

    juce::MidiFile midi;
    midi.setTicksPerQuarterNote(ticksPerQuarter);
    midi.addTrack(track);
    juce::MemoryOutputStream bytes;
    midi.writeTo(bytes);

    std::ofstream stream(file, std::ios::binary);
    stream.write(static_cast<const char*>(bytes.getData()), static_cast<std::streamsize>(bytes.getDataSize()));
    stream.close();
    if (!stream)
        throw std::runtime_error("Can't write " + file.string() + ".");
}

} // namespace piano
