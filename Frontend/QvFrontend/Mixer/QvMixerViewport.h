// One of the mixer's two lists: a row of sections that scrolls sideways.

#pragma once

#include "QvFrontend/Mixer/QvMixerItemsComponent.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

namespace Sampler
{

class QvMixerViewport : public QvViewport
{
public:
    QvMixerViewport();

    /// Also after the row has changed: sizes it, and lays it out.
    void resized() override;

    QvMixerItemsComponent itemsComponent;
};

} // namespace Sampler
