// The bridge between the shop's pages and the player. A page is loaded with a form that says who asks and what is
// installed, and talks back through "vesk://" links. docs/shop.md lists them.

#pragma once

#include "Frontend/Controller.h"
#include "QvFrontend/QvControllerBubblingNode.h"
#include "QvFrontend/Shop/QvBrowserView.h"

namespace Sampler
{

class QvSamplerModel;

class QvBrowserController : public Controller, public QvControllerBubblingNode
{
public:
    QvBrowserController(MasterController& masterController, QvControllerBubblingNode* parentNode);

    void bind(QvSamplerModel& model, QvBrowserView& browserView);

    /// Posts the form, with the user's key: only for the shop model's own addresses. The loading state lasts until the
    /// next page has finished.
    void loadPage(const std::string& address);

private:
    QvBrowserView::URLLoadRequest buildRequestWithURL(const std::string& address) const;

    void onPageFinishedLoading(const std::string& address);
    /// Reports what goes wrong, but only for an approved page: another could ask for dialogs without end.
    void onLinkNavigation(const browser::Link& link);
    void handleURL(const browser::Link& link, bool isPageApproved);
    void sendStatus();
    void openInView(const std::string& address);
    void requestDownloads(const std::string& documentText);

    void onEngineLost(QvJuceBrowser::Loss loss);

    QvBrowserView* view = nullptr;
    QvSamplerModel* samplerModel = nullptr;
    boost::signals2::scoped_connection pageFinishedConnection;
    boost::signals2::scoped_connection linkNavigationConnection;
    boost::signals2::scoped_connection engineLostConnection;
};

} // namespace Sampler
