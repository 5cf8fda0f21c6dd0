#include "QvFrontend/HeaderBar/QvTuneTempoSearch.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Images/ShowingImages.h"

namespace Sampler
{

QvTuneTempoSearch::QvTuneTempoSearch()
    : Component("TuneTempoSearch"),
      tuningSymbol(Assets::createDrawable(Asset::majorTuningSymbal)),
      tempoSymbol(Assets::createDrawable(Asset::tempoSymbol))
{
    for (auto* label : {&tuneLabel, &tempoLabel, &hostTempoLabel})
    {
        label->setQvFont(QvFont::small);
        label->setColour(juce::Label::textColourId, QvLookAndFeel::getQvColour(QvColours::light));
        addAndMakeVisible(label);
    }
    for (auto* label : {&tuneLabel, &tempoLabel})
    {
        label->setEditable(true);
        label->addMouseListener(this, false);
    }
    hostTempoLabel.setVisible(false);
    addAndMakeVisible(searchBox);

    syncToHostButton.setClickingTogglesState(true);
    setImages(syncToHostButton, {Asset::metronome_sync, Asset::metronome_syncOver, Asset::metronome_syncOn});
    addAndMakeVisible(syncToHostButton);
}

void QvTuneTempoSearch::showSyncToHost(bool isSynced)
{
    syncToHostButton.setToggleState(isSynced, juce::dontSendNotification);
    hostTempoLabel.setVisible(isSynced);
    tempoLabel.setVisible(!isSynced);
    repaint();
}

void QvTuneTempoSearch::paint(juce::Graphics& graphics)
{
    drawFitted(graphics, *tuningSymbol, {2, 0, 4, 20});
    const juce::Rectangle tempoArea(getWidth() - 72, 2, 12, 15);
    drawFitted(graphics, *tempoSymbol, tempoArea);
    if (syncToHostButton.getToggleState())
    {
        graphics.setColour(juce::Colour(0x55000000));
        graphics.fillRect(tempoArea);
    }
}

void QvTuneTempoSearch::resized()
{
    const int width = getWidth();
    tuneLabel.setBounds(11, 1, 65, 20);
    tempoLabel.setBounds(width - 51, 1, 54, 20);
    hostTempoLabel.setBounds(tempoLabel.getBounds());
    syncToHostButton.setBounds(width - 88, 4, 13, 13);
    searchBox.setBounds(0, getHeight() - 20, width, 19);
}

void QvTuneTempoSearch::mouseDrag(const juce::MouseEvent& event)
{
    const int pixelsPerUnit = event.mods.isShiftDown() ? 20 : 2;
    const int distance = event.getDistanceFromDragStartY();
    if (const int units = (lastDragDistance - distance) / pixelsPerUnit; units != 0)
    {
        lastDragDistance = distance;
        adjust(event.eventComponent, units);
    }
}

void QvTuneTempoSearch::mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    // If the mouse is over a label, JUCE calls this function twice: once for the label, and once for this component,
    // because it contains the label. adjust() ignores the call for this component.
    adjust(event.eventComponent, (wheel.deltaY > 0) - (wheel.deltaY < 0));
}

void QvTuneTempoSearch::adjust(const juce::Component* label, int units)
{
    if (label != &tuneLabel && label != &tempoLabel)
        return;
    const auto tell = label == &tuneLabel ? &Listener::tuneAdjusted : &Listener::tempoAdjusted;
    runAndReport([&] { listeners.call([&](Listener& listener) { (listener.*tell)(units); }); });
}

} // namespace Sampler
