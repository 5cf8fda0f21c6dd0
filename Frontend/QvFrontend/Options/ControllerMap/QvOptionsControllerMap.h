// The controller map on the *Options* page. Here, the user chooses a MIDI controller for each function of the player,
// such as "Dynamics". All rows share one curve editor.

#pragma once

#include "QvFrontend/Options/ControllerMap/QvControllerMapEntry.h"
#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"
#include "QvFrontend/Toolkit/Values/QvCurveComponent.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

namespace Sampler
{

/// Contains the rows, and adapts its height to them.
class QvOptionsControllerMapContentComponent : public juce::Component
{
public:
    void resized() override;
};

class QvOptionsControllerMap : public juce::Component, private juce::ComponentListener
{
public:
    QvOptionsControllerMap();

    /// Adds or removes rows at the end of the list.
    void setControllerMapEntryCount(int count);
    QvControllerMapEntry& getControllerMapEntry(int index) const { return *entries[index]; }

    /// Opens the curve editor in a window of its own, in front of the centre of the player's window.
    void openCurveWindow();
    void closeCurveWindow();

    void resized() override;

    QvCurveComponent curveComponent;

private:
    void resetCurveButtonToggleStates();
    /// Called when the curve editor's window has been closed.
    void componentVisibilityChanged(juce::Component&) override { resetCurveButtonToggleStates(); }

    QvOptionsControllerMapContentComponent contentComponent;
    juce::OwnedArray<QvControllerMapEntry> entries;
    QvViewport viewport;
    std::unique_ptr<QvDialogWindow> curveWindow;
};

} // namespace Sampler
