#include "QvFrontend/Performance/Arranger/QvMidiChordsArrangerComponent.h"
#include "QvFrontend/Performance/PolyMap/QvPolyMapView.h"
#include "QvFrontend/Performance/PolyMap/ZoneLayout.h"
#include "QvFrontend/Performance/Selector/QvSingleArticulationView.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::ElementsAre;
using Bounds = juce::Rectangle<int>;
using Zones = std::vector<QvPolyMapView::PolyMapZoneInfo>;

TEST(PerformanceLayout, CardsFadeWithTheirDistanceFromTheActiveCard)
{
    const std::pair<int, std::vector<float>> cases[] = {{452, {0.8f, 0.4f, 0, 0}},
                                                        {680, {0.8f, 0.4f, 0.398f, 0}},
                                                        {681, {0.8f, 0.48f, 0.36f, 0, 0}},
                                                        {1000, {0.8f, 0.514f, 0.429f, 0.343f, 0.069f, 0}}};
    for (const auto& [width, alphas] : cases)
        for (int distance = 0; const float alpha : alphas)
            EXPECT_NEAR(getCardAlpha(width, distance++), alpha, 0.001) << width;
}

struct PerformanceWidgets : testing::Test, test::Screen
{
};

TEST_F(PerformanceWidgets, AComponentMayBeDeletedOrCancelAnimationsWhileItIsAnimated)
{
    struct Cancelling : juce::Component
    {
        void moved() override { animator->cancelAllAnimations(false); }
        CustomComponentAnimator* animator = nullptr;
    };
    CustomComponentAnimator animator;
    juce::Component parent;
    auto doomed = std::make_unique<juce::Component>();
    parent.addAndMakeVisible(*doomed);
    animator.animateComponent(doomed.get(), {100, 0, 10, 10}, 1, 100, true, 0, 0);
    doomed.reset();
    animator.advance(25);
    ASSERT_EQ(parent.getNumChildComponents(), 1);
    EXPECT_NEAR(parent.getChildComponent(0)->getX(), 12.5, 0.5);
    animator.advance(75);
    EXPECT_EQ(parent.getNumChildComponents(), 0);

    Cancelling cancelling;
    cancelling.animator = &animator;
    animator.animateComponent(&cancelling, {100, 0, 10, 10}, 0.5f, 100, false, 1, 1);
    animator.advance(30);
    EXPECT_EQ(cancelling.getX(), 30);
    EXPECT_FALSE(animator.isAnimating());
}

struct PerformanceSelector : PerformanceWidgets, QvSingleArticulationView::Listener
{
    PerformanceSelector()
    {
        selector.setListener(this);
        selector.setArticulationInfo({"a", "b", "c", "d", "e"}, {"C0"});
        show(selector, 452, 380);
        settle();
    }

    void onArticulationSelectedInView(QvSingleArticulationView*) override
    {
        selector.animator.stopTimer();
        notifiedIndices.push_back(selector.getCurrentActiveArticIdx());
    }

    juce::String getSwitchText(const juce::String&, const juce::String& note) const override { return note; }

    juce::Component& card(const char* title)
    {
        return test::findIn<QvSingleArticulationRectComponent>(selector, title);
    }

    /// Returns the left edges of the images that replace the cards during an animation.
    std::vector<int> listProxies()
    {
        std::vector<int> edges;
        for (const auto* child : selector.getChildren())
            if (child->getName().isEmpty())
                edges.push_back(child->getX());
        return edges;
    }

    QvSingleArticulationView selector{"selector", {}, {}, 166, 0};
    std::vector<int> notifiedIndices;
};

TEST_F(PerformanceSelector, AnArrowSlidesTheVisibleCardsByOne)
{
    click("Next Articulation");
    EXPECT_THAT(listProxies(), ElementsAre(170, 288, 406));
    selector.animator.advance(83);
    EXPECT_THAT(listProxies(), ElementsAre(170 - 59, 288 - 59, 406 - 59));
    selector.animator.advance(83);
    EXPECT_THAT(listProxies(), ElementsAre());

    EXPECT_EQ(card("b").getBounds(), Bounds(170, 122, 112, 120));
    for (const auto& [title, alpha] : {std::pair{"a", 0.4f}, {"b", 0.8f}, {"c", 0.4f}, {"d", 0.0f}})
    {
        EXPECT_NEAR(card(title).getAlpha(), alpha, 0.005) << title;
        EXPECT_EQ(card(title).isVisible(), alpha > 0) << title;
    }
}

