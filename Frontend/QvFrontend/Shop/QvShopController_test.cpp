/*
 * Tests the shop in a complete editor against a test server. ShopPageTest can replace the browser
 * program with a shell script, in order to provoke a failed start, invalid output or slow reading.
 * WebShopTest uses the real web engine, clicks in its pages and evaluates JavaScript expressions
 * there. The script has to be in place before a page is loaded, because that is when the player
 * starts the program. Several tests finally search the process list, to prove that no program was
 * started or left behind.
 */
#include "Backend/Console/Reporting.h"
#include "QvBackend/Download/testing/ShopRig.h"
#include "QvBackend/Library/QvLibraryUpdater.h"
#include "QvBackend/Shop/QvShopModel.h"
#include "QvFrontend/Shop/QvShopView.h"
#include "QvFrontend/Shop/QvWebView.h"
#include "QvFrontend/Shop/testing/WebPage.h"
#include "QvFrontend/Toolkit/testing/WindowManager.h"

#include "testing/EditorRig.h"

#include <gmock/gmock.h>

#include <cerrno>
#include <csignal>
#include <fstream>

namespace Sampler
{
namespace
{

using namespace std::chrono_literals;
using Page = QvBrowserView::Page;
using testing::_;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

/// Returns the processes with this name that `ancestor` has started directly or indirectly. This includes processes
/// that have ended, but whose exit status hasn't been collected yet.
std::vector<pid_t> findProcesses(const std::string& name, pid_t ancestor = getpid())
{
    std::vector<pid_t> found;
    for (const auto& entry : std::filesystem::directory_iterator("/proc"))
    {
        // This file begins with the process ID, the name in parentheses, the state and the
        // parent's ID. Reading fails for entries of /proc that aren't processes, and for processes
        // that have just ended, so both are skipped.
        std::ifstream status(entry.path() / "stat");
        pid_t id = 0, parent = 0;
        std::string command, state;
        if (!(status >> id >> command >> state >> parent) || parent != ancestor)
            continue;
        // Linux cuts this name after 15 characters. So "WebKitWebProcess" has to be searched for
        // as "WebKitWebProces".
        if (command == "(" + name + ")")
            found.push_back(id);
        // Search the children of every child, whatever its name is, because the web engine starts
        // processes of its own.
        std::ranges::copy(findProcesses(name, id), std::back_inserter(found));
    }
    return found;
}

// `view` and `browser` refer to components inside the editor, so don't use them after
// closeEditor().
struct ShopPageTest : testing::Test, test::ShopRig, test::EditorRig
{
    /// Replaces the browser program with a shell script.
    void fakeProgram(const std::string& script)
    {
        // Linux names the process of a script after the script's file and not after the shell. So
        // findProcesses("fake-browser") finds it.
        browser.programPath = folder / "fake-browser";
        test::writeFile(browser.programPath, "#!/bin/sh\n" + script + "\n");
        juce::File(browser.programPath).setExecutePermission(true);
    }

    /// Replaces the browser program with a script that reports at once that a page has finished loading.
    void fakeWorkingProgram()
    {
        // The script answers each "load" command and ignores the others. It has to send "ready"
        // first, because the player treats a program that ends earlier as one that couldn't start.
        fakeProgram(R"(echo '{"type": "ready"}'
            while read -r line; do
                case $line in *'"type":"load"'*) echo '{"type": "finished", "address": ""}' ;; esac
            done)");
    }

    /// Clicks the button, and waits until it is highlighted. This happens when its page has loaded.
    void expectToLoad(const char* button)
    {
        click(button);
        ASSERT_TRUE(waitUntil([&] { return find<juce::Button>(button).getToggleState(); }, 3min));
        EXPECT_TRUE(browser.isShowing());
    }

    void expectStoreToLoad() { expectToLoad("Store"); }

