/*
 * Builds the pages as hidden children, each with a tab button, and shows one page at a time. A
 * click on a tab leads to showPage(), which records the page in `currentPage`, lays it out and
 * makes it visible. resized() places only the current page, so the others get their bounds when
 * they are opened. It also needs a current page, which is why the constructor ends by showing one.
 */
#include "QvFrontend/ArticulationOptions/QvArticulationOptionsView.h"

#include "QvFrontend/ArticulationOptions/Dynamics/QvArticulationDynamicsOptionsComponent.h"
#include "QvFrontend/ArticulationOptions/Envelope/QvArticulationEnvelopeOptionsView.h"
#include "QvFrontend/ArticulationOptions/Legato/QvArticulationLegatoOptionsComponent.h"
#include "QvFrontend/ArticulationOptions/Main/QvArticulationMainOptionsView.h"
#include "QvFrontend/ArticulationOptions/RoundRobin/QvArticulationRoundRobinOptionsComponent.h"

namespace Sampler
{

QvArticulationOptionsView::QvArticulationOptionsView()
    : Component("ArticulationOptions"),
      mainPage(std::make_unique<QvArticulationMainOptionsView>()),
      roundRobinPage(std::make_unique<QvArticulationRoundRobinOptionsComponent>()),
      dynamicsPage(std::make_unique<QvArticulationDynamicsOptionsComponent>()),
      envelopePage(std::make_unique<QvArticulationEnvelopeOptionsView>()),
      legatoPage(std::make_unique<QvArticulationLegatoOptionsComponent>())
{
    const std::pair<const char*, juce::Component*> pages[]{{"Main", mainPage.get()},
                                                           {"RR", roundRobinPage.get()},
                                                           {"Dyn", dynamicsPage.get()},
                                                           {"Env", envelopePage.get()},
                                                           {"Leg", legatoPage.get()}};
    for (auto tab = tabs.begin(); const auto& [title, page] : pages)
    {
        // Unlike addAndMakeVisible(), this leaves the page hidden.
        addChildComponent(page);
        tab->setName(title);
        tab->setButtonText(title);
        // Together with the common group id, this switches the clicked tab on and its siblings
        // off.
        tab->setClickingTogglesState(true);
        tab->setRadioGroupId(2345);
        // Clicking a tab also calls onClick of the tab that was selected before. Ignore that call.
        tab->onClick = [this, tab, page = page]
        {
            if (tab->getToggleState())
                showPage(*page);
        };
        addAndMakeVisible(*tab++);
    }
    // Sends no notification, so onClick does not run and the page has to be shown explicitly.
    tabs.front().setToggleState(true, juce::dontSendNotification);
    showPage(*mainPage);
}

QvArticulationOptionsView::~QvArticulationOptionsView() = default;

void QvArticulationOptionsView::paint(juce::Graphics& g)
{
    g.fillAll(QvLookAndFeel::getQvColour(QvColours::raised));
}

void QvArticulationOptionsView::resized()
{
    // Calculates the centres of the tabs. A width of 630 gives middle = 315, first = 113 - 20 = 93
    // and step = 20 + 182 / 2 = 111, so the centres are 93, 204, 315, 426 and 537.
    const int middle = getWidth() / 2;
    const int first = juce::roundToInt(static_cast<float>(getWidth()) * 0.17936508f) - 20;
    const int step = 20 + (middle - first - 40) / 2;
    for (auto tab = tabs.begin(); const int x : {first, first + step, middle, middle + step, getWidth() - first})
        tab++->setBounds(x - 20, 7, 40, 19);
    currentPage->setBounds(getLocalBounds().withTrimmedTop(33));
}

void QvArticulationOptionsView::showPage(juce::Component& page)
{
    // Hide first, show last: if the open tab is clicked again, both are the same page, and it must
    // end up visible.
    if (auto* former = std::exchange(currentPage, &page))
        former->setVisible(false);
    resized();
    page.setVisible(true);
}

} // namespace Sampler
