// The place of a web page in the editor. The page itself is shown by `vesk-browser`, a program of its own, so whatever
// happens to the web engine doesn't happen to the host.

#pragma once

#include "Browser/Protocol.h"

#include <boost/signals2/connection.hpp>
#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvJuceBrowser : public juce::Component
{
public:
    /// The program ended before it was ready, or later.
    enum class Loss
    {
        couldNotStart,
        stopped
    };

    QvJuceBrowser();
    ~QvJuceBrowser() override;

    /// Starts the program if that doesn't run.
    void goToURL(const browser::Load& request);
    /// Starts no program.
    void goToBlankPage();
    void evaluate(const std::string& script);
    /// Says in place of the page that another is loading. Every web page says so itself until it arrives.
    void showLoading(bool isLoading);

    /// Every load finishes: also one that fails, one whose program is lost, and after a minute one that tells nothing.
    boost::signals2::connection connectOnPageFinishedLoading(std::function<void(const std::string& address)> handler);
    /// A page has asked for a "vesk://" address or a new window, and has been refused.
    boost::signals2::connection connectOnLinkNavigation(std::function<void(const browser::Link&)> handler);
    /// Comes before the page-finished signal. The next web page starts a new program.
    boost::signals2::connection connectOnEngineLost(std::function<void(Loss)> handler);

    /// These raise the signals.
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