    const test::ReportRecorder errors;
    QvShopView& view = test::findIn<QvShopView>(getEditor());
    QvJuceBrowser& browser = view.browserView.browser;
};

/// The player must find the browser program even if the user has typed only the player's name, without a folder. To
/// test this, the test program starts itself in this way.
TEST(Browser, IsFoundNextToThePlayerHoweverThePlayerWasStarted)
{
    const auto program = std::filesystem::read_symlink("/proc/self/exe");
    // The first run was usually started with a path. It starts the program again by its bare name,
    // which the shell looks up in PATH. The second run finds no slash here, and so goes on to the
    // actual check instead of starting a third one.
    if (std::string_view(program_invocation_name).find('/') != std::string_view::npos)
    {
        const auto command = "PATH=\"" + program.parent_path().string() + ":$PATH\" " + program.filename().string();
        // The filter restricts the second run to this test. Its exit status isn't 0 if the check
        // fails there.
        EXPECT_EQ(std::system((command + " --gtest_filter=Browser.*").c_str()), 0);
        return;
    }
    // Make JUCE treat this program as a stand-alone application.
    juce::JUCEApplicationBase::createInstance = []() -> juce::JUCEApplicationBase* { return nullptr; };
    EXPECT_EQ(QvWebView::detail::getBrowserInstallationPath(), program.parent_path() / "vesk-browser");
}

TEST_F(ShopPageTest, TheOfflinePageTellsWhyAndTheButtonTriesAgain)
{
    fakeWorkingProgram();
    shopService.server.stop();
    click("My Licenses");
    // The page counts as the licences page although nothing was loaded, because the controller
    // also sets it when the shop is offline.
    ASSERT_TRUE(waitUntil([this] { return view.browserView.currentPage == Page::licences; }));
    EXPECT_THAT(find<QvShopOfflineView>().getTexts(),
                ElementsAre(StartsWith("Your computer is currently offline."), "The internet connection is broken."));
    saveScreenshot("shop-offline");
    resizeEditor(1000, 730);
    click("new button");
    EXPECT_TRUE(isShowing<QvShopOfflineView>());
    bool isChecked = false;
    // The button has started another online check. Wait for its result, since a search for the
    // program before that would prove nothing.
    model.getShopModel().afterOnlineCheck([&] { isChecked = true; });
    ASSERT_TRUE(waitUntil([&] { return isChecked; }));
    EXPECT_THAT(findProcesses("fake-browser"), IsEmpty());

    shopService.server.start();
    // The server answers one request with a web page instead of the list of purchases. So the
    // computer is online, but the service is unusable, and the second text has to change. The next
    // request is answered normally.
    shopService.server.setTrouble(service::paths::purchased, {.body = "<!DOCTYPE html><html></html>", .times = 1});
    click("new button");
    answer("Close");
    EXPECT_THAT(find<QvShopOfflineView>().getTexts(), ElementsAre(_, StartsWith("The online services gives")));
    saveScreenshot("shop-offline-small");

    click("new button");
    // The instrument comes from the server's list, so its arrival shows that the third attempt has
    // also updated the library.
    EXPECT_TRUE(waitUntil([this] { return model.getLibraryModel().tryGetInstrumentWithId("violin") != nullptr; }));
    ASSERT_TRUE(waitUntil([this] { return !isShowing<QvShopOfflineView>(); }));
    expectStoreToLoad();
}

TEST_F(ShopPageTest, IfTheBrowserProgramDoesNotStartAnErrorNamesItAndTheUserCanTryAgain)
{
    browser.programPath = folder / "fake-browser";
    // In the first round the program's file is missing. In the second one it exists, but ends
    // before it has sent "ready". The user has to see the same message in both cases.
    for (const bool exists : {false, true})
    {
        const test::ReportRecorder reported;
        if (exists)
            fakeProgram("exit 127");
        click("Store");
        answer("Close");
        EXPECT_THAT(find<QvShopOfflineView>().getTexts(), ElementsAre(_, StartsWith("The installation is incorrect")));
        // Another click on "Store" must not report the error a second time. The button on the
        // offline page is what allows a new attempt.
        click("Store");
        ASSERT_TRUE(waitUntil([] { return findProcesses("fake-browser").empty(); }));
        EXPECT_THAT(test::getTexts(reported), ElementsAre(HasSubstr(browser.programPath)));
        click("new button");
    }

    fakeWorkingProgram();
    expectStoreToLoad();
}

TEST_F(ShopPageTest, TheBrowserProgramIsStoppedIfItSendsAnInvalidLine)
{
    // The lines are text that isn't JSON, JSON that isn't an object, an unknown type, and a link
    // whose address is a number.
    for (const std::string line : {"Gtk-WARNING", "[]", R"({"type": "other"})", R"({"type": "link", "address": 1})"})
    {
        const test::ReportRecorder reported;
        // The script would sleep for ten minutes, so if it is gone at the end, the player has
        // stopped it. As it sends "ready" first, the message says that the page has stopped, and
        // not that the installation is incorrect.
        fakeProgram(R"(echo '{"type": "ready"}'; echo ')" + line + "'; sleep 600");
        click("Store");
        answer("Close");
        EXPECT_THAT(test::getTexts(reported), ElementsAre(StartsWith("The shop page has stopped."))) << line;
        EXPECT_EQ(view.browserView.currentPage, Page::blank);
        EXPECT_THAT(findProcesses("fake-browser"), IsEmpty());
    }
}

TEST_F(ShopPageTest, ASlowBrowserProgramDoesNotBlockThePlayerAndReceivesAllData)
{
    const auto mayRead = folder / "may-read", received = folder / "received";
    test::writeFile(received, "");
    // The script reads nothing until the file `may-read` exists, and then copies its whole input
    // to `received`. "3>&1" keeps the original output open in `cat`, although its normal output
    // goes to the file.
    fakeProgram("until [ -e " + mayRead + " ]; do sleep 0.1; done; cat 3>&1 >" + received);
    click("Store");
    // Two million characters are far more than a pipe usually holds. The file that lets the script
    // read is created after this call, so if sending waited for the reader, the test would hang
    // here.
    view.browserView.executeScript(std::string(2'000'000, 'a') + "the end");

    test::writeFile(mayRead, "");
    EXPECT_TRUE(waitUntil([&] { return test::readFile(received).find("the end") != std::string::npos; }));
    // `cat` is still waiting for input, so the script can't have ended by itself.
    closeEditor();
    EXPECT_THAT(findProcesses("fake-browser"), IsEmpty());
}

TEST_F(ShopPageTest, WithoutAShopAddressThePageExplainsHowToImport)
{
    auto& shop = model.getShopModel();
    const std::string store = shop.startPageURL.get();
    // The controller treats the built-in addresses in the same way as the empty one: no shop is
    // set up.
    shop.startPageURL.set(QvBackendConstants::Online::Defaults::SHOP_START_PAGE_URL);
    shop.myLicensesPageURL.set(QvBackendConstants::Online::Defaults::MY_LICENSES_PAGE_URL);
    shop.myAccountPageURL.set("");
    for (const auto* button : {"Store", "My Licenses", "UserButton"})
    {
        // Leave the shop first, so that every button has to open the page anew.
        click("Library");
        click(button);
        EXPECT_THAT(find<QvShopOfflineView>().getTexts(),
                    ElementsAre("No shop is set up for this player.", HasSubstr("Add Collection")))
            << button;
        // Trying again can't help without an address, so the button for it is hidden.
        EXPECT_FALSE(isShowing("new button"));
    }
    saveScreenshot("shop-missing");
    EXPECT_THAT(findProcesses("vesk-browser"), IsEmpty());

    fakeWorkingProgram();
    // A valid address is enough. The player doesn't have to be restarted, and the editor stays
    // open.
    shop.startPageURL.set(store);
    expectStoreToLoad();
}

TEST_F(ShopPageTest, TheLicencesPageOpensAfterTheUpdateUnlessTheUserHasLeft)
{
    fakeWorkingProgram();
    auto& server = shopService.server;
    for (const bool userLeaves : {true, false})
    {
        // The server keeps the requests of earlier rounds, so compare with the number before the
        // click.
        const auto requestCount = server.getRequests(service::paths::purchased).size();
        // Holding back the answer keeps the library update running, so that the user can leave in
        // the middle of it.
        server.setTrouble(service::paths::purchased, {.holdAt = 0});
        click("My Licenses");
        ASSERT_TRUE(
            waitUntil([&] { return server.getRequests(service::paths::purchased).size() == requestCount + 1; }));
        if (userLeaves)
            click("Mixer");

        bool isAnswered = false;
        // The test's own callback tells it when the library has been updated. The server must
        // still be holding the answer when this is called.
        juce::SharedResourcePointer<QvLibraryUpdater>()->update([&](bool isUpdated) { isAnswered = isUpdated; });
        server.endTroubles();
        ASSERT_TRUE(waitUntil([&] { return isAnswered; }));
        // "Mixer" has replaced the page with a blank one, and the end of the update must not bring
        // the user back to the licences.
        EXPECT_EQ(view.browserView.currentPage, userLeaves ? Page::blank : Page::licences);
        EXPECT_EQ(find<juce::Button>("Mixer").getToggleState(), userLeaves);
    }
}

/// Tests that use the real web engine.
struct WebShopTest : ShopPageTest, test::WebPage
{
    WebShopTest() : WebPage(*this, view.browserView) {}
};

TEST_F(WebShopTest, AClickInTheStoreInstallsAnInstrument)
{
    expectStoreToLoad();
    const auto& version = QvSamplerModel::getSamplerVersion();
    // The page has received the status through a script. Nothing is installed yet, so both lists
    // are empty.
    EXPECT_EQ(ask("JSON.stringify(app.status)"),
              R"({"installed":[],"downloading":[],"vesk_version":")" + version + R"("})");
    EXPECT_THAT(ask("navigator.userAgent"), testing::EndsWith(" Brenmoor Sampler"));
    const auto requests = shopService.server.getRequests(service::paths::storePage);
    // Opening the store must request the page exactly once. "W10" is the encoded form of the empty
    // list "[]".
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].body, "api_key=" + shopService.apiKey + "&downloading=W10&installed=W10&version=" + version);

    ASSERT_TRUE(waitUntilPageIsSeen(true));
    clickInPage("[data-id=violin] .download");
    ASSERT_TRUE(waitUntil([this] { return isShowing("Start Download"); }, webEngineTimeout));
    EXPECT_TRUE(waitUntilPageIsSeen(false));
    for (const auto* position : {"close", "room"})
        model.getDownloader().acceptSuggestedDownload("violin", position,
                                                      QvBackendFileManager::getSystemVolumeBaseDirPath());
    ASSERT_TRUE(waitUntil([this] { return !model.getLibraryModel().installationIsInProgress(); }, 5min));
    tick();
    ASSERT_THAT(test::getTexts(errors), IsEmpty());
    ASSERT_TRUE(test::soundsFromLibrary(*this, "violin"));

    // Load the store again, so that its page receives the new status and shows the installed
    // version.
    expectStoreToLoad();
    EXPECT_EQ(ask("document.querySelector('[data-id=violin] .status').textContent"), "Installed: 1.0");
    ASSERT_TRUE(waitUntilPageIsSeen(true));

    // The ID has to reach the page unchanged: "%22" must not be decoded to a quotation mark, the
    // real quotation mark must not end the JSON text, and the umlaut must survive the encoding of
    // the form.
    const std::string oddId = "b%22\"ä";
    model.getLibraryModel().tryGetInstrumentWithId("violin")->id.set(oddId);
    clickInPage("[data-command=\"open.url\"]");
    EXPECT_EQ(ask("document.title == 'My Licenses' && app.status.installed[0].instrument_id"), oddId);
}

