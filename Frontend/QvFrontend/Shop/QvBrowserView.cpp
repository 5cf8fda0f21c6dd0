/*
 * Fills its area with the browser and passes requests, scripts and the blank page on to it; of
 * these, just the blank page changes `currentPage`.
 */
#include "QvFrontend/Shop/QvBrowserView.h"

namespace Sampler
{

QvBrowserView::QvBrowserView()
{
    addAndMakeVisible(browser);
}

void QvBrowserView::load(const URLLoadRequest& request)
{
    browser.goToURL({request.url, request.postBody, request.approvedAddresses});
}

void QvBrowserView::loadBlankPage()
{
    currentPage = Page::blank;
    browser.goToBlankPage();
}

void QvBrowserView::executeScript(const std::string& script)
{
    browser.evaluate(script);
}

void QvBrowserView::resized()
{
    browser.setBounds(getLocalBounds());
}

} // namespace Sampler
