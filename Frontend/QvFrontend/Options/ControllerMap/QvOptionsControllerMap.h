// The scrolling list of the controller map's rows, and the one curve editor that they share.

#pragma once

#include "QvFrontend/Options/ControllerMap/QvControllerMapEntry.h"
#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"
#include "QvFrontend/Toolkit/Values/QvCurveComponent.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

namespace Sampler
{

/// Stacks its children, the rows, and makes itself as high as they are.
class QvOptionsControllerMapContentComponent : public juce::Component
{
public:
    void resized() override;
};

class QvOptionsControllerMap : public juce::Component, private juce::ComponentListener
{
public:
    QvOptionsControllerMap();

    /// Adds or deletes rows at the end.
    void setControllerMapEntryCount(int count);
    QvControllerMapEntry& getControllerMapEntry(int index) const { return *entries[index]; }

    /// In a window of its own, over the middle of the editor.
    void openCurveWindow();
    void closeCurveWindow();

    void resized() override;

    QvCurveComponent curveComponent;

private:
    void resetCurveButtonToggleStates();
    /// The curve window has been dismissed.
    void componentVisibilityChanged(juce::Component&) override { resetCurveButtonToggleStates(); }

    QvOptionsControllerMapContentComponent contentComponent;
    juce::OwnedArray<QvControllerMapEntry> entries;
    QvViewport viewport;
    std::unique_ptr<QvDialogWindow> curveWindow;
};

} // namespace Sampler