TEST_F(WebShopTest, EachClickOnStoreReloadsThePageAndShowsThatItIsLoading)
{
    auto& server = shopService.server;
    // While the server holds back the page, the loading notice has to stay visible.
    server.setTrouble(service::paths::storePage, {.holdAt = 0});
    click("Store");
    EXPECT_TRUE(waitUntil([&] { return server.getRequests(service::paths::storePage).size() == 1; }, webEngineTimeout));
    EXPECT_TRUE(isShowing("Loading..."));
    server.endTroubles();
    ASSERT_TRUE(waitUntilPageIsSeen(true));
    EXPECT_FALSE(isShowing("Loading..."));

    // Go to another page first. Otherwise the title "Store" at the end could still come from the
    // first load.
    clickInPage("[data-command=\"open.url\"]");
    ask("document.title == 'My Licenses' && 'yes'");
    // Without the server, the click has to lead to an error page rather than leave the old page in
    // place. The next click then has to recover from it.
    server.stop();
    click("Store");
    ask("document.body.innerText.includes('The page cannot be loaded.') && 'yes'");
    server.start();
    click("Store");
    ask("document.title == 'Store' && 'yes'");
}

TEST_F(WebShopTest, TheKeyboardFocusIsWhereTheUserClickedLast)
{
    expectStoreToLoad();
    ASSERT_TRUE(waitUntilPageIsSeen(true));
    clickInPage("input");
    ask("document.hasFocus() && document.activeElement.tagName == 'INPUT'");
    type("page");
    ask("document.activeElement.value == 'page'");

    // The player's window and the page's window have separate focus. This click is outside the
    // page, so the player tells the browser program to release the keyboard.
    click("Search");
    ask("!document.hasFocus()");
    type("head");
    // Moving the mouse over the page without a click must not take the focus away. If it did, the
    // search field would contain "head" and not "header".
    moveTo(browser);
    type("er");
    const auto& searchField = test::findIn<juce::TextEditor>(find("Search"));
    EXPECT_TRUE(waitUntil([&] { return searchField.getText() == "header"; })) << searchField.getText();
}

