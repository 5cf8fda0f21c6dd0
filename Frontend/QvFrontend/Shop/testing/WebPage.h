// Lets tests read the contents of a web page and click on its elements. The page is open in the real web engine.

#pragma once

#include "QvFrontend/Shop/QvBrowserView.h"
#include "QvFrontend/Toolkit/testing/Screen.h"
#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"

namespace test
{

class WebPage
{
public:
    static constexpr auto webEngineTimeout = std::chrono::minutes(3);

    WebPage(Screen& onScreen, Sampler::QvBrowserView& inView) : screen(onScreen), pageView(inView) {}

    /// Evaluates the JavaScript expression in the page, and returns the result. If the result is empty, tries again
    /// until there is one.
    std::string ask(const std::string& expression)
    {
        const auto prefix = "vesk://answer" + std::to_string(++questionCount) + "?";
        std::string result;
        const boost::signals2::scoped_connection listening = pageView.browser.connectOnLinkNavigation(
            [&](const browser::Link& link)
            {
                if (link.address.starts_with(prefix))
                    result = juce::URL::removeEscapeChars(link.address.substr(prefix.size())).toStdString();
            });

        const auto deadline = std::chrono::steady_clock::now() + webEngineTimeout;
        while (!screen.waitUntil([&] { return !result.empty(); }, std::chrono::milliseconds(200)))
        {
            if (std::chrono::steady_clock::now() > deadline)
                throw std::runtime_error("The page returned no result for: " + expression);
            pageView.executeScript("{ const result = " + expression + "; if (result) open('" + prefix +
                                   "' + encodeURIComponent(result)); }");
        }
        return result;
    }

    void clickInPage(const std::string& selector)
    {
        const auto box = "document.querySelector('" + selector + "').getBoundingClientRect()";
        screen.click({pageView.browser, std::stoi(ask(box + ".x")) + 5, std::stoi(ask(box + ".y")) + 5});
    }

    /// Waits until the page is visible, or until it is hidden if `isSeen` is false. Checks the colour of a pixel on the
    /// screen, because the page isn't drawn by JUCE.
    bool waitUntilPageIsSeen(bool isSeen) { return waitUntilPageIsSeen(isSeen, *pageView.getTopLevelComponent()); }

    bool waitUntilPageIsSeen(bool isSeen, const juce::Component& shown)
    {
        const juce::Colour pageColour(0xff202428);
        return screen.waitUntil(
            [&]
            {
                const auto place = shown.getLocalBounds().getBottomRight().translated(-40, -40);
                return (display::getPixel(shown, place) == pageColour) == isSeen;
            },
            webEngineTimeout);
    }

private:
    Screen& screen;
    Sampler::QvBrowserView& pageView;
    int questionCount = 0;
};

} // namespace test
