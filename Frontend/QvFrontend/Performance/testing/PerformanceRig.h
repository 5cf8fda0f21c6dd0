// For tests: the editor on its performance tab, and "testpages" to load into it.

#pragma once

#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/testing/Installing.h"
#include "QvFrontend/Performance/Page/QvPerformancePageView.h"
#include "QvFrontend/Performance/PolyMap/QvPolyMapView.h"
#include "QvFrontend/Performance/Selector/QvSingleArticulationView.h"
#include "testing/EditorRig.h"
#include "testing/HeardTones.h"

namespace test
{

/// Until the page has had its next look at the children, which may replace the cards. Timers fire in their order.
inline void awaitTimers(Screen& screen)
{
    const auto hasFired = std::make_shared<bool>(false);
    juce::Timer::callAfterDelay(150, [hasFired] { *hasFired = true; });
    std::ignore = screen.waitUntil([&] { return *hasFired; });
    screen.settle();
}

/// Once the row has come to rest. The card has to be one of the visible ones.
inline void clickCard(Screen& screen, const juce::String& title)
{
    // A key switch moves the cards at the next tick.
    awaitTimers(screen);
    screen.find<Sampler::QvSingleArticulationView>().animator.cancelAllAnimations(true);
    screen.click(screen.find<Sampler::QvSingleArticulationRectComponent>(title));
}

struct PerformanceRig : EditorRig
{
    PerformanceRig() { showTab(); }

    void showTab()
    {
        resizeEditor(1380, 840);
        click("Performance");
    }

    void awaitTimers() { test::awaitTimers(*this); }

    /// Also into the library, so that a saved project finds it. It ends up selected.
    Sampler::QvInstrumentModel& loadPages(const content::Instrument& description = content::describeTestPages())
    {
        const auto paths =
            content::writeTestPages(folder / std::to_string(++writeCount), content::Packaging::plain, description);
        model.loadInstrument(installPositions(model, paths));
        awaitTimers();
        return *model.instruments.at(model.instruments.size() - 1);
    }

    Sampler::QvInstrumentModel& loadScript(const std::string& script)
    {
        auto description = content::describeTestPages("scripted" + std::to_string(writeCount));
        description.performanceScript = script;
        return loadPages(description);
    }

    Sampler::QvPerformancePageView& page() { return find<Sampler::QvPerformancePageView>(); }
    Sampler::QvSingleArticulationView& selector() { return find<Sampler::QvSingleArticulationView>(); }
    Sampler::QvPolyMapView& circle() { return find<Sampler::QvPolyMapView>(); }

    void clickCard(const juce::String& title) { test::clickCard(*this, title); }

    std::string hear(int channel = 1) { return listHeardTones(play(60, channel)[0]); }
};

} // namespace test
