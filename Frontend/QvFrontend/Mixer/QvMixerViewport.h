// A row of mixer sections that scrolls horizontally. The mixer page has two of these lists.

#pragma once

#include "QvFrontend/Mixer/QvMixerItemsComponent.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

namespace Sampler
{

class QvMixerViewport : public QvViewport
{
public:
    QvMixerViewport();

    /// Updates the size and the layout of the row. Call this after adding, removing or sorting sections.
    void resized() override;

    QvMixerItemsComponent itemsComponent;
};

} // namespace Sampler
