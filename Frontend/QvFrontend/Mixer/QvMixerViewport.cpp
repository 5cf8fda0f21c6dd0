#include "QvFrontend/Mixer/QvMixerViewport.h"

namespace Sampler
{

QvMixerViewport::QvMixerViewport() : QvViewport("MixerItems")
{
    setScrollBarsShown(false, true, false, true);
    setViewedComponent(&itemsComponent, false);
    setScrollBarThickness(8);
    setSingleStepSizes(17, 17);
}

void QvMixerViewport::resized()
{
    const int bar = getScrollBarThickness();
    itemsComponent.setSize(std::max(getWidth(), itemsComponent.getNaturalWidth()) - bar, getHeight() - 2 * bar);
    // Lay out the sections even if the size hasn't changed, because sections may have been added or removed.
    itemsComponent.resized();
    QvViewport::resized();
}

} // namespace Sampler
