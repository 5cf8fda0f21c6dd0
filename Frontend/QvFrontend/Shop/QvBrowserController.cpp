/*
 * Loads shop pages with a form that describes the player, and carries out the commands that pages
 * send back as links. bind() must come first, because everything else uses the model and the view
 * that it stores. A link passes through onLinkNavigation(), which finds out whether the sending
 * page is approved, to handleURL(), which picks the action. Downloads take a detour: the library
 * is updated first, and the requests are prepared in a callback.
 */
#include "QvFrontend/Shop/QvBrowserController.h"

#include "Backend/Net/WebAddress.h"
#include "Backend/Strings/Base64.h"
#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Library/QvLibraryUpdater.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Shop/QvShopModel.h"
#include "QvBackend/User/QvUserContextModel.h"
#include "QvFrontend/Shop/QvBrowserControllerHelper.h"
#include "QvFrontend/Shop/ShopDocuments.h"

#include <nlohmann/json.hpp>

namespace Sampler
{
namespace
{

using namespace QvBrowserController_detail;

constexpr auto errorTitle = "Shop Error";
constexpr auto linkFailure = "Cannot follow the link.";

// Turns the list into JSON and then into URL-safe Base64, so that no character has a special
// meaning in the form. An empty list "[]" becomes "W10", apart from any padding.
std::string encodeList(const Json& list)
{
    const auto text = serialise(list);
    std::string encoded;
    Foundation::detail::encodeBase64_URLsafe(encoded, text.data(), text.size());
    return encoded;
}

/// Decodes the text after the "?" in the link. Throws an exception if it contains characters that aren't allowed in
/// Base64.
std::string decodeParameter(std::string_view link)
{
    // handleURL() passes only links whose prefix ends with "?", so the search finds one, and the
    // parameter starts right after it.
    const auto encoded = link.substr(link.find('?') + 1);
    std::string text;
    Foundation::detail::decodeBase64_URLsafe(text, encoded.data(), encoded.size());
    // The decoder turns padding characters ("=") into zero bytes. Remove them.
    return text.substr(0, text.find('\0'));
}

// Joins the fields in the order of their keys, for example "a=1&b=2". The values are inserted
// unchanged, so the caller must encode them where necessary.
std::string buildPostData(const std::map<std::string, std::string>& fields)
{
    std::vector<std::string> pairs;
    for (const auto& [key, value] : fields)
        pairs.push_back(key + "=" + value);
    return StringUtils::join(pairs, "&");
}

} // namespace

QvBrowserController::QvBrowserController(MasterController& masterController, QvControllerBubblingNode* parentNode)
    : Controller(masterController), QvControllerBubblingNode(parentNode)
{
}

void QvBrowserController::bind(QvSamplerModel& model, QvBrowserView& browserView)
{
    samplerModel = &model;
    view = &browserView;

    auto& browser = view->browser;
    // The callbacks hold a plain `this`. The scoped connections end them when the controller is
    // destroyed.
    pageFinishedConnection =
        browser.connectOnPageFinishedLoading(std::bind_front(&QvBrowserController::onPageFinishedLoading, this));
    linkNavigationConnection =
        browser.connectOnLinkNavigation(std::bind_front(&QvBrowserController::onLinkNavigation, this));
    engineLostConnection = browser.connectOnEngineLost(std::bind_front(&QvBrowserController::onEngineLost, this));
}

void QvBrowserController::loadPage(const std::string& address)
{
    const auto request = buildRequestWithURL(address);
    // Set this before the page is loaded, because onPageFinishedLoading() resets it.
    onLoadingStateChanged(true);
    view->load(request);
}

QvBrowserView::URLLoadRequest QvBrowserController::buildRequestWithURL(const std::string& address) const
{
    const auto& library = samplerModel->getLibraryModel();
    return {.url = address,
            .headers = {"Content-Type:application/x-www-form-urlencoded"},
            .postBody = buildPostData({{"api_key", QvUserContextModel::getInstance().getAPIKey()},
                                       {"downloading", encodeList(getDownloadingMicPositionsJson(library))},
                                       {"installed", encodeList(getInstalledMicPositionsJson(library))},
                                       {"version", QvSamplerModel::getSamplerVersion()}}),
            .approvedAddresses = samplerModel->getShopModel().getApprovedAddresses()};
}

void QvBrowserController::onPageFinishedLoading(const std::string&)
{
    onLoadingStateChanged(false);
}

void QvBrowserController::onLinkNavigation(const browser::Link& link)
{
    // This is about the page that contains the link, not about the address to which the link
    // leads. openInView() checks the latter.
    const bool isPageApproved = samplerModel->getShopModel().isApproved(link.page);
    try
    {
        handleURL(link, isPageApproved);
    }
    catch (...)
    {
        if (isPageApproved)
            reportFailure(errorTitle, linkFailure);
    }
}

void QvBrowserController::handleURL(const browser::Link& link, bool isPageApproved)
{
    constexpr auto downloadUpdateRequestURL = "vesk://download.update";
    constexpr auto openURLPrefix = "vesk://open.url?";
    constexpr auto openLinkPrefix = "vesk://open.link?";
    constexpr auto downloadPositionsPrefix = "vesk://download.positions?";

    const auto& address = link.address;
    // Status and downloads are reserved for approved pages. Another page can open a link in the
    // web browser only if the user has clicked it. Any page can ask for an address in the view,
    // because openInView() decides what is sent there. Links that match no branch are ignored.
    if (address == downloadUpdateRequestURL && isPageApproved)
        sendStatus();
    else if (address.starts_with(openURLPrefix))
        openInView(decodeParameter(address));
    else if (address.starts_with(openLinkPrefix) && (isPageApproved || link.isClick))
        QvBrowserControllerHelper::openBrowserWithURL(decodeParameter(address));
    else if (address.starts_with(downloadPositionsPrefix) && isPageApproved)
        requestDownloads(decodeParameter(address));
}

void QvBrowserController::sendStatus()
{
    const auto& library = samplerModel->getLibraryModel();
    Json status;
    status["installed"] = getInstalledMicPositionsJson(library);
    status["downloading"] = getDownloadingMicPositionsJson(library);
    status["vesk_version"] = QvSamplerModel::getSamplerVersion();
    // The JSON text is inserted without quotes, so the script receives it as an object and not as
    // a string.
    view->executeScript("app.updateStatusByObj(" + serialise(status) + ");");
}

// An approved address receives the full form with the user's key. Any other web address is loaded
// without the form, and everything else is ignored.
void QvBrowserController::openInView(const std::string& address)
{
    if (samplerModel->getShopModel().isApproved(address))
        view->load(buildRequestWithURL(address));
    else if (isWebAddress(address))
        view->load({.url = address});
}

void QvBrowserController::requestDownloads(const std::string& documentText)
{
    const auto document = parse(documentText);
    if (!document)
        return;

    // The callback owns a copy of the requests, because `document` is gone once this function has
    // returned. It may also run outside the try block of onLinkNavigation(), so it reports its own
    // errors. If the update fails or there are no requests, only the preparation is skipped.
    const auto prepare = [this, requests = readDownloadRequests(*document)](bool isUpdated)
    {
        if (isUpdated && !requests.empty())
            runAndReport(errorTitle, linkFailure, [&] { samplerModel->getDownloader().prepareDownloads(requests); });
        // Set this last. prepareDownloads() may have opened the download page, which sets `currentPage` to `blank`.
        view->currentPage = QvBrowserView::Page::downloadsRequested;
    };
    juce::SharedResourcePointer<QvLibraryUpdater>()->update(weakCallback(prepare));
}

void QvBrowserController::onEngineLost(QvJuceBrowser::BrowserProgramFailure loss)
{
    view->currentPage = QvBrowserView::Page::blank;
    auto& shop = samplerModel->getShopModel();
    // A program that has stopped is reported each time, because the user can load the page again.
    if (loss == QvJuceBrowser::BrowserProgramFailure::stopped)
    {
        report(ConsoleMessageSeverity::ERROR, errorTitle,
               "The shop page has stopped. To load it again, click \"Store\" or \"My Licenses\".");
    }
    else if (shop.browserCanBeStarted())
    {
        report(ConsoleMessageSeverity::ERROR, errorTitle, "Cannot start " + view->browser.programPath + ".");
        // Remember the failure, so that further failed starts don't show the same message again.
        shop.setBrowserCanBeStarted(false);
    }
}

} // namespace Sampler
