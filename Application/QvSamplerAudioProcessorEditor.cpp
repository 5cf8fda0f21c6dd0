#include "QvSamplerAudioProcessorEditor.h"

namespace Sampler
{
namespace
{

constexpr int smallWidth = 1000, smallHeight = 730;
constexpr int largeWidth = 1380, largeHeight = 840;
constexpr int cornerSize = 16;

bool isScreenLarge()
{
    const auto* display = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay();
    return display != nullptr && display->userArea.getHeight() >= 900;
}

} // namespace

QvSamplerAudioProcessorEditor::QvSamplerAudioProcessorEditor(juce::AudioProcessor& owner,
                                                             juce::UndoManager& undoManager, QvSamplerModel& model)
    : SelfStyled(owner), presentationLayer(model, undoManager)
{
    isScreenLarge() ? setSize(largeWidth, largeHeight) : setSize(smallWidth, smallHeight);
    sizeLimits.setMinimumSize(smallWidth, smallHeight);

    presentationLayer.getSamplerComponent().setExplicitFocusOrder(1);
    corner.setExplicitFocusOrder(2);
    addAndMakeVisible(presentationLayer.getSamplerComponent());
    addAndMakeVisible(corner);
}

void QvSamplerAudioProcessorEditor::resized()
{
    corner.setBounds(getWidth() - cornerSize, getHeight() - cornerSize, cornerSize, cornerSize);
    presentationLayer.getSamplerComponent().setBounds(getLocalBounds());
}

} // namespace Sampler
