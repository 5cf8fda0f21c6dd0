// Plays a MIDI file with the plug-in, and writes outputs 1 and 2 to a Wave file.

#include "PluginHost.h"

#include <juce_audio_formats/juce_audio_formats.h>

#include <iostream>

namespace
{

constexpr double sampleRate = 48000;
constexpr int blockFrames = 512;
constexpr double secondsToDieAway = 3;

[[noreturn]] void fail(const char* what, const juce::File& file)
{
    throw std::runtime_error((what + file.getFullPathName()).toStdString());
}

juce::MidiMessageSequence readMidiFile(const juce::File& file)
{
    juce::FileInputStream stream(file);
    juce::MidiFile midi;
    if (!stream.openedOk() || !midi.readFrom(stream))
        fail("Cannot read the MIDI file ", file);
    midi.convertTimestampTicksToSeconds();

    juce::MidiMessageSequence events;
    for (int track = 0; track < midi.getNumTracks(); ++track)
        events.addSequence(*midi.getTrack(track), 0);
    return events;
}

void writeWaveFile(const juce::File& file, const juce::AudioBuffer<float>& audio, int firstFrame)
{
    juce::MemoryBlock bytes;
    std::unique_ptr<juce::AudioFormatWriter> writer(
        juce::WavAudioFormat().createWriterFor(new juce::MemoryOutputStream(bytes, false), sampleRate, 2, 24, {}, 0));
    writer->writeFromAudioSampleBuffer(audio, firstFrame, audio.getNumSamples() - firstFrame);
    writer.reset();

    juce::FileOutputStream stream(file);
    const bool isWritten = stream.openedOk() && stream.setPosition(0) && stream.truncate().wasOk() &&
                           stream.write(bytes.getData(), bytes.getSize());
    stream.flush();
    if (!isWritten || stream.getStatus().failed())
        fail("Cannot write ", file);
}

void play(const juce::File& bundle, const juce::File& project, const juce::File& midi, const juce::File& wave)
{
    // Check the project here, because the plug-in ignores invalid projects and would play silence.
    if (!juce::JSON::parse(project).isObject())
        fail("Cannot read the project ", project);
    const auto events = readMidiFile(midi);

    hosttool::PluginHost host(bundle, sampleRate, blockFrames);
    host.loadProject(project.loadFileAsString().toStdString());
    const auto audio = host.render(events, events.getEndTime() + secondsToDieAway);
    writeWaveFile(wave, audio, std::min(host.getPlugin().getLatencySamples(), audio.getNumSamples()));
}

} // namespace

int main(int argc, char** argv)
{
    if (argc != 5)
    {
        std::cerr << "Usage: vesk-host <plug-in.lv2> <project> <input.mid> <output.wav>\n";
        return 2;
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    const auto argument = [argv](int index)
    { return juce::File::getCurrentWorkingDirectory().getChildFile(juce::String::fromUTF8(argv[index])); };
    try
    {
        play(argument(1), argument(2), argument(3), argument(4));
        return 0;
    }
    catch (const std::exception& failure)
    {
        std::cerr << failure.what() << '\n';
        return 1;
    }
}
