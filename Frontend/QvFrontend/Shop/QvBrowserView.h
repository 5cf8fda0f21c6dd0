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
        /// Not used, because the browser program creates the headers of the request itself.
        std::vector<std::string> headers{};
        /// If this is empty, the page is requested with GET, and otherwise with POST.
        std::string postBody{};
        /// If the server redirects the request to another site, `postBody` is only sent to that site if one of these
        /// addresses belongs to it.
        std::vector<std::string> approvedAddresses{};
    };

    QvBrowserView();

    virtual void load(const URLLoadRequest& request);
    /// Also sets `currentPage` to `blank`.
    void loadBlankPage();
    virtual void executeScript(const std::string& script);

    void resized() override;

    /// The page that was loaded last. load() doesn't change this value, so set it yourself.
    Page currentPage = Page::blank;
    QvJuceBrowser browser;
};

} // namespace Sampler
