#include "QvFrontend/MainWindow/QvPresentationLayer.h"

#include "QvFrontend/Commander/QvCommanderServer.h"

namespace Sampler
{
namespace
{

juce::Label* findEditedLabel(juce::Component& component)
{
    if (auto* label = dynamic_cast<juce::Label*>(&component); label != nullptr && label->isBeingEdited())
        return label;
    for (auto* child : component.getChildren())
        if (auto* label = findEditedLabel(*child))
            return label;
    return nullptr;
}

} // namespace

QvPresentationLayer::QvPresentationLayer(QvSamplerModel& model, juce::UndoManager& undoManager)
    : controller(undoManager)
{
    controller.bind(view, commanderWindow, model);
    runAndReport([&] { commanderServer = startCommanderServer(&view, model); });
    view.addKeyListener(&keyListener);
}

QvPresentationLayer::~QvPresentationLayer()
{
    // If the user is still typing into a label, accept the text, as if the user had clicked elsewhere.
    if (auto* label = findEditedLabel(view))
        label->hideEditor(false);
}

} // namespace Sampler
