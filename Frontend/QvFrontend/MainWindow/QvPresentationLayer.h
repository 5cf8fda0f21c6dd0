// The whole user interface of one open editor.

#pragma once

#include "QvFrontend/MainWindow/QvSamplerController.h"
#include "QvFrontend/MainWindow/QvSamplerView.h"

namespace Sampler
{

class QvPresentationLayer
{
public:
    QvPresentationLayer(QvSamplerModel& model, juce::UndoManager& undoManager) : controller(undoManager, view, model) {}

    QvSamplerView& getView() { return view; }

private:
    QvSamplerView view;
    QvSamplerController controller;
};

} // namespace Sampler
