// Shows the web pages of the shop.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvBrowserView : public juce::Component
{
public:
    QvBrowserView();

    enum class Page
    {
        blank,
        start,
        licences,
        account,
        downloadsRequested
    };

    Page currentPage = Page::blank;
};

} // namespace Sampler
