// Opens the editor on the *Performance* page, and loads test instruments.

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

/// Waits until the timer of the performance page has run. If the articulations have changed, the timer replaces the
/// cards of the articulation selector.
inline void awaitTimers(Screen& screen)
{
    const auto hasFired = std::make_shared<bool>(false);
    juce::Timer::callAfterDelay(150, [hasFired] { *hasFired = true; });
    std::ignore = screen.waitUntil([&] { return *hasFired; });
    screen.settle();
}

/// Ends the animation of the cards, and clicks a card. The card must be visible.
inline void clickCard(Screen& screen, const juce::String& title)
{
    // If a key switch was pressed, the cards only move at the next tick of the timer.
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

    /// Loads a test instrument, and selects it. Also adds it to the library, so that a saved project can find it.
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
