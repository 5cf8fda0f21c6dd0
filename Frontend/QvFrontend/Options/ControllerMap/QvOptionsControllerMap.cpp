#include "QvFrontend/Options/ControllerMap/QvOptionsControllerMap.h"

#include "QvFrontend/Toolkit/Dialogs/CentredDialog.h"

namespace Sampler
{

void QvOptionsControllerMapContentComponent::resized()
{
    juce::Rectangle row(getWidth(), QvControllerMapEntry::height);
    for (auto* entry : getChildren())
    {
        entry->setBounds(row);
        row.translate(0, row.getHeight());
    }
    setSize(getWidth(), row.getY());
}

QvOptionsControllerMap::QvOptionsControllerMap()
{
    curveComponent.setSize(381, 270);
    viewport.setScrollBarsShown(true, false);
    viewport.setViewedComponent(&contentComponent, false);
    addAndMakeVisible(viewport);
}

void QvOptionsControllerMap::setControllerMapEntryCount(int count)
{
    entries.removeRange(count, entries.size());
    while (entries.size() < count)
        contentComponent.addAndMakeVisible(entries.add(std::make_unique<QvControllerMapEntry>()));
    contentComponent.resized();
}

void QvOptionsControllerMap::openCurveWindow()
{
    curveWindow = launchCentredDialog(curveComponent, *this);
    curveWindow->addComponentListener(this);
}

void QvOptionsControllerMap::closeCurveWindow()
{
    curveWindow.reset();
    resetCurveButtonToggleStates();
}

void QvOptionsControllerMap::resetCurveButtonToggleStates()
{
    for (auto* entry : entries)
        entry->curveButton.setToggleState(false, juce::dontSendNotification);
}

void QvOptionsControllerMap::resized()
{
    contentComponent.setSize(getWidth(), contentComponent.getHeight());
    viewport.setBounds(getLocalBounds());
}

} // namespace Sampler
