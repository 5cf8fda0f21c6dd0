#include "QvFrontend/ArticulationOptions/QvPolyMapPresetOptionsView.h"

namespace Sampler
{

QvPolyMapPresetOptionsView::QvPolyMapPresetOptionsView() : Component("PolyMapPresetOptions") {}

void QvPolyMapPresetOptionsView::setTitle(const juce::String& newTitle)
{
    title = newTitle;
    repaint();
}

} // namespace Sampler