TEST_F(WebShopTest, OtherSitesReceiveNeitherTheStatusNorTheApiKey)
{
    // The page defines the function that the player calls to send the status, and asks for the
    // status at once. If it received an answer, its title would change from "Other" to "Told".
    const std::string page = "<title>Other</title><script>var app = {updateStatusByObj() { document.title = 'Told'; }};"
                             "open('vesk://download.update')</script>";
    const auto answerPage = [&](const service::Request&)
    { return service::Answer{.contentType = "text/html", .body = page}; };
    service::Server other(answerPage, std::nullopt);
    service::Server untrusted(answerPage, service::makeCertificate(folder.path(), "IP:127.0.0.1"));

    expectStoreToLoad();
    ask("JSON.stringify(app.status)");
    // The scheme is in capital letters, because the case of a scheme doesn't matter in web
    // addresses. The link still has to be recognized.
    view.browserView.executeScript("location = 'VESK://open.url?' + btoa('" + other.getURL("/a") + "')");
    ask("document.readyState == 'complete' && document.title != 'Store'");
    EXPECT_EQ(ask("document.title"), "Other");
    EXPECT_EQ(other.getRequests("/a").at(0).method, "GET");

    // The account address belongs to the shop, so its request would contain the API key. The
    // engine has to reject the server's certificate before it sends anything, and therefore the
    // server must not see a single request.
    model.getShopModel().myAccountPageURL.set(untrusted.getURL("/account"));
    click("UserButton");
    ask("document.body.innerText.includes('The page cannot be loaded.')");
    EXPECT_THAT(untrusted.getRequests(), IsEmpty());
}

