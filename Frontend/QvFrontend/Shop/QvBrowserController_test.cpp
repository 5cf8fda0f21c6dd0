#include "QvFrontend/Shop/QvBrowserController.h"

#include "Frontend/MasterController.h"
#include "QvBackend/Download/testing/ShopRig.h"
#include "QvBackend/Shop/QvShopModel.h"
#include "QvBackend/testing/TestInstance.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using Page = QvBrowserView::Page;
using testing::ElementsAre;
using testing::IsEmpty;

// Overrides the two functions through which requests and scripts would reach the browser. The
// signals of `browser` still work, so tests can send events to the controller through them.
struct RecordingView : QvBrowserView
{
    void load(const URLLoadRequest& request) override { requests.push_back(request); }
    void executeScript(const std::string& script) override { scripts.push_back(script); }

    std::vector<URLLoadRequest> requests;
    std::vector<std::string> scripts;
};

/// Encodes the text as Base64 with padding characters, which the player has to accept.
std::string encode(const std::string& text)
{
    return juce::Base64::toBase64(text.data(), text.size()).toStdString();
}

// Base64 as it appears in the form, where `+`, `/` and `=` would have a special meaning or need
// escaping. For example, "[]" is "W10=" in plain Base64 and "W10" here.
std::string encodeForForm(const std::string& text)
{
    return juce::String(encode(text)).replaceCharacters("+/", "-_").removeCharacters("=").toStdString();
}

// The test is the parent node of the controller, so changes of the loading state arrive here.
// `bridge` is the last member, because it has to be destroyed before `view` and `master`, which it
// was given.
struct BridgeTest : testing::Test, test::ShopRig, test::Screen, test::TestInstance, QvControllerBubblingNode
{
    BridgeTest() : QvControllerBubblingNode(nullptr) { bridge.bind(model, view); }

    void onLoadingStateChanged(bool isLoading) override { loadingStates.push_back(isLoading); }

    // Simulates a link on the shop's start page, which is an approved origin. Tests for other
    // origins call linkWasRefused() themselves.
    void follow(const std::string& link) { view.browser.linkWasRefused({link, store}); }
    void requestDownloads(const std::string& document) { follow("vesk://download.positions?" + encode(document)); }

    /// Returns the microphone positions that are suggested for download, and cancels these suggestions.
    std::string takeSuggestions()
    {
        // The result has the form "violin/close flute/room ", with a space after every entry.
        // Waiting for the end of the installation lets the caller start its next case without
        // suggestions.
        std::string text;
        for (const auto& [instrumentId, position] : model.getLibraryModel().getAllInstallingMicPositions())
        {
            text += instrumentId + "/" + position->id.get() + " ";
            model.getDownloader().cancelSuggestedDownload(instrumentId, position->id.get());
        }
        EXPECT_TRUE(workUntil([this] { return !model.getLibraryModel().installationIsInProgress(); }));
        return text;
    }

    const std::string store = shopService.server.getURL(service::paths::storePage);
    const test::ReportRecorder errors;
    std::vector<bool> loadingStates;
    MasterController master;
    RecordingView view;
    QvBrowserController bridge{master, this};
};

