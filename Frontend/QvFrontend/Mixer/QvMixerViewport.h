// A row of mixer sections that scrolls horizontally. The mixer page has one row for the instruments, and one for the
// microphone positions.

#pragma once

#include "QvFrontend/Mixer/QvMixerItemsComponent.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

namespace Sampler
{

class QvMixerViewport : public QvViewport
{
public:
    QvMixerViewport();

    /// Updates the size and the layout of `itemsComponent`. Call this after adding, removing or sorting its sections.
    void resized() override;

    QvMixerItemsComponent itemsComponent;
};

} // namespace Sampler