TEST_F(WebShopTest, AfterARedirectTheApiKeyIsOnlySentToAnApprovedOrigin)
{
    const auto answerPage = [](const service::Request&)
    { return service::Answer{.contentType = "text/html", .body = "<title>Other</title>"}; };
    service::Server other(answerPage, std::nullopt);
    shopService.server.setTrouble(service::paths::storePage, {.redirectTo = other.getURL("/a")});
    // The first round shows that the redirect is followed without the form. In the second round
    // the target is approved, and the form with the key has to arrive there.
    for (const bool isApproved : {false, true})
    {
        if (isApproved)
            model.getShopModel().setApprovedResourceBaseURL(other.getURL());
        click("Store");
        // `isApproved` counts as 0 or 1, so the test waits for one request in the first round and
        // for two in the second.
        ASSERT_TRUE(waitUntil([&] { return other.getRequests("/a").size() == 1u + isApproved; }, webEngineTimeout));
        const auto request = other.getRequests("/a").back();
        EXPECT_EQ(request.method, isApproved ? "POST" : "GET");
        EXPECT_EQ(request.getField("api_key"), isApproved ? shopService.apiKey : "");
        click("Mixer");
    }
}

TEST_F(WebShopTest, IfAPageHangsTheUserCanOpenAnotherPage)
{
    // The endless loop keeps the page's script busy, and the dialog makes it wait for the user. In
    // both cases the old page can't react any more when the user opens the next one.
    for (const auto* script : {"for (;;);", "alert('Wait.')"})
    {
        expectStoreToLoad();
        ask("document.title == 'Store' && 'yes'");
        view.browserView.executeScript(script);
        click("UserButton");
        ask("document.title == 'My Account' && 'yes'");
        EXPECT_THAT(test::getTexts(errors), IsEmpty());
    }
}

