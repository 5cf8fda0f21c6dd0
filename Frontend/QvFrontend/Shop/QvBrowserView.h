// Shows the web pages of the shop.

#pragma once

#include "QvFrontend/Shop/QvJuceBrowser.h"

namespace Sampler
{

class QvBrowserView : public juce::Component
{
public:
    enum class Page
    {
        blank,
        start,
        licences,
        account,
        downloadsRequested
    };

    struct URLLoadRequest
    {
        std::string url;
        /// They describe the body. The engine posts nothing but forms, and writes that line itself.
        std::vector<std::string> headers{};
        /// Without one the request is a GET.
        std::string postBody{};
        /// Whose origins may get the body by a redirect.
        std::vector<std::string> approvedAddresses{};
    };

    QvBrowserView();

    virtual void load(const URLLoadRequest& request);
    /// Also sets `currentPage`.
    void loadBlankPage();
    virtual void executeScript(const std::string& script);

    void resized() override;

    /// Whoever loads a page notes here which it is.
    Page currentPage = Page::blank;
    QvJuceBrowser browser;
};

} // namespace Sampler
