#include "QvFrontend/MainWindow/QvPresentationLayer.h"

#include "QvFrontend/Commander/QvCommanderServer.h"

namespace Sampler
{

QvPresentationLayer::QvPresentationLayer(QvSamplerModel& model, juce::UndoManager& undoManager)
    : controller(undoManager)
{
    controller.bind(view, commanderWindow, model);
    runAndReport([&] { commanderServer = startCommanderServer(&view, model); });
    view.addKeyListener(&keyListener);
}

QvPresentationLayer::~QvPresentationLayer() = default;

} // namespace Sampler
