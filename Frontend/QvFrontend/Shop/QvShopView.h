// The shop page.

#pragma once

#include "QvFrontend/Shop/QvBrowserView.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvShopView : public juce::Component
{
public:
    QvShopView();

    QvBrowserView browserView;
};

} // namespace Sampler
