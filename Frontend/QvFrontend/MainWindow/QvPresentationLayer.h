// The whole user interface of one open editor.

#pragma once

#include "QvFrontend/Commander/QvCommanderWindow.h"
#include "QvFrontend/MainWindow/InhibitBubblingKeyListener.h"
#include "QvFrontend/MainWindow/QvSamplerController.h"
#include "QvFrontend/MainWindow/QvSamplerView.h"
#include "QvFrontend/MainWindow/StrandedEvents.h"

namespace Sampler
{

class QvCommanderServer;

class QvPresentationLayer
{
public:
    /// Both outlive the layer.
    QvPresentationLayer(QvSamplerModel& model, juce::UndoManager& undoManager);
    ~QvPresentationLayer();

    QvSamplerView& getSamplerComponent() { return view; }
    QvSamplerController& getController() { return controller; }

private:
    StrandedEvents strandedEvents;
    InhibitBubblingKeyListener keyListener;
    QvSamplerView view;
    QvCommanderWindow commanderWindow;
    /// Null unless the stand-alone application was given a port.
    std::unique_ptr<QvCommanderServer> commanderServer;
    QvSamplerController controller;
};

} // namespace Sampler