TEST_F(BridgeTest, ThePageReceivesTheInstalledAndDownloadingMicrophonePositions)
{
    const auto collection = model.getLibraryModel().addSeries()->addCollection();
    const auto addPosition = [](const auto& instrument, const char* id, const char* origin, bool isInstalled)
    {
        const auto position = test::named(instrument->addMicPosition(), id);
        position->origin.set(origin);
        position->installed.set(isInstalled);
        position->installedInstrumentVersion.set("1.2");
        return position;
    };
    const auto bought = test::named(collection->addInstrument(), "a\"\xff>>>???");
    addPosition(bought, "close", "shop", true);
    addPosition(bought, "missing", "shop", false);
    addPosition(bought, "merged", "merge", true);
    const auto imported = test::named(collection->addInstrument(), "b");
    addPosition(imported, "close", "test", true)->setInstallationStatus(QvLibraryInstallationStatus::IMPORTED);
    addPosition(imported, "room", "test", false)->setInstallationStatus(QvLibraryInstallationStatus::STOPPED);

    // "missing" is listed although its `installed` is false. "merged" and the imported "close" of
    // instrument b are left out; their origin isn't "shop".
    const std::string installed =
        "[{\"instrument_id\":\"a\\\"\uFFFD>>>???\",\"mic_positions\":[\"close\",\"missing\"],\"version\":\"1.2\"}]";
    const std::string downloading = R"([{"instrument_id":"b","mic_positions":["room"]}])";
    bridge.loadPage(store);
    EXPECT_EQ(view.requests.at(0).postBody,
              "api_key=" + shopService.apiKey + "&downloading=" + encodeForForm(downloading) +
                  "&installed=" + encodeForForm(installed) + "&version=" + QvSamplerModel::getSamplerVersion());

    // Together, these four links must produce exactly one script. It contains the same two lists
    // as the form, but as plain JSON.
    for (const auto* link : {"vesk://download.update", "vesk://download.update?", "vesk://download.updates", "vesk://"})
        follow(link);
    EXPECT_THAT(view.scripts,
                ElementsAre("app.updateStatusByObj({\"installed\":" + installed + ",\"downloading\":" + downloading +
                            ",\"vesk_version\":\"" + QvSamplerModel::getSamplerVersion() + "\"});"));

    // loadPage() has reported `true` before, and this event adds the `false`.
    view.browser.pageFinishedLoading("about:blank");
    EXPECT_THAT(loadingStates, ElementsAre(true, false));
}

TEST_F(BridgeTest, TheApiKeyIsOnlySentToApprovedOrigins)
{
    const auto open = [this](const std::string& address)
    {
        view.requests.clear();
        follow("vesk://open.url?" + encode(address));
        if (view.requests.empty())
            return std::string("ignored");
        return (view.requests[0].postBody.empty() ? "GET " : "POST ") + view.requests[0].url;
    };

    EXPECT_EQ(open(store + "?page=2"), "POST " + store + "?page=2");
    // The address has to end at the null character, so that "rest" doesn't become part of the
    // request.
    EXPECT_EQ(open(store + '\0' + "rest"), "POST " + store);
    EXPECT_EQ(open("https://other.test/a"), "GET https://other.test/a");
    for (const auto* address : {"file:///etc/passwd", "javascript:alert(1)", "data:text/html,a", ""})
        EXPECT_EQ(open(address), "ignored") << address;

    // The approval covers the whole origin, not just the folder: "/a" is outside "/scripts/", but
    // now receives the form.
    model.getShopModel().setApprovedJavascriptBaseURL("https://other.test/scripts/");
    EXPECT_EQ(open("https://other.test/a"), "POST https://other.test/a");
    EXPECT_THAT(loadingStates, IsEmpty());
}

const std::string violin = R"({"instrumentId": "violin", "micPositionId": "close", "metadataOnly": false})";

// `more` is an additional field that can hold any JSON value. The nesting cases use it to make the
// document deeper without changing the list.
std::string listPositions(const std::string& elements, const std::string& more = "0")
{
    return R"({"micPositions": [)" + elements + R"(], "more": )" + more + "}";
}

// The same two links work when they come from the shop's page, so here the page alone decides that
// they are ignored.
TEST_F(BridgeTest, UnapprovedOriginsReceiveNoStatusAndCannotStartDownloads)
{
    for (const auto* page : {"http://127.0.0.1:1/", "about:blank", ""})
    {
        view.browser.linkWasRefused({"vesk://download.update", page});
        view.browser.linkWasRefused({"vesk://download.positions?" + encode(listPositions(violin)), page});
    }
    EXPECT_THAT(view.scripts, IsEmpty());
    EXPECT_EQ(takeSuggestions(), "");
}

