// Connects the web pages of the shop with the player. When the player loads a page, it sends a form with the user's key
// and a list of the installed instruments. The page can send commands to the player with links that begin with
// "vesk://". docs/shop.md describes them.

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

    /// Loads a page, and shows "Loading..." until it has arrived. Only use this for addresses from the shop model,
    /// because the page receives the user's key.
    void loadPage(const std::string& address);

private:
    QvBrowserView::URLLoadRequest buildRequestWithURL(const std::string& address) const;

    void onPageFinishedLoading(const std::string& address);
    /// Called when a web page sends a command to the player. Reports errors only if the player trusts the page, because
    /// other pages could open an endless number of error messages.
    void onLinkNavigation(const browser::Link& link);
    void handleURL(const browser::Link& link, bool isPageApproved);
    void sendStatus();
    void openInView(const std::string& address);
    void requestDownloads(const std::string& documentText);

    void onEngineLost(QvJuceBrowser::BrowserProgramFailure loss);

    QvBrowserView* view = nullptr;
    QvSamplerModel* samplerModel = nullptr;
    boost::signals2::scoped_connection pageFinishedConnection;
    boost::signals2::scoped_connection linkNavigationConnection;
    boost::signals2::scoped_connection engineLostConnection;
};

} // namespace Sampler
