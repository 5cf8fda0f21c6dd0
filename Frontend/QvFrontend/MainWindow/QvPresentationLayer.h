// The complete user interface of one open editor: the views, the controllers and the command window.

#pragma once

#include "QvFrontend/Commander/QvCommanderWindow.h"
#include "QvFrontend/MainWindow/InhibitBubblingKeyListener.h"
#include "QvFrontend/MainWindow/MissedX11Events.h"
#include "QvFrontend/MainWindow/QvSamplerController.h"
#include "QvFrontend/MainWindow/QvSamplerView.h"

namespace Sampler
{

class QvCommanderServer;

class QvPresentationLayer
{
public:
    /// Both arguments must outlive this object.
    QvPresentationLayer(QvSamplerModel& model, juce::UndoManager& undoManager);
    ~QvPresentationLayer();

    QvSamplerView& getSamplerComponent() { return view; }
    QvSamplerController& getController() { return controller; }

private:
    MissedX11Events missedEvents;
    InhibitBubblingKeyListener keyListener;
    QvSamplerView view;
    QvCommanderWindow commanderWindow;
    /// Executes commands that arrive over the network. Null unless the stand-alone application was started with a port
    /// number.
    std::unique_ptr<QvCommanderServer> commanderServer;
    QvSamplerController controller;
};

} // namespace Sampler
