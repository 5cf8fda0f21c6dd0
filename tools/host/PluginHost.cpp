#include "PluginHost.h"

namespace hosttool
{
namespace
{

struct TextRange
{
    std::size_t start, length;
};

/// Finds the state of the plug-in in the text that JUCE stores for an LV2 plug-in. This text is a Turtle document, in
/// which the state is a quoted string.
TextRange findPluginState(const std::string& turtle)
{
    const auto start = turtle.find_first_not_of('"', turtle.find('"', turtle.find("StateString")));
    if (start == std::string::npos)
        throw std::runtime_error("The plug-in hasn't returned a project.");
    return {start, turtle.find('"', start) - start};
}

} // namespace

PluginHost::PluginHost(const juce::File& bundle, double sampleRate, int blockFrames)
{
    // JUCE can only search whole folders for plug-ins, and prints a warning for all other files there. So create a
    // folder that contains only a link to this plug-in.
    const juce::TemporaryFile searchFolder;
    const auto link = searchFolder.getFile().getChildFile(bundle.getFileName());
    const juce::ScopeGuard removeLink{[&] { link.deleteFile(); }};
    if (searchFolder.getFile().createDirectory().failed() || !bundle.createSymbolicLink(link, false))
        throw std::runtime_error("Cannot write the folder for temporary files: " +
                                 searchFolder.getFile().getParentDirectory().getFullPathName().toStdString());

    juce::OwnedArray<juce::PluginDescription> descriptions;
    for (const auto& address : format.searchPathsForPlugins(searchFolder.getFile().getFullPathName(), false, false))
        format.findAllTypesForFile(descriptions, address);

    juce::String failure = "There is no plug-in with this name.";
    for (const auto* description : descriptions)
        if (plugin == nullptr && description->name == bundle.getFileNameWithoutExtension())
            plugin = format.createInstanceFromDescription(*description, sampleRate, blockFrames, failure);
    if (plugin == nullptr)
        throw std::runtime_error(("Cannot load " + bundle.getFullPathName() + ": " + failure).toStdString());

    plugin->enableAllBuses();
    plugin->setNonRealtime(true);
    plugin->setRateAndBufferSizeDetails(sampleRate, blockFrames);
    plugin->prepareToPlay(sampleRate, blockFrames);
}

std::string PluginHost::getHostState()
{
    juce::MemoryBlock state;
    plugin->getStateInformation(state);
    return state.toString().toStdString();
}

std::string PluginHost::saveProject()
{
    const auto turtle = getHostState();
    const auto [start, length] = findPluginState(turtle);
    juce::MemoryBlock project;
    project.fromBase64Encoding(turtle.substr(start, length));
    return {project.begin(), project.end()};
}

void PluginHost::loadProject(const std::string& text)
{
    auto turtle = getHostState();
    const auto [start, length] = findPluginState(turtle);
    turtle.replace(start, length, juce::MemoryBlock(text.data(), text.size()).toBase64Encoding().toStdString());
    plugin->setStateInformation(turtle.data(), static_cast<int>(turtle.size()));
}

juce::AudioBuffer<float> PluginHost::render(const juce::MidiMessageSequence& events, double seconds)
{
    const auto frameAt = [this](double time) { return juce::roundToInt(time * plugin->getSampleRate()); };
    juce::MidiBuffer allEvents;
    for (const auto* event : events)
        if (!event->message.isMetaEvent())
            allEvents.addEvent(event->message, frameAt(event->message.getTimeStamp()));

    juce::AudioBuffer<float> output(plugin->getTotalNumOutputChannels(), frameAt(seconds));
    output.clear();
    for (int start = 0; start < output.getNumSamples(); start += plugin->getBlockSize())
    {
        const int frames = std::min(plugin->getBlockSize(), output.getNumSamples() - start);
        juce::AudioBuffer<float> block(output.getArrayOfWritePointers(), output.getNumChannels(), start, frames);
        juce::MidiBuffer midi;
        midi.addEvents(allEvents, start, frames, -start);
        plugin->processBlock(block, midi);
    }
    return output;
}

} // namespace hosttool
