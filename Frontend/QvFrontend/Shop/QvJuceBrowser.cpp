#include "QvFrontend/Shop/QvJuceBrowser.h"

#include "Backend/Net/HttpClient.h"
#include "Frontend/RunAndReport.h"
#include "QvFrontend/Shop/BrowserProcess.h"
#include "QvFrontend/Shop/PagePlacement.h"
#include "QvFrontend/Shop/QvWebView.h"
#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

#include <boost/signals2/signal.hpp>

namespace Sampler
{

struct QvJuceBrowser::Signals
{
    boost::signals2::signal<void(const browser::Link&)> linkNavigationSignal;
    boost::signals2::signal<void(const std::string&)> pageFinishedSignal;
    boost::signals2::signal<void(BrowserProgramFailure)> engineLostSignal;
};

/// Starts the browser program when there is a web page to show, and keeps the program's window in front of the
/// component. Ends the program when the component is removed from the editor's window.
class QvJuceBrowser::Engine : private juce::ComponentMovementWatcher,
                              private juce::MouseListener,
                              private juce::MultiTimer
{
public:
    explicit Engine(QvJuceBrowser& browser) : ComponentMovementWatcher(&browser), owner(browser) {}
    ~Engine() override { endProgram(); }

    void loadWebPage(const browser::Load& request)
    {
        webPage = request;
        startTimer(loadTimer, loadTimeoutMilliseconds);
        owner.showLoading(true);
        process != nullptr ? process->send(request) : followComponent();
    }

    /// Shows a page that isn't from the web. If the browser program isn't running, only reports that the page has
    /// finished loading.
    void loadOwnPage(const std::string& address)
    {
        webPage.reset();
        owner.showLoading(false);
        process != nullptr ? process->send(browser::Load{address}) : finish(address);
    }

    void send(const browser::Command& command)
    {
        if (process != nullptr)
            process->send(command);
    }

    void updatePlace()
    {
        if (process == nullptr)
            return;
        auto now = placeOver(owner);
        // Cut a hole into the page's window that is as large as the page, so that the loading notice is visible. If the
        // window were hidden instead, the web engine wouldn't notice a page that hangs.
        if (owner.loadingNotice.isVisible())
            now.holes = {now.bounds};
        if (now != place)
            process->send(place = now);
        isVisibleInWindow(owner) ? startTimer(placeTimer, placeIntervalMilliseconds) : stopTimer(placeTimer);
    }

private:
    enum TimerId
    {
        /// Stops waiting for a page after a minute, because WebKit doesn't report every error.
        loadTimer,
        /// Regularly checks where the web page is, and which parts of it are covered by other components. JUCE doesn't
        /// notify this class if another component becomes modal or moves to the front.
        placeTimer
    };

    static constexpr int loadTimeoutMilliseconds = 60'000;
    static constexpr int placeIntervalMilliseconds = 50;

    void followComponent()
    {
        const auto* peer = owner.getPeer();
        if (peer == nullptr || peer->getUniqueID() != peerId)
            endProgram();
        if (process != nullptr)
            updatePlace();
        else if (peer != nullptr && webPage)
            startProgram(*peer);
    }

    void startProgram(const juce::ComponentPeer& peer)
    {
        isReady = false;
        process = BrowserProcess::start(
            owner.programPath, peer.getNativeHandle(),
            {.onEvent = [this](const auto& event) { std::visit([this](const auto& each) { handle(each); }, event); },
             .onLost = [this] { loseProgram(); }});
        if (process == nullptr)
            return loseProgram();

        peerId = peer.getUniqueID();
        window = owner.getTopLevelComponent();
        window->addMouseListener(this, true);
        updatePlace();
        process->send(*webPage);
    }

    void endProgram()
    {
        if (window != nullptr)
            window->removeMouseListener(this);
        window = nullptr;
        stopTimer(placeTimer);
        place = {};
        process.reset();
    }

    void loseProgram()
    {
        const auto address = getAddress();
        webPage.reset();
        endProgram();
        owner.repaint();
        owner.signals->engineLostSignal(isReady ? BrowserProgramFailure::stopped
                                                : BrowserProgramFailure::couldNotStart);
        finish(address);
    }

    void finish(const std::string& address)
    {
        stopTimer(loadTimer);
        owner.showLoading(false);
        owner.pageFinishedLoading(address);
    }

    std::string getAddress() const { return webPage ? webPage->address : ""; }

    void handle(const browser::Ready&) { isReady = true; }
    void handle(const browser::Link& link) { owner.linkWasRefused(link); }
    void handle(const browser::Arrived&) { owner.showLoading(false); }
    void handle(const browser::Finished& page) { finish(page.address); }
    void handle(const browser::Placed&) { owner.getTopLevelComponent()->repaint(); }

    void timerCallback(int id) override
    {
        runAndReport([&] { id == loadTimer ? finish(getAddress()) : followComponent(); });
    }

    void componentMovedOrResized(bool, bool) override { timerCallback(placeTimer); }
    void componentPeerChanged() override { timerCallback(placeTimer); }
    void componentVisibilityChanged() override { timerCallback(placeTimer); }
    using ComponentMovementWatcher::componentMovedOrResized;
    using ComponentMovementWatcher::componentVisibilityChanged;

    /// When the user clicks something outside the page, the page has to release the keyboard focus. JUCE doesn't take
    /// the focus back by itself, because it treats the page's window as its own.
    void mouseDown(const juce::MouseEvent&) override { send(browser::ReleaseKeyboard{}); }

    QvJuceBrowser& owner;
    /// The web page to show, or nothing for the blank page. If the editor moves to a new window, this page is loaded
    /// again.
    std::optional<browser::Load> webPage;

    std::unique_ptr<BrowserProcess> process;
    bool isReady = false;
    juce::uint32 peerId = 0;
    SafePointer<Component> window;
    browser::Place place;
};

QvJuceBrowser::QvJuceBrowser()
    : Component("Browser"),
      programPath(QvWebView::detail::getBrowserInstallationPath()),
      signals(std::make_unique<Signals>()),
      engine(std::make_unique<Engine>(*this))
{
    setOpaque(true);
    loadingNotice.setFont(QvLookAndFeel::getQvFont(QvFont::large));
    loadingNotice.setColour(juce::Label::textColourId, QvLookAndFeel::getQvColour(QvColours::light));
    loadingNotice.setJustificationType(juce::Justification::centred);
    addChildComponent(loadingNotice);
}

QvJuceBrowser::~QvJuceBrowser() = default;

void QvJuceBrowser::goToURL(const browser::Load& request)
{
    hasExampleHost(request.address) ? goToBlankPage() : engine->loadWebPage(request);
}

void QvJuceBrowser::goToBlankPage()
{
    engine->loadOwnPage("data:text/html;base64," + juce::Base64::toBase64(QvWebView::detail::blankPage).toStdString());
}

void QvJuceBrowser::evaluate(const std::string& script)
{
    engine->send(browser::RunScript{script});
}

void QvJuceBrowser::showLoading(bool isLoading)
{
    loadingNotice.setVisible(isLoading);
    engine->updatePlace();
}

boost::signals2::connection QvJuceBrowser::connectOnPageFinishedLoading(std::function<void(const std::string&)> handler)
{
    return signals->pageFinishedSignal.connect(std::move(handler));
}

boost::signals2::connection QvJuceBrowser::connectOnLinkNavigation(std::function<void(const browser::Link&)> handler)
{
    return signals->linkNavigationSignal.connect(std::move(handler));
}

boost::signals2::connection QvJuceBrowser::connectOnEngineLost(std::function<void(BrowserProgramFailure)> handler)
{
    return signals->engineLostSignal.connect(std::move(handler));
}

void QvJuceBrowser::pageFinishedLoading(const std::string& address)
{
    signals->pageFinishedSignal(address);
}

void QvJuceBrowser::linkWasRefused(const browser::Link& link)
{
    signals->linkNavigationSignal(link);
}

void QvJuceBrowser::paint(juce::Graphics& graphics)
{
    graphics.fillAll(QvLookAndFeel::getQvColour(QvColours::darkPanel));
}

void QvJuceBrowser::resized()
{
    constexpr int noticeHeight = 50;
    loadingNotice.setBounds(getLocalBounds().removeFromTop(noticeHeight));
}

} // namespace Sampler
