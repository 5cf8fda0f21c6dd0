#include "QvSamplerAudioProcessorEditor.h"

#include "EditorSize.h"

namespace Sampler
{
namespace
{

constexpr int cornerSize = 16;
/// The title bar and the tools that a host puts above the editor.
constexpr int hostFrameHeight = 60;

EditorSize chooseSize(float scale)
{
    return chooseEditorSize(getScreenSpace().withTrimmedBottom(hostFrameHeight), scale);
}

} // namespace

QvSamplerAudioProcessorEditor::QvSamplerAudioProcessorEditor(juce::AudioProcessor& owner,
                                                             juce::UndoManager& undoManager, QvSamplerModel& model)
    : SelfStyled(owner), presentationLayer(model, undoManager)
{
    const auto size = chooseSize(1.0f);
    setSize(size.width, size.height);
    sizeLimits.setMinimumSize(EditorSize::smallWidth, EditorSize::smallHeight);

    presentationLayer.getSamplerComponent().setExplicitFocusOrder(1);
    corner.setExplicitFocusOrder(2);
    addAndMakeVisible(presentationLayer.getSamplerComponent());
    addAndMakeVisible(corner);
}

void QvSamplerAudioProcessorEditor::setScaleFactor(float newScale)
{
    // A host may repeat it, and what the user has resized meanwhile stays.
    if (std::exchange(hostScale, newScale) == newScale)
        return;
    const auto size = chooseSize(newScale);
    SelfStyled::setScaleFactor(size.scale);
    setSize(size.width, size.height);
}

void QvSamplerAudioProcessorEditor::resized()
{
    corner.setBounds(getWidth() - cornerSize, getHeight() - cornerSize, cornerSize, cornerSize);
    presentationLayer.getSamplerComponent().setBounds(getLocalBounds());
}

} // namespace Sampler
