// Shows a web page in the editor. The page runs in a separate program, `vesk-browser`. So if the web engine crashes,
// the host keeps running.

#pragma once

#include "Browser/Protocol.h"

#include <boost/signals2/connection.hpp>
#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvJuceBrowser : public juce::Component
{
public:
    /// `couldNotStart` means that the browser program ended before it was ready. `stopped` means that it ended later.
    enum class BrowserProgramFailure
    {
        couldNotStart,
        stopped
    };

    QvJuceBrowser();
    ~QvJuceBrowser() override;

    /// Starts the browser program if it isn't running yet.
    void goToURL(const browser::Load& request);
    /// Doesn't start the browser program.
    void goToBlankPage();
    void evaluate(const std::string& script);
    /// Shows or hides the text "Loading...", which covers the page. goToURL() shows this text itself until the page
    /// arrives. So call this function only if the user has to wait before the call of goToURL().
    void showLoading(bool isLoading);

    /// The handler is called whenever a page has finished loading, even if there was an error or the browser program
    /// has ended. If the program doesn't respond, the handler is called after a minute.
    boost::signals2::connection connectOnPageFinishedLoading(std::function<void(const std::string& address)> handler);
    /// The handler is called if a page tries to open a "vesk://" address or a new window. The browser program itself
    /// doesn't open them.
    boost::signals2::connection connectOnLinkNavigation(std::function<void(const browser::Link&)> handler);
    /// The handler is called if the browser program has ended unexpectedly. Afterwards, the handler for finished pages
    /// is called too. The program is started again for the next web page.
    boost::signals2::connection connectOnEngineLost(std::function<void(BrowserProgramFailure)> handler);

    /// These two functions call the handlers for finished pages and for links. They are public, so that tests can
    /// simulate these events.
    void pageFinishedLoading(const std::string& address);
    void linkWasRefused(const browser::Link& link);

    void paint(juce::Graphics& graphics) override;
    void resized() override;

    std::string programPath;

private:
    struct Signals;
    class Engine;

    juce::Label loadingNotice{{}, "Loading..."};
    const std::unique_ptr<Signals> signals;
    const std::unique_ptr<Engine> engine;
};

} // namespace Sampler