TEST_F(WebShopTest, DialogsCloseWithTheirPage)
{
    // prompt() returns null if it is cancelled, so the loop opens the dialog again at once.
    // Closing a single dialog isn't enough there. The last script asks its question when the user
    // leaves the page.
    for (const auto* script : {"alert('Wait.')", "confirm('Wait?')", "while (prompt('Wait?') !== '');",
                               "addEventListener('beforeunload', event => event.preventDefault())"})
    {
        SCOPED_TRACE(script);
        expectStoreToLoad();
        ask("document.title == 'Store' && 'yes'");
        ASSERT_TRUE(waitUntilPageIsSeen(true));
        // A page may ask the user whether to leave it, but only if the user has clicked something in the page before.
        clickInPage("input");
        view.browserView.executeScript(script);
        // The "beforeunload" script doesn't contain "Wait", and shows nothing until the page is
        // left. So the page must still be visible normally at this point.
        const bool isAsking = std::string_view(script).find("Wait") != std::string_view::npos;
        EXPECT_TRUE(waitUntilPageIsSeen(!isAsking)) << "A dialog darkens the page.";

        click("UserButton");
        ask("document.title == 'My Account' && 'yes'");
        // The new page has to react to a click in its middle. This proves that no dialog of the
        // old page still covers it.
        view.browserView.executeScript("document.onclick = () => { document.title = 'Clicked'; }");
        click({browser, browser.getWidth() / 2, browser.getHeight() / 2});
        ask("document.title == 'Clicked' && 'yes'");
    }
    EXPECT_THAT(test::getTexts(errors), IsEmpty());
}

TEST_F(WebShopTest, OnlyTheFirstLinkAfterAClickCountsAsClicked)
{
    std::vector<bool> clicks;
    const auto note = [&](const browser::Link& link)
    {
        if (link.address == "vesk://test")
            clicks.push_back(link.isClick);
    };
    // Declared after `clicks`, so that the connection ends before the list it writes to is
    // destroyed.
    const boost::signals2::scoped_connection listening = browser.connectOnLinkNavigation(note);

    expectStoreToLoad();
    ask("document.title == 'Store' && 'yes'");
    ASSERT_TRUE(waitUntilPageIsSeen(true));
    // The script opens both links once without a click, and once while a click is handled. That
    // gives four links, of which the third alone counts as clicked.
    const std::string openTwo = "open('vesk://test'); open('vesk://test');";
    view.browserView.executeScript(openTwo + "document.querySelector('input').onclick = () => { " + openTwo + " }");
    clickInPage("input");
    EXPECT_TRUE(waitUntil([&] { return clicks.size() == 4; }, webEngineTimeout));
    EXPECT_THAT(clicks, ElementsAre(false, false, true, false));
}

