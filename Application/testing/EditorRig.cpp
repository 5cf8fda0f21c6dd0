/*
 * Connects the loading rig's model to a complete editor, and replaces the host and the timer where
 * a test needs control. The editor is created directly, not through the processor, and is kept
 * until it is closed or replaced.
 */
#include "testing/EditorRig.h"

#include "Backend/Model/MessageThread.h"
#include "QvSamplerAudioProcessorEditor.h"
#include "SamplerAudioProcessor.h"

namespace test
{
namespace
{

/// An editor needs a processor. This one does nothing, because EditorRig renders the audio without a processor.
class IdleProcessor : public Sampler::SamplerAudioProcessor
{
public:
    explicit IdleProcessor(Sampler::SamplerModel& samplerModel) : model(samplerModel) {}

    Sampler::SamplerModel& getSamplerModel() override { return model; }
    void prepareToPlay(double, int) override {}
    void releaseResources() override {}
    void processBlock(juce::AudioBuffer<float>&, juce::MidiBuffer&) override {}
    using AudioProcessor::processBlock;
    bool hasEditor() const override { return false; }
    juce::AudioProcessorEditor* createEditor() override { return nullptr; }

private:
    Sampler::SamplerModel& model;
};

} // namespace

EditorRig::EditorRig(EditorOptions options)
    : LoadingRig(options.standalone), processor(std::make_unique<IdleProcessor>(model))
{
    if (options.open)
        openEditor();
}

// The members are destroyed in reverse order, so the editor goes before the processor it refers
// to.
EditorRig::~EditorRig() = default;

void EditorRig::openEditor()
{
    // Without this, the new editor would be constructed while the old one still exists, because
    // the assignment deletes the old one last.
    closeEditor();
    editor = std::make_unique<Sampler::QvSamplerAudioProcessorEditor>(*processor, undoManager, model, editorPosition);
    show(*editor);
}

void EditorRig::closeEditor()
{
    editor.reset();
    settle();
}

juce::Component& EditorRig::getEditor()
{
    if (editor == nullptr)
        throw std::runtime_error("The editor is closed");
    return *editor;
}

void EditorRig::resizeEditor(int width, int height)
{
    getEditor().setSize(width, height);
    settle();
}

Sampler::MasterController& EditorRig::getMasterController()
{
    // The cast needs no check, because openEditor() is the only place that sets the editor. If it
    // is closed, getEditor() throws.
    return static_cast<Sampler::QvSamplerAudioProcessorEditor&>(getEditor()).getPresentationLayer().getController();
}

void EditorRig::tick()
{
    // Runs before the refresh, so that the pages already show the results of the queued work.
    Sampler::runQueuedMessageThreadWork();
    getMasterController().timerCallback();
    settle();
}

void EditorRig::stopTicking()
{
    getMasterController().stopTimer();
}

} // namespace test
