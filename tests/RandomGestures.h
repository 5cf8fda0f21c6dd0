// For tests: a user who does anything with the pointer and the keyboard, to whatever is showing.

#pragma once

#include "QvFrontend/Toolkit/testing/Screen.h"

#include <filesystem>
#include <map>
#include <numeric>
#include <random>

namespace test
{

/// The same seed gives the same numbers with every standard library.
class Dice
{
public:
    explicit Dice(unsigned seed) : engine(seed) {}

    int below(std::size_t limit) { return static_cast<int>(engine() % limit); }
    int between(int low, int high) { return low + below(high - low + 1); }
    bool oneIn(int cases) { return below(cases) == 0; }

    template <typename Range>
    auto pick(const Range& choices)
    {
        return *std::next(std::begin(choices), below(std::size(choices)));
    }

    template <typename Choice>
    Choice pick(std::initializer_list<Choice> choices)
    {
        return choices.begin()[below(choices.size())];
    }

    /// Rows have a `weight`.
    template <typename Row, std::size_t count>
    const Row& pickWeighted(const Row (&rows)[count])
    {
        int rest = below(std::transform_reduce(rows, rows + count, 0, std::plus(), std::mem_fn(&Row::weight)));
        return *std::ranges::find_if(rows, [&](const Row& row) { return (rest -= row.weight) < 0; });
    }

private:
    std::mt19937 engine;
};

/// From the environment.
int readSetting(const char* variable, int otherwise);
/// "VESK_SEED", or else two.
std::vector<int> listSeeds();

/// Prints a line at once, so that the output of a run that crashes or hangs ends with what led there.
void announce(const juce::String& step);

/// It knows no page. It works with places on the screen, because any gesture may delete any component.
class RandomGestures
{
public:
    /// File choosers are given nothing but what lies below `choosableFolder`.
    /// `interrupt` is called now and then while a button or a key is down.
    RandomGestures(Screen& screen, Dice& dice, std::filesystem::path choosableFolder, std::function<void()> interrupt);

    /// Afterwards every button and key is up.
    void makeOne();
    /// Whether that was a drag.
    bool hasDragged() const { return dragged; }

    /// Told of each component that a gesture goes to, before it begins.
    std::function<void(juce::Component&)> onAimed;

private:
    struct Target
    {
        juce::Point<int> position;
        juce::String description;
    };
    using Filter = bool (*)(juce::Component&);

    std::optional<Target> findTarget(Filter filter);
    Target pickTarget(Filter preferred = nullptr);
    int pickModifiers();
    /// Since the last call.
    bool hasEnteredField();

    void aimAt(juce::Component* component) const;
    void approach(const juce::String& verb, const Target& target, int held);
    void clickOn(const Target& target, int held);
    void dragBetween(const Target& from, const Target& to);
    void letGo();

    void click();
    void clickButton();
    void rightClick();
    void clickOften(const juce::String& verb, int clicks);
    void doubleClick() { clickOften("double-click", 2); }
    void tripleClick() { clickOften("triple-click", 3); }
    void changePage();
    void nudge();
    void dragAndDrop();
    void turnWheel();
    void press(int key, int held = 0);
    void pressKey();
    void pressReturn() { press(juce::KeyPress::returnKey); }
    void pressEscape() { press(juce::KeyPress::escapeKey); }
    void holdKey();
    void typeText();
    void awaitProgress();
    void answerMenu();
    void answerChooser();

    Screen& screen;
    Dice& dice;
    const std::filesystem::path folder;
    const std::function<void()> interrupt;
    bool dragged = false;
    /// By description. What has been touched least comes first.
    std::map<juce::String, int> visits;
    juce::Component::SafePointer<juce::Component> focused;
};

} // namespace test