TEST_F(WebShopTest, ThePageIsHiddenBehindDialogsAndCanBeLoadedAgainAfterACrash)
{
    expectStoreToLoad();
    resizeEditor(1500, 900);
    ASSERT_TRUE(waitUntilPageIsSeen(true));
    // The error opens a dialog in the editor. The page is a window in front of the editor, so it
    // would cover the dialog if it weren't hidden.
    report(ConsoleMessageSeverity::ERROR, "Test", "Look here.");
    EXPECT_TRUE(waitUntilPageIsSeen(false));
    answer("Close");
    EXPECT_TRUE(waitUntilPageIsSeen(true));

    // First the browser program itself is killed, and then the web engine's process that it has
    // started. The user has to see the same message for both.
    for (const auto* victim : {"vesk-browser", "WebKitWebProces"})
    {
        const test::ReportRecorder reported;
        kill(findProcesses(victim).at(0), SIGKILL);
        // Changing the size makes the player send a new position to a program that may just have
        // ended. This must not end the player as well.
        resizeEditor(getEditor().getWidth() - 100, 800);
        ASSERT_TRUE(waitUntil([this] { return isShowing("Close"); }, webEngineTimeout));
        answer("Close");
        EXPECT_THAT(test::getTexts(reported), ElementsAre(StartsWith("The shop page has stopped."))) << victim;
        expectStoreToLoad();
        ASSERT_TRUE(waitUntilPageIsSeen(true));
    }

    closeEditor();
    EXPECT_THAT(findProcesses("vesk-browser"), IsEmpty());
}

TEST_F(WebShopTest, TheDesktopsResolutionDoesNotEnlargeThePage)
{
    const test::TempDir folder;
    const auto resources = folder.path() / "Xresources";
    test::writeFile(resources, "Xft.dpi: 192\n");
    // The browser program inherits this variable when it starts, so it has to be set before the
    // page is loaded. 192 dpi is twice the usual 96. If the engine followed it, `innerWidth` would
    // be half the width of the component.
    setenv("XENVIRONMENT", resources.c_str(), 1);
    expectStoreToLoad();
    unsetenv("XENVIRONMENT");

    ASSERT_TRUE(waitUntilPageIsSeen(true));
    EXPECT_EQ(ask("innerWidth"), std::to_string(view.browserView.browser.getWidth()));
}

// Gnome comes first among the base classes, so it is set up before the editor opens its window.
struct GnomeShopTest : test::Gnome, WebShopTest
{
};

TEST_F(GnomeShopTest, APageIsDrawnEvenIfTheWindowManagerDoesNotKnowItsWindow)
{
    ASSERT_TRUE(waitUntil([this] { return getEditor().getPeer()->isFocused(); }));
    expectStoreToLoad();
    EXPECT_TRUE(waitUntilPageIsSeen(true));
}

TEST_F(WebShopTest, TwoEditorsShowTwoPages)
{
    test::EditorRig second;
    expectStoreToLoad();
    second.click("Store");
    EXPECT_TRUE(waitUntilPageIsSeen(true));
    EXPECT_TRUE(waitUntilPageIsSeen(true, second.getEditor()));
    // Each editor has its own program. Closing the second editor has to end one of them, and the
    // page in the first editor must stay as it is.
    EXPECT_EQ(findProcesses("vesk-browser").size(), 2u);

    second.closeEditor();
    EXPECT_EQ(findProcesses("vesk-browser").size(), 1u);
    EXPECT_EQ(ask("document.title"), "Store");
}

} // namespace
} // namespace Sampler