TEST_F(BridgeTest, ADownloadRequestIsReadUpToItsFirstInvalidEntry)
{
    const std::string flute = R"({"instrumentId": "flute", "micPositionId": "room", "metadataOnly": true, "a": 1})";
    const auto nest = [](std::size_t levels) { return std::string(levels, '[') + std::string(levels, ']'); };
    // Each case has a document, the expected suggestions and the expected page. If the text is
    // valid JSON, the page changes even if no entry can be used. Otherwise it stays at `start`.
    // The viola has no "metadataOnly", so reading stops there and the flute after it isn't
    // suggested. The object around nest(31) makes 32 levels, which are accepted, while nest(32)
    // makes 33 and is refused. 100,000 levels must not exhaust the stack.
    const std::tuple<std::string, std::string, Page> cases[] = {
        {listPositions(violin + "," + flute), "violin/close flute/room ", Page::downloadsRequested},
        {listPositions(violin + R"(, {"instrumentId": "viola", "micPositionId": "room"},)" + flute), "violin/close ",
         Page::downloadsRequested},
        {listPositions(R"({"instrumentId": "viola", "micPositionId": "room", "metadataOnly": 1})"), "",
         Page::downloadsRequested},
        {listPositions("7," + violin), "", Page::downloadsRequested},
        {R"({"micPositions": {"a": )" + violin + "}}", "", Page::downloadsRequested},
        {"[]", "", Page::downloadsRequested},
        {listPositions(violin, nest(31)), "violin/close ", Page::downloadsRequested},
        {listPositions(violin, nest(32)), "", Page::start},
        {nest(100'000), "", Page::start},
        {listPositions(violin + ","), "", Page::start},
        {"", "", Page::start},
    };
    for (const auto& [document, suggested, page] : cases)
    {
        // One document has 200,000 characters, so the trace shows just its beginning.
        SCOPED_TRACE(document.substr(0, 200));
        view.currentPage = Page::start;
        requestDownloads(document);
        EXPECT_TRUE(workUntil([&] { return view.currentPage == page; }));
        EXPECT_EQ(takeSuggestions(), suggested);
    }
    // Invalid documents are ignored without an error message.
    EXPECT_THAT(test::getTexts(errors), IsEmpty());
}

// The first parameter isn't Base64, because it contains "!". The second one is a valid document,
// so the page changes, but its position "far" causes an error nevertheless.
TEST_F(BridgeTest, ALinkThatFailsIsReportedOnce)
{
    follow("vesk://open.url?abc!");
    requestDownloads(listPositions(R"({"instrumentId": "violin", "micPositionId": "far", "metadataOnly": false})"));
    EXPECT_TRUE(workUntil([&] { return view.currentPage == Page::downloadsRequested; }));
    EXPECT_THAT(test::getTexts(errors), ElementsAre("Cannot follow the link.", "Cannot follow the link."));
}

TEST_F(BridgeTest, OnlyWebAddressesOpenInTheSystemsBrowserAndWithoutAShell)
{
    const test::TempDir programs;
    const auto opened = programs / "opened";
    test::writeFile(opened, "");
    // Writes the number of arguments before the address. A "1" proves that the address arrived as
    // one argument, although it contains spaces, a semicolon and quotation marks.
    test::writeFile(programs / "xdg-open", "#!/bin/sh\necho \"$# $1\" >>" + opened + "\n");
    juce::File(programs / "xdg-open").setExecutePermission(true);
    const std::string path = std::getenv("PATH");
    // With this folder as the whole path, no other `xdg-open` can be found. The script itself
    // needs nothing from the path, because `echo` is built into the shell.
    setenv("PATH", programs.path().c_str(), 1);

    const std::string hostile = "https://other.test/$(touch x) ; 'a'";
    for (const std::string& address : {std::string("file:///etc/passwd"), std::string("--help"), hostile})
        follow("vesk://open.link?" + encode(address));
    // Opening doesn't wait for the program, so the test has to. The third address is the one that
    // ends with an apostrophe.
    EXPECT_TRUE(waitUntil([&] { return test::readFile(opened).ends_with("'\n"); }));

    // A page that isn't approved can open the system's web browser only after a click. If its link is invalid, no error
    // is reported.
    const std::string other = "https://other.test/";
    for (const bool isClick : {false, true})
        for (const auto& parameter : {std::string("abc!"), encode(other + std::to_string(isClick))})
            view.browser.linkWasRefused({"vesk://open.link?" + parameter, other, isClick});
    EXPECT_TRUE(waitUntil([&] { return test::readFile(opened).ends_with("/1\n"); }));
    setenv("PATH", path.c_str(), 1);

    // Two entries remain from seven links. The file address, "--help", both invalid parameters and
    // the address without a click have left no trace.
    EXPECT_EQ(test::readFile(opened), "1 " + hostile + "\n1 " + other + "1\n");
    EXPECT_THAT(test::getTexts(errors), IsEmpty());
}

} // namespace
} // namespace Sampler