TEST_F(PerformanceSelector, OnlyClicksNotifyTheListener)
{
    click("Previous Articulation");
    selector.animator.cancelAllAnimations(true);
    click("b");
    EXPECT_TRUE(selector.goToArticIdx(4));
    for (const int index : {4, 5, -1})
        EXPECT_FALSE(selector.goToArticIdx(index));
    click("Next Articulation");
    EXPECT_THAT(notifiedIndices, ElementsAre(0, 1, 4));
}

TEST_F(PerformanceSelector, CardsAreOpaqueUntilTheInstrumentColourIsSetAgain)
{
    const auto getFill = [&]
    {
        settle();
        return card("x").createComponentSnapshot({5, 5, 1, 1}).getPixelAt(0, 0).getAlpha();
    };
    selector.setArticulationInfo({"x"}, {});
    selector.setInstrumentColour(juce::Colours::red);
    EXPECT_EQ(getFill(), 0x99);
    selector.setArticulationInfo({"x"}, {});
    EXPECT_EQ(getFill(), 0xff);
}

struct PerformanceCircle : PerformanceWidgets, QvPolyMapViewListener
{
    PerformanceCircle()
    {
        circle.addListener(this);
        show(circle, 470, 380);
    }

    void onPolyMapZoneFromValueChanged(int index, float from) override { starts[index] = juce::roundToInt(from * 127); }

    void setZones(const Zones& zones) { circle.setArticulationInfo({zones.data(), static_cast<int>(zones.size())}); }

    std::string listZones() const
    {
        std::string text;
        for (const auto& zone : circle.getArticulationInfo())
            text += zone.title.toStdString() + std::to_string(zone.value) + " ";
        return text;
    }

    test::Spot onAxis(int value)
    {
        return {circle,
                circle.getLocalBounds().getCentre().getPointOnCircumference(100, getPolyMapAngle(value)).toInt()};
    }

    QvPolyMapView circle{"circle"};
    std::map<int, int> starts;
};

TEST_F(PerformanceCircle, ZonesAreSortedAndMovedApartAndStayBetween0And127)
{
    const std::pair<Zones, std::string> cases[] = {{{{"a", 64}, {"b", 0}, {"c", 128}}, "b0 a64 "},
                                                   {{{"a", 40}, {"b", 40}}, "a40 b41 "},
                                                   {{{"a", -2000000000}, {"b", 127}, {"c", 127}}, "a0 b127 c127 "},
                                                   {{}, ""}};
    for (const auto& [zones, expected] : cases)
    {
        setZones(zones);
        settle();
        EXPECT_EQ(listZones(), expected);
    }
}

TEST_F(PerformanceCircle, ADraggedBoundaryStopsBeforeTheNextBoundary)
{
    setZones({{"a", 0}, {"b", 42}, {"c", 48}});
    press(onAxis(39));
    for (int value = 40; value < 60; ++value)
        moveTo(onAxis(value));
    release();
    EXPECT_EQ(listZones(), "a0 b46 c48 ");
    EXPECT_EQ(starts[1], 46);
}

TEST_F(PerformanceCircle, NotesHighlightTheirZones)
{
    setZones({{"a", 0}, {"b", 42}, {"c", 85}});
    circle.setMode(QvPolyMapView::Mode::velocity);
    const auto listLit = [&]
    {
        juce::String lit;
        for (const auto* zone : findAll<CustomSlider>())
            lit += zone->isHighlighted ? zone->getName() : "";
        return lit;
    };
    circle.setNoteOnVelocity(60, 42);
    circle.setNoteOnVelocity(127, 127);
    circle.highlightCircle(0, true);
    EXPECT_EQ(listLit(), "abc");
    circle.setNoteOff(60);
    EXPECT_EQ(listLit(), "c");
}

TEST_F(PerformanceWidgets, TheRowsOfTheArrangerAreSortedByChannel)
{
    QvMidiChordsArrangerComponent panel("arranger");
    for (const auto& [id, channel] : {std::pair{"a", 3}, {"b", 1}, {"c", 3}, {"d", 2}})
        panel.addInstrument(id, id, juce::Colours::red, channel, 0, 127);
    juce::String order;
    for (int x = 231; const auto* row : panel.getRows())
    {
        order += row->id;
        EXPECT_EQ(std::exchange(x, x + 136), row->getX());
    }
    EXPECT_EQ(order, "bdac");
    EXPECT_EQ(panel.leadRange.buttons[2].getBounds(), Bounds(735, 60, 55, 24));
}

} // namespace
} // namespace Sampler
